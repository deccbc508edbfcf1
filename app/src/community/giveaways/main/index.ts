/*
 * Joins the parts of a giveaway: stage, claim windows, draw endings, spin and controls are built
 * here and reach each other through callbacks. Chat lines that enter go to the entrants, a spin or
 * a posted wheel event goes to the spin, and the endings publish the winner and work with the
 * claims. The creator's window comes in through bridge handlers, the page through the server. When
 * the account changes, the parts forget what they hold before the endings are restored. The end of
 * a stream takes the giveaway off the picture, and the next start may bring it back.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, json } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import { Starts } from '../../../base/core/starts.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { LeftOpen } from '../../../evening/stream-reports/left-open.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { Rounds } from '../../rounds/main/index.ts'
import { giveawaysBridge } from '../bridge.ts'
import { LONGEST_PRIZE } from '../giveaway-answers.ts'
import { ClaimWindows } from './claim-windows.ts'
import { type ClaimsInChatOptions, hearClaims } from './claims-in-chat.ts'
import { DrawEndings } from './draw-endings.ts'
import { type EntrantJudge, Entrants } from './entrants.ts'
import { type FreeEntryOptions, showFreeEntries } from './free-entries.ts'
import { GiveawayControls, type QueueCommands } from './giveaway-controls.ts'
import { GiveawaySpin } from './giveaway-spin.ts'
import { GiveawayStage } from './giveaway-stage.ts'
import { RevealStyles } from './reveal-style.ts'
import { publishGiveawayWinner, removedWinner } from './winner-publication.ts'

export interface GiveawaysOptions extends FreeEntryOptions, ClaimsInChatOptions {
  account: Pick<AccountSession, 'changed'>
  chat: Pick<ChatReaders, 'listen' | 'announcements' | 'commands'>
  rounds: Pick<Rounds, 'provide'>
  session: Pick<StreamSessionHost, 'atStart' | 'atEnd'>
  reports: Pick<StreamReportsHost, 'open' | 'goesOn'>
  words: EntrantJudge
}

export interface Giveaways {
  /** Lets the game queue keep its commands to itself. */
  provideQueue(read: (creatorId: string) => Promise<QueueCommands | undefined>): void
  /** The word with which viewers enter; empty while no giveaway takes entries. */
  entryWord(): Promise<string>
  /** Lets the viewers' crowd celebrate a winner. */
  provideCrowd(celebrate: () => void): void
}

/** A draw with ten thousand long names. */
const LONGEST_DRAW = 4 * 1024 * 1024
/**
 * Opening and spinning are refused with this sentence; hiding and showing work without the check.
 */
const SWITCHED_OFF = 'Giveaways are disabled. Enable them in Feature Library before opening entries or drawing.'

/** The service keeps the entries and draws; here its giveaway is opened, shown on stream and told of. */
export function startGiveaways(core: Core, options: GiveawaysOptions): Giveaways {
  const { account, modules, chat, rounds, session, reports } = options
  const entrants = new Entrants()
  // The stage, the claim windows and the publication share this one judge.
  const words = entrants.judge(options.words)
  const { bridge, server } = core
  const { announcements, commands } = chat
  // Until a queue is provided, no creator has queue commands. The controls get a function that
  // reads this variable at each call, so a later provider counts as well.
  let queue: (creatorId: string) => Promise<QueueCommands | undefined> = async () => undefined
  let celebrate = () => {}
  /** The giveaway that the end of the stream took off the picture. */
  const leftOpen = new LeftOpen<string>()
  const starts = new Starts()

  // From here on, parts name others that are declared further down: the stage names the endings,
  // the claims name the spin. This holds only while the callbacks run after the setup, since
  // reading a const before its declaration throws.
  const stage = new GiveawayStage(core, {
    rounds,
    words,
    seen(giveaway) {
      if (reports.open) endings.seen(giveaway)
    },
    // Without a draw, the creator is also told to draw the next winner.
    judged(draw) {
      endings.judged(draw)
      if (!draw) announcements.note('giveaways', removedWinner)
    },
  })
  const styles = new RevealStyles(core)
  const claims = new ClaimWindows({
    core,
    modules,
    announcements,
    words,
    settle: hearClaims(core, options, () => claims),
    settled(window) {
      endings.settled(window)
      stage.settle(window.shown.claimDeadline)
    },
    spin: () => spin.runLocalGiveawaySpin(),
    isAway: () => stage.staysAway,
  })
  // Claim and crowd are functions, so that each publication asks for the claim of its own moment
  // and for the crowd provided by then.
  const publication = {
    core,
    modules,
    announcements,
    words,
    claim: () => claims.current,
    celebrate: () => celebrate(),
  }
  const endings = new DrawEndings(core, {
    claims,
    publish: (notice, audience) => publishGiveawayWinner(publication, notice, audience),
    show: (event) => stage.restore(event),
    hide: (giveaway) => stage.stepAside(giveaway),
    streamGoesOn: () => reports.goesOn(),
  })
  const spin = new GiveawaySpin({
    core,
    stage,
    claims,
    endings,
    styles,
    note: (sentence) => announcements.note('giveaways', sentence),
    starts,
    hide: () => void hide(),
  })
  const controls = new GiveawayControls({
    core,
    modules,
    announcements,
    stage,
    claims,
    queue: (creatorId) => queue(creatorId),
    commands,
  })

  // The whole message has to be the word, apart from case and outer spaces: with "!Join", " !JOIN
  // " is an entry and "!join please" is not. Without a word nothing matches, or else a blank
  // message would be an entry.
  function isEntry({ message }: TavrinChatMessage): boolean {
    const word = stage.entryWord.trim().toLowerCase()
    return word !== '' && message.trim().toLowerCase() === word
  }
  // An entry is shown in the chat, but it is no talk that is read aloud. Only the service knows whether it counts.
  chat.listen('giveaway entries', {
    owns: isEntry,
    line(line) {
      if (line.giveawayEntry || isEntry(line)) entrants.entered(line)
    },
    // The service hears of removals in the chats that it reads.
    async removal(event) {
      // Only the removal of a TikTok user is passed on, and only while the stage has a giveaway. A
      // failed request is dropped without a word to the creator.
      if (event.platform !== 'tiktok' || event.kind !== 'user' || !stage.giveaway) return
      await core.apiRead('giveaways/remove', { account: `tiktok:${event.authorId}` }).catch(() => {})
    },
  })
  showFreeEntries(core, stage, options)
  bridge.pageListens.add(() => endings.restore())
  // Forgetting comes first: the restoring that follows must not meet entrants, claims or a stage
  // of the former account.
  account.changed.add(() => {
    endings.forget()
    entrants.forget()
    claims.replace(undefined)
    stage.forget()
    void endings.restore()
  })

  // A page that went on without the app must not take what it shows for hidden, or the claim for settled.
  stage.serve(() => endings.restore())
  server.get('/claim-state', async () => {
    await endings.restore()
    return json(claims.snapshot())
  })
  // A hosted draw is shown only to callers with the control token. Its size limit, 4,194,304,
  // leaves about 419 for each of ten thousand entrants.
  server.post('/wheel-event', async (request) => json(await spin.showHostedDraw(await request.record(LONGEST_DRAW))), {
    token: server.controlToken,
  })

  function requireOn(): void {
    if (modules.isSwitchedOff('giveaways')) throw new Error(SWITCHED_OFF)
  }
  // Serves the creator's button and the spin alike. If the controls throw, nothing after them
  // runs, so starts and endings stay as they were. The giveaway left open is forgotten too;
  // otherwise the next stream would show again what was hidden on purpose.
  function hide(): { hiddenThrough: number } {
    const hidden = controls.hide()
    starts.stop()
    endings.hidden(stage.giveaway)
    leftOpen.forget()
    return hidden
  }
  bridge.handle(giveawaysBridge.startGiveaway, async (giveaway) => {
    requireOn()
    // Taken before the wait, so that a hide or the end of the stream, which both stop the starts,
    // can be noticed once the service has answered.
    const { signal } = starts
    const started = await controls.start(giveaway, signal)
    // A start that was stopped on its way counts as hidden, not as opened.
    if (signal.aborted) endings.hidden(stage.giveaway)
    else endings.opened()
    const prizeName = text(record(giveaway).prizeName, LONGEST_PRIZE).trim()
    if (bridge.open) bridge.push(giveawaysBridge.onGiveawayOpened, { prizeName })
    return started
  })
  bridge.handle(giveawaysBridge.giveawayQuickState, () => controls.quickState())
  bridge.handle(giveawaysBridge.spinGiveaway, () => {
    requireOn()
    return spin.runLocalGiveawaySpin()
  })
  bridge.handle(giveawaysBridge.hideGiveaway, hide)
  const show = () => {
    stage.show()
    endings.opened()
  }
  bridge.handle(giveawaysBridge.showGiveaway, show)
  // Loading doesn't compare the creator with the account, so the check has to come first.
  bridge.handle(giveawaysBridge.giveawayReveal, (creatorId) => {
    styles.check(creatorId)
    return styles.load(creatorId)
  })
  bridge.handle(giveawaysBridge.saveGiveawayReveal, (creatorId, style) => styles.save(creatorId, style))

  // Viewers of the next stream aren't met by a wheel that its creator has forgotten.
  session.atEnd('games', () => {
    // Starts are stopped even when no giveaway is on the stage, since one may still be on its way.
    // Whether it is hidden is asked before it steps aside; one that the creator had hidden is not
    // kept for the next stream.
    starts.stop()
    if (!stage.isHidden) leftOpen.leave(stage.giveaway)
    if (!stage.giveaway) return
    stage.stepAside()
    endings.steppedAside(stage.giveaway)
  })
  session.atStart('games', () => {
    // Only the same giveaway returns: if "a" was left open and the stage now has "b", nothing is
    // shown.
    const giveaway = leftOpen.take()
    if (giveaway && giveaway === stage.giveaway) show()
  })

  return {
    provideQueue(read) {
      queue = read
    },
    // With an answer from the service, only a giveaway that is collecting has a word; any other
    // status gives an empty one, whatever the banner says.
    async entryWord() {
      // While the service is away, what this computer opened counts.
      const state = await controls.quickState().catch(() => undefined)
      if (!state) return stage.banner?.keyword ?? ''
      return state.giveaway?.status === 'collecting' ? state.giveaway.keyword : ''
    },
    provideCrowd(party) {
      celebrate = party
    },
  }
}
