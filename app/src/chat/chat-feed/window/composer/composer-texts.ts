/*
 * Supplies the wording of the chat composer: standing help, advice added after a result, reasons
 * that block sending, and the line naming the destinations. The first three are plain constants;
 * the last is built on each call from the chats it is given.
 */
import { platformNames } from '../../../../base/core/platforms.ts'
import type { WritablePlatform } from '../../../chat-readers/chat-platforms.ts'
import { LONGEST_CHAT_LINE } from '../../chat-broadcast.ts'

export const composerHelp =
  'YouTube and TikTok stay off until you tick them for this session (YouTube needs a live stream). Each chat reports whether your message was sent.'

/**
 * Starts with a space because it is placed straight after the outcome of the last chat.
 */
export const resendAdvice =
  ' Check those chats before resending. The same text can be sent again after two minutes; nothing is retried automatically.'

export const refusalAdvice =
  ' Check your chats before resending; the same text is held for two minutes to avoid duplicates.'

/** Why nothing can be sent, the most telling reason first. */
export const obstacles = {
  unpaired: 'Connect this computer before sending chat.',
  changing: 'Updating the selected creator. Please wait before sending.',
  offline: 'QIV service is unavailable. Your draft stays here; sending will be available when the connection returns.',
  checking: 'Checking the signed-in TikTok account…',
  readOnly: 'Rumble can only be read.',
  nowhere: 'Choose an available sending destination.',
  held: 'Check the destination chats before sending this text again. It is held for two minutes after an attempt to avoid duplicates.',
}

const noneChosen =
  'No sending destinations selected. Connect Twitch or Kick, or enable an available YouTube or TikTok destination below.'
const noneYet = 'No sending destinations yet. Connect a platform in Connection Center to send chat.'

export function destinationsText(
  chats: readonly WritablePlatform[],
  tiktokAccount: string,
  optionsShown: boolean,
): string {
  // The first text points to options below it, so it fits when those options are visible.
  if (chats.length === 0) return optionsShown ? noneChosen : noneYet
  const names = chats.map((platform) => platformNames[platform]).join(', ')
  const as = tiktokAccount && chats.includes('tiktok') ? ` · TikTok account: @${tiktokAccount}` : ''
  return `To: ${names}${as} · ${LONGEST_CHAT_LINE} characters max.`
}
