import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import { chatAccessAdvice } from './chats-being-read.ts'

export const readerSentences = {
  off: 'Chat reader is off.',
  allOff: 'Desktop chat readers are off.',
  resting: 'This computer reads no chat in its bridge role. Choose another “Computer role” on Home.',
  starting: (platform: PlatformId) => `Starting the desktop ${platform} chat reader…`,
  connecting: (platform: PlatformId) => `Connecting to ${platformNames[platform]} chat…`,
  waiting: (platform: PlatformId) => `Connected to ${platformNames[platform]} chat. Waiting for messages.`,
  unread: (platform: PlatformId) => `Connected to ${platformNames[platform]} chat. ${chatAccessAdvice}`,
  receiving: (platform: PlatformId) => `Receiving ${platformNames[platform]} chat.`,
  unsaved: (platform: PlatformId) =>
    `Receiving ${platformNames[platform]} chat. This computer can’t save how far it came, so its last lines may come again after a restart.`,
  standby: (platform: PlatformId) =>
    `${platformNames[platform]} chat is active on another reader: another computer, or your Chat Automation page. This computer takes over automatically when it stops.`,
  tiktokStandby:
    'TikTok chat is shown here. Your other computer reads your other chats, so it answers and reads aloud on TikTok, too.',
  /** `chatReaderReconnectFocus` looks for "Connection Center" in it, and the YouTube recovery for "Reconnect YouTube". */
  reconnect: (platform: PlatformId) =>
    `Reconnect ${platformNames[platform]} in Connection Center. Open Connection Center to review access. Checking again automatically.`,
  /** The service no longer knows this computer, so no platform's own control would help. */
  notConnected:
    'This computer is no longer connected. Open Connection Center to sign in and connect it. Checking again automatically.',
  retrying: (sentence: string, seconds: number) => `${sentence} Retrying ${whenAfter(seconds)}.`,
  cancelled: (platform: PlatformId) =>
    `${platformNames[platform]} chat start cancelled; the reader was stopped or creator changed.`,
}

/** A sentence that stands for longer names the time of day, since "in 60 minutes" is soon no longer true. */
function whenAfter(seconds: number): string {
  if (seconds < 120) return `in ${seconds} seconds`
  const time = new Date(Date.now() + seconds * 1000)
  return `at ${time.toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })}`
}
