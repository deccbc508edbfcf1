import type { Core } from '../../../base/core/main/index.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { SubmittedRow, TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import { createDirectClaimDelivery, type LocalClaimWindow } from '../direct-giveaway-claims.ts'
import type { ClaimWindows } from './claim-windows.ts'

export interface ClaimsInChatOptions {
  chat: Pick<ChatReaders, 'listen'>
  live: Pick<TikTokLive, 'submitted'>
}

/** A platform's clock and the service's may differ by less. */
const CLOCKS_MS = 5000

/** Hears the winner claim in chat. Answers what waits for claims that are on their way to the service. */
export function hearClaims(
  core: Pick<Core, 'account'>,
  { chat, live }: ClaimsInChatOptions,
  claims: () => ClaimWindows,
): (window: LocalClaimWindow) => Promise<void> {
  const direct = createDirectClaimDelivery<SubmittedRow['event'] & Pick<SubmittedRow, 'quiet'>>({
    scope: () => core.account.creatorId,
    claim: () => claims().current,
    confirm: (_, { quiet }) => claims().confirm(claims().current!, quiet),
  })
  live.submitted.add(({ event, answer, quiet }) => direct.follow({ ...event, quiet }, answer))
  chat.listen('giveaway claims', {
    line({ giveawayWinner, publishedAt }) {
      const { current } = claims()
      // A late line may have claimed for a winner before this one, who can have the same name.
      const early = current && Date.parse(publishedAt ?? '') < Date.parse(current.opensAt) - CLOCKS_MS
      if (current && !early && giveawayWinner === current.winner) claims().confirm(current)
    },
  })
  return direct.settle
}
