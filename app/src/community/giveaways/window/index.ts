/*
 * Ties the giveaway tools of the Live screen together: the stream-tool tile, the quick controls
 * shown as its panel, prizes earned by goals, and the events of the bridge. Tile and controls
 * share one set of actions, so a start from either takes the same path through the earned prize.
 * Status draws decide when both load again, while bridge events bring in openings, winners and
 * announcements.
 */
import './giveaways.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat } from '../../../chat/chat-feed/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { MountedGoals } from '../../../support/goals/window/index.ts'
import type { CounterTroubles } from '../../../support/support-feed/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import type { giveawaysBridge } from '../bridge.ts'
import { winnerWords } from '../winner-words.ts'
import { EarnedPrize } from './earned-prize.ts'
import { GiveawayQuickControls, type QuickControlsOptions } from './giveaway-quick-controls.ts'
import { giveawayTile } from './live-tile.ts'
import { UnseenWheel } from './unseen-wheel.ts'

export interface GiveawaysOptions {
  tools: StreamTools
  editor: Pick<ProjectEditor, 'unseen'>
  chat: Pick<MountedChat, 'tavrinReply'>
  speech: Pick<MountedSpeech, 'names'>
  stream: Pick<MountedStreamSession, 'atStart' | 'record'>
  goals: Pick<MountedGoals, 'provideGiveaway'>
  troubles: CounterTroubles
}

type GiveawaysBridge = BridgeOf<typeof giveawaysBridge>

/** Runs the creator's giveaway from the Live screen, and tells of its winners. */
export function mountGiveaways(
  { navigation, status, session }: Shell,
  bridge: GiveawaysBridge,
  { tools, editor, chat, speech, stream, goals, troubles }: GiveawaysOptions,
): void {
  const earned = new EarnedPrize(() => status.creator)
  const actions: QuickControlsOptions = {
    creator: () => status.creator,
    onStream: () => status.current?.streamRounds.find(({ feature }) => feature === 'giveaways'),
    // Before there is a status the count falls to 0, so nobody is told of another platform too
    // early.
    besideAnother: () => (status.current?.standbyPlatforms.length ?? 0) > 0,
    load: () => bridge.giveawayQuickState(),
    // The bridge call is handed over as a function, so it runs only when `earned` calls it, with
    // the prize name already known there.
    start: (giveaway) => earned.open(giveaway.prizeName, () => bridge.startGiveaway(giveaway)),
    editSetup: () => navigation.openSidebarRoute('giveaways'),
    spin: () => bridge.spinGiveaway(),
    hide: () => bridge.hideGiveaway(),
  }
  const unseen = new UnseenWheel(bridge, troubles)
  stream.atStart('compact-live', () => void unseen.look())
  const controls = new GiveawayQuickControls(actions)
  const tile = giveawayTile({
    ...actions,
    show: () => unseen.show(),
    unseen: () => editor.unseen('wheel'),
    panel: { title: 'Giveaway wheel', root: () => controls.root, opened: () => void controls.refresh() },
  })

  const desk = tools.provide('giveaway', tile)
  // The key of the last draw that was acted on. Real keys contain a space and a boolean, so the
  // first draw differs from this empty one.
  let shown = ''
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) {
      controls.clear()
      unseen.forget()
    }
    // Somebody else may have begun it: a moderator, the creator's voice, or the control center's own page.
    const round = JSON.stringify(actions.onStream())
    // Without a round, JSON.stringify gives undefined and the key reads `undefined false`.
    // Comparing text rather than objects lets an equal round in a new status object pass as
    // unchanged.
    const now = `${round} ${actions.besideAnother()}`
    if (now === shown) return
    // A change in the second half alone keeps the unseen wheel: from `undefined false` to
    // `undefined true` the part up to the space is the same.
    if (!shown.startsWith(`${round} `)) unseen.forget()
    shown = now
    void controls.follow()
    void desk.load()
  })
  goals.provideGiveaway((goal, given) => {
    const prize = earned.offer(goal.prize || goal.label, given)
    controls.prefill(prize)
    tile.prefill(prize)
    tools.open('giveaway')
  })
  bridge.onGiveawayOpened(({ prizeName }) => {
    const prize = earned.opened(prizeName)
    // With undefined there is no prize to clear, so both forms keep what is typed in them.
    if (prize === undefined) return
    controls.opened(prize)
    tile.opened(prize)
  })

  // Can be passed without its tile because it works on closed-over variables and not on `this`.
  session.newEvening.add(tile.forgetWinner)
  bridge.onGiveawayWinner((notice) => {
    // Chat and the stream's record get words made with the safe name. The tile gets the notice as
    // it came, since it compares the winner with the display name in its loaded state.
    const { said, note } = winnerWords(notice, speech.names.safeViewerName(notice.winner))
    chat.tavrinReply(said)
    tile.tellWinner(notice)
    stream.record(note)
  })
  bridge.onGiveawayAnnouncement(({ message, quiet }) => chat.tavrinReply(message, { quiet }))
}
