import './giveaways.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { show, sparingly } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat } from '../../../chat/chat-feed/window/index.ts'
import type { chatReadersBridge } from '../../../chat/chat-readers/bridge.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { MountedGoals } from '../../../support/goals/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import type { giveawaysBridge } from '../bridge.ts'
import { winnerWords } from '../winner-words.ts'
import { createGiveawayQuickControls, type GiveawayQuickControls } from './giveaway-quick-controls.ts'

export interface GiveawaysOptions {
  live: Pick<LiveScreen, 'place'>
  chat: Pick<MountedChat, 'tavrinReply'>
  speech: Pick<MountedSpeech, 'names'>
  stream: Pick<MountedStreamSession, 'record'>
  goals: Pick<MountedGoals, 'provideGiveaway'>
}

/** After the winner was shown, or a claim was settled, the service needs a moment to go on with the giveaway. */
const GOES_ON_MS = 2000
const BETWEEN_COUNTS = 3000

type GiveawaysBridge = BridgeOf<typeof giveawaysBridge> & Pick<BridgeOf<typeof chatReadersBridge>, 'onChatMessage'>

/** Runs the creator's giveaway from the Live page, and tells of its winners. */
export function mountGiveaways(
  shell: Shell,
  bridge: GiveawaysBridge,
  { live, chat, speech, stream, goals }: GiveawaysOptions,
): GiveawayQuickControls {
  const { navigation, status } = shell
  const controls = createGiveawayQuickControls({
    creator: () => status.creator,
    load: () => bridge.giveawayQuickState(),
    start: (giveaway) => bridge.startGiveaway(giveaway),
    editSetup: () => navigation.openSidebarRoute('giveaways'),
    spin: () => bridge.spinGiveaway(),
    hide: () => bridge.hideGiveaway(),
  })
  const onLive = () => navigation.route === 'live'
  const followSoon = () => void setTimeout(() => controls.root.checkVisibility() && void controls.follow(), GOES_ON_MS)
  const countEntries = sparingly(followSoon, BETWEEN_COUNTS)

  show(controls.root, true)
  live.place('giveaway', controls.root)
  navigation.onRoute(() => onLive() && void controls.refresh())
  status.draw((_, { creatorChanged }) => {
    if (!creatorChanged) return
    controls.clear()
    if (onLive()) void controls.refresh()
  })
  goals.provideGiveaway(({ prize, label }, given) => {
    navigation.openSidebarRoute('live')
    controls.prefill(prize || label, given)
    void controls.refresh()
  })

  bridge.onChatMessage(({ message }) => controls.isEntry(message) && countEntries())
  bridge.onGiveawayWinner((notice) => {
    const { said, note } = winnerWords(notice, speech.names.safeViewerName(notice.winner))
    chat.tavrinReply(said)
    stream.record(note)
    followSoon()
  })
  bridge.onGiveawayAnnouncement(({ message, quiet }) => {
    chat.tavrinReply(message, quiet)
    followSoon()
  })
  return controls
}
