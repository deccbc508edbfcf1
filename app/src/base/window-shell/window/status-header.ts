/*
 * Builds the header once and afterwards only rewrites its words, classes and visibility. A
 * snapshot enters through `renderPersistentStatus`, which draws the plain facts, hands the trouble
 * part on to `renderTrouble`, and that ends by drawing the stream's word. The stream's word also
 * follows the session between snapshots, using what the last look at the troubles found. It reads
 * the snapshot from `view()` and not from an argument, so `view()` must already return the new one
 * when rendering starts.
 */
import type { BridgeStatus } from '../../core/status.ts'
import {
  createButton,
  element,
  onceAtATime,
  setClass,
  setFlag,
  setState,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import { createHeaderUpdate, type HeaderUpdate } from './header-update.ts'
import { NewsLine } from './news-line.ts'
import type { StatusView } from './status-view.ts'
import type { StreamSession } from './stream-session.ts'
import { type TroubleMend, type TroubleSource, Troubles } from './troubles.ts'

export interface StatusHeader {
  readonly news: NewsLine
  readonly topActions: HTMLElement
  readonly headerLines: HTMLElement
  /** Says that a beta version is installed, beside the name of what the window shows. */
  readonly betaBadge: HTMLElement
  readonly provide: HeaderUpdate['provide']
  /**
   * Answers a function that reads the troubles again with the snapshot at hand, for a source that
   * changes between two snapshots.
   */
  provideTrouble(source: TroubleSource): () => void
  provideSessionWait(read: (status: BridgeStatus) => string): void
  renderPersistentStatus(status: BridgeStatus): void
}

/**
 * The caller keeps `value` and writes to it later; the item only puts a caption before it.
 */
function createItem(caption: string, value: HTMLElement, hidden = false): HTMLElement {
  return element('div', { class: 'statusItem', hidden }, element('span', { class: 'caption', text: caption }), value)
}

const stateWord = (id: string) => element('span', { id, class: 'state' })

/** The line of facts that stays above every page. */
export function createStatusHeader(
  root: HTMLElement,
  view: () => Pick<StatusView, 'current' | 'assistantRunning'>,
  session: Pick<StreamSession, 'changed'>,
): StatusHeader {
  // Made first, because its buttons, notes, facts and progress are placed among the header's own
  // elements below.
  const update = createHeaderUpdate(view)
  const troubles = new Troubles()
  let sessionWait = (_status: BridgeStatus) => ''
  // Kept from the last look at the troubles, so that a change of the session can redraw the
  // stream's word without asking the sources again.
  let suffers = false
  const computer = stateWord('headerComputerStatus')
  const service = stateWord('headerServiceStatus')
  const stream = stateWord('headerStreamStatus')
  const tiktok = stateWord('headerTikTokStatus')

  const runningVersion = element('span', { id: 'runningVersion' })
  const betaBadge = element('span', { id: 'betaBadge', class: 'badge', text: 'Beta', hidden: true })
  const topActions = element('div', { id: 'shellTopActions' }, ...update.buttons)
  const news = new NewsLine()
  const troubleWords = element('span')
  let mend: TroubleMend | undefined
  // One button serves whichever trouble is told: it looks up `mend` when pressed, not when made.
  const mendButton = createButton('', 'quiet', () => onceAtATime(mendButton, async () => mend?.mend()))
  const troubleLine = element(
    'p',
    { id: 'headerTrouble', class: 'state waiting headerNotice', role: 'status', hidden: true },
    troubleWords,
    mendButton,
  )
  const headerLines = element(
    'div',
    { class: 'headerLines' },
    troubleLine,
    element('p', { id: 'persistentStatusDetail' }, news.root),
    update.notes,
  )

  const facts = element(
    'div',
    { class: 'persistentStatus' },
    createItem('This computer', computer),
    createItem('QIV service', service),
    createItem('Dazivo Dirududov', stream),
    createItem('Direct TikTok', tiktok, true),
    createItem('Version', runningVersion),
    ...update.facts,
  )
  root.append(facts, topActions, ...update.progress, headerLines)

  // The first case that fits wins: off, not paired, in trouble, waiting, active. Before the first
  // snapshot `current` is absent, which doesn't count as unpaired, so a requested assistant reads
  // "Active" then.
  function renderStream(): void {
    const { assistantRunning, current } = view()
    if (!assistantRunning) setState(stream, 'waiting', 'Off')
    else if (current?.paired === false) setState(stream, 'waiting', 'Waiting')
    else if (suffers) setState(stream, 'waiting', 'Needs a look')
    else {
      // An empty answer means that the session does its work, and turns into the green "Active";
      // any other answer is itself the word shown.
      const wait = current ? sessionWait(current) : ''
      setState(stream, wait ? 'waiting' : 'good', wait || 'Active')
    }
  }

  function renderTrouble(status: BridgeStatus): void {
    const all = troubles.of(status)
    // Beside a game the lines stand without the page.
    const pageIsOpen = root.contains(headerLines)
    // Takes the first trouble that isn't already shown where the lines stand now. With the page
    // open and the gravest one marked `onPage`, the second is told.
    const told = all.find(({ onPage, besideGame }) => !(pageIsOpen ? onPage : besideGame))
    // Counts troubles that the line leaves to the page too, so the stream isn't green while the
    // header says nothing.
    suffers = all.length > 0
    // Looks at the first alone, which relies on the troubles coming gravest first: a lost stream
    // would head the list.
    setFlag(document.documentElement, 'data-stream-suffers', all[0]?.loses === 'stream')
    mend = told?.mend
    setText(troubleWords, told?.sentence ?? '')
    setText(mendButton, mend?.action ?? '')
    show(mendButton, mend !== undefined)
    setClass(troubleLine, 'bad', told?.loses === 'stream')
    setClass(troubleLine, 'waiting', told?.loses !== 'stream')
    show(troubleLine, told !== undefined)
    // The beginning of a trouble is news as well.
    const isUntrue = all.some(({ sentence, denies }) => [sentence, denies].includes(status.detail))
    // A detail that repeats a trouble, or that a trouble denies, is replaced by nothing, so the
    // line of news doesn't double or contradict the line above it.
    news.take(isUntrue ? '' : status.detail, status.saidAt)
    // Has to come after `suffers` is set, or the stream's word would lag one snapshot behind.
    renderStream()
  }

  function renderPersistentStatus(status: BridgeStatus): void {
    const { paired, serverOnline, directTikTok } = status
    setState(computer, paired ? 'good' : 'waiting', paired ? 'Connected' : 'Not connected')
    const unreachable = paired ? 'Unavailable' : 'Connect this computer'
    setState(service, serverOnline ? 'good' : 'waiting', serverOnline ? 'Online' : unreachable)
    // A computer that isn't paired doesn't count as cut off from the service, even though it isn't
    // online either.
    setFlag(document.documentElement, 'data-service-away', paired && !serverOnline)
    renderTrouble(status)
    const tiktokWords = directTikTok.connected ? 'Direct TikTok observing' : 'Direct TikTok stopped'
    setState(tiktok, directTikTok.connected ? 'good' : 'waiting', tiktokWords)
    setText(runningVersion, status.installedVersion || 'Unknown')
    show(betaBadge, status.installedReleaseChannel === 'beta')
    update.render(status)
  }

  // Starting or stopping the assistant changes the stream's word at once, without waiting for a
  // snapshot.
  session.changed.add(renderStream)

  return {
    news,
    topActions,
    headerLines,
    betaBadge,
    provide: update.provide,
    provideTrouble(source) {
      troubles.provide(source)
      return () => {
        const { current } = view()
        // Before the first snapshot there is nothing to judge the troubles by; the first rendering
        // will ask this source anyway.
        if (current) renderTrouble(current)
      }
    },
    // Holds one reader: a later one replaces it. Nothing is redrawn here, so it shows from the
    // next drawing of the stream's word.
    provideSessionWait(read) {
      sessionWait = read
    },
    renderPersistentStatus,
  }
}
