import { type BridgeStatus, troubleFields } from '../../core/status.ts'
import {
  type Child,
  element,
  onceAtATime,
  setAttribute,
  setState,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import { updateChannelLabel } from '../update-channel-label.ts'
import type { StatusView } from './status-view.ts'
import type { StreamSession } from './stream-session.ts'

/** What the header's buttons do. A button shows only once a feature brought its deed. */
export interface HeaderDeeds {
  /** Or leads to its download, where the app can't install it. Answers whether it could be done; the status says why not. */
  installUpdate?: () => Promise<boolean>
  /** Finishes a stream session that was left open and keeps an update from being installed. */
  endSession?: () => Promise<void>
}

export interface StatusHeader {
  readonly detail: HTMLElement
  readonly topActions: HTMLElement
  readonly headerLines: HTMLElement
  /** Says that a beta version is installed, beside the name of what the window shows. */
  readonly betaBadge: HTMLElement
  provide(deeds: HeaderDeeds): void
  provideTrouble(read: (status: BridgeStatus) => string, denies?: string): () => void
  provideSessionWait(read: (status: BridgeStatus) => string): void
  renderPersistentStatus(status: BridgeStatus): void
}

function createItem(caption: string, value: HTMLElement, hidden = false): HTMLElement {
  return element('div', { class: 'statusItem', hidden }, element('span', { class: 'caption', text: caption }), value)
}

const stateWord = (id: string) => element('span', { id, class: 'state' })

function latestSentence(status: BridgeStatus): string {
  const otherChannel = status.latestReleaseChannel !== status.installedReleaseChannel
  if (status.updateStatus === 'Up to date' && otherChannel) return 'No newer update in the selected channel'
  return status.updateStatus
}

function nothingToInstall({ updateAvailable, updateFailureDetail, updateStatus }: BridgeStatus): boolean {
  if (updateAvailable || updateFailureDetail) return false
  return !updateStatus || updateStatus === 'Up to date' || updateStatus.startsWith('Checking')
}

/** The line of facts that stays above every page. */
export function createStatusHeader(
  root: HTMLElement,
  view: () => Pick<StatusView, 'current' | 'assistantRunning'>,
  session: Pick<StreamSession, 'changed'>,
): StatusHeader {
  let deeds: HeaderDeeds = {}
  const troubles: { read(status: BridgeStatus): string; denies: string }[] = []
  let sessionWait = (_status: BridgeStatus) => ''
  let trouble = ''
  const computer = stateWord('headerComputerStatus')
  const service = stateWord('headerServiceStatus')
  const stream = stateWord('headerStreamStatus')
  const tiktok = stateWord('headerTikTokStatus')

  const runningVersion = element('span', { id: 'runningVersion' })
  const betaBadge = element('span', { id: 'betaBadge', class: 'badge', text: 'Beta', hidden: true })
  const availableLabel = element('span', { id: 'availableVersionLabel', class: 'caption' })
  const currentVersion = element('span', { id: 'currentVersion' })
  const available = element('div', { id: 'availableVersionGroup', class: 'statusItem' }, availableLabel, currentVersion)

  const updateState = element('span', { id: 'updateState', class: 'state' })
  // The next thing to do is to start or end a stream; an update waits for a quiet moment.
  const install = element('button', {
    id: 'installHeaderUpdate',
    class: 'secondary',
    onclick: () => void onceAtATime(install, installUpdate),
  })
  /** What the button says of the creator's own request, in place of the version. */
  let installWords = ''
  async function installUpdate(): Promise<void> {
    installWords = 'Preparing update…'
    setText(install, installWords)
    installWords = (await deeds.installUpdate?.()) ? '' : 'Try Update Again'
    const { current } = view()
    if (current) renderUpdate(current)
  }
  const endSession = element('button', {
    id: 'endLeftoverSession',
    class: 'secondary',
    text: 'End session',
    onclick: () => void onceAtATime(endSession, endLeftover),
  })
  async function endLeftover(): Promise<void> {
    setText(endSession, 'Saving your report…')
    await deeds.endSession?.()
    setText(endSession, 'End session')
  }
  const topActions = element('div', { id: 'shellTopActions' }, endSession, install)

  const bar = element('progress', { id: 'headerUpdateProgressBar', max: 100 })
  const progressText = element('span', { id: 'headerUpdateProgressText' })
  const progress = element('div', { id: 'headerUpdateProgress' }, progressText, bar)
  const failure = element('p', { id: 'updateFailure', class: 'state bad', role: 'status' })
  // They scroll within two lines: the notes can be long, and the header stands above every page.
  const notesText = element('p', { id: 'updateNotesText', tabIndex: 0, 'aria-label': 'In this update' })
  const notes = element('div', { id: 'updateNotes' }, element('b', { text: 'In this update' }), notesText)
  const detail = element('span', { id: 'detail', text: 'Connect this computer to begin.' })
  const troubleLine = element('p', { id: 'headerTrouble', class: 'state waiting headerNotice', role: 'status' })
  const headerLines = element(
    'div',
    { class: 'headerLines' },
    troubleLine,
    element('p', { id: 'persistentStatusDetail' }, detail),
    notes,
  )

  const facts: Child[] = [
    createItem('This computer', computer),
    createItem('QIV service', service),
    createItem('Dazivo Dirududov', stream),
    createItem('Direct TikTok', tiktok, true),
    createItem('Version', runningVersion),
    available,
    updateState,
  ]
  root.append(element('div', { class: 'persistentStatus' }, ...facts), topActions, progress, failure, headerLines)

  function renderStream(): void {
    const { assistantRunning, current } = view()
    if (!assistantRunning) setState(stream, 'waiting', 'Off')
    else if (current?.paired === false) setState(stream, 'waiting', 'Waiting')
    else if (trouble) setState(stream, 'waiting', 'Needs a look')
    else {
      const wait = current ? sessionWait(current) : ''
      setState(stream, wait ? 'waiting' : 'good', wait || 'Active')
    }
  }

  function renderUpdate(status: BridgeStatus): void {
    const { updateAvailable, updateInProgress, updateFailureDetail } = status
    const quiet = nothingToInstall(status)
    setText(availableLabel, updateChannelLabel(status.latestReleaseChannel))
    setText(currentVersion, status.latestVersion || 'Checking…')
    show(available, !quiet)
    const upToDate = !updateAvailable && status.updateStatus === 'Up to date'
    setState(updateState, upToDate ? 'good' : 'waiting', latestSentence(status))
    show(updateState, !updateInProgress && !quiet)

    setText(failure, updateFailureDetail)
    show(failure, updateFailureDetail !== '')
    const leftOver = updateFailureDetail !== '' && status.updateBlockedBySession && !view().assistantRunning
    show(endSession, leftOver && !updateInProgress && deeds.endSession !== undefined)

    const offer = `${status.updateRoad === 'download' ? 'Download' : 'Install'} ${status.latestVersion}`
    setText(install, installWords || (updateAvailable ? offer : 'View Update'))
    const offered = updateAvailable && status.updateRoad !== 'none'
    show(install, offered && !updateInProgress && deeds.installUpdate !== undefined)

    show(progress, updateInProgress)
    if (bar.value !== status.updateProgressPercent) bar.value = status.updateProgressPercent
    setText(progressText, status.updateStatus)
    setAttribute(bar, 'aria-label', status.updateStatus)

    setText(notesText, status.updateReleaseNotes)
    // While the creator streams, the room belongs to the stream, and the update waits anyway.
    show(notes, updateAvailable && status.updateReleaseNotes !== '' && !view().assistantRunning)
  }

  function renderTrouble(status: BridgeStatus): void {
    const stated = troubleFields.map((field) => status[field])
    const told = troubles.map(({ read, denies }) => ({ sentence: read(status), denies }))
    trouble = [...stated, ...told.map(({ sentence }) => sentence)].find(Boolean) ?? ''
    setText(troubleLine, trouble)
    show(troubleLine, trouble !== '')
    // The beginning of a trouble is news as well.
    const untrue = told.some(({ sentence, denies }) => sentence !== '' && denies === status.detail)
    setText(detail, untrue || status.detail === trouble ? '' : status.detail)
    renderStream()
  }

  function renderPersistentStatus(status: BridgeStatus): void {
    const { paired, serverOnline, serviceWaiting, directTikTok } = status
    setState(computer, paired ? 'good' : 'waiting', paired ? 'Connected' : 'Not connected')
    const unreachable = paired ? 'Unavailable' : 'Connect this computer'
    const reachable = serviceWaiting ? 'Not answering' : 'Online'
    const answers = serverOnline && !serviceWaiting
    setState(service, answers ? 'good' : 'waiting', serverOnline ? reachable : unreachable)
    renderTrouble(status)
    const tiktokWords = directTikTok.connected ? 'Direct TikTok observing' : 'Direct TikTok stopped'
    setState(tiktok, directTikTok.connected ? 'good' : 'waiting', tiktokWords)
    setText(runningVersion, status.installedVersion || 'Unknown')
    show(betaBadge, status.installedReleaseChannel === 'beta')
    renderUpdate(status)
  }

  session.changed.add(renderStream)

  return {
    detail,
    topActions,
    headerLines,
    betaBadge,
    provide(more) {
      deeds = { ...deeds, ...more }
      const { current } = view()
      if (current) renderUpdate(current)
    },
    provideTrouble(read, denies = '') {
      troubles.push({ read, denies })
      return () => {
        const { current } = view()
        if (current) renderTrouble(current)
      }
    },
    provideSessionWait(read) {
      sessionWait = read
    },
    renderPersistentStatus,
  }
}
