import type { BridgeStatus } from '../../core/status.ts'
import { element, onceAtATime, setAttribute, setState, setText, show } from '../../page-tools/window/index.ts'
import { updateChannelLabel } from '../update-channel-label.ts'
import type { StatusView } from './status-view.ts'

/** What the header's buttons do. A button shows only once a feature brought its deed. */
export interface HeaderDeeds {
  /** Or leads to its download, where the app can't install it. Answers whether it could be done; the status says why not. */
  installUpdate?: () => Promise<boolean>
  /** Finishes a stream session that was left open and keeps an update from being installed. */
  endSession?: () => Promise<void>
}

export interface HeaderUpdate {
  /** The newer version, and how it stands. */
  readonly facts: readonly HTMLElement[]
  readonly buttons: readonly HTMLElement[]
  /** How far the download has come, and why the last one failed. */
  readonly progress: readonly HTMLElement[]
  readonly notes: HTMLElement
  provide(deeds: HeaderDeeds): void
  render(status: BridgeStatus): void
}

/** The creator runs a beta, and gets the stable releases now. */
function isAheadOfChannel({ updateStatus, latestReleaseChannel, installedReleaseChannel }: BridgeStatus): boolean {
  return updateStatus === 'Up to date' && latestReleaseChannel !== installedReleaseChannel
}

function nothingToInstall(status: BridgeStatus): boolean {
  const { updateAvailable, updateFailureDetail, updateStatus } = status
  if (updateAvailable || updateFailureDetail || isAheadOfChannel(status)) return false
  return !updateStatus || updateStatus === 'Up to date' || updateStatus.startsWith('Checking')
}

/** What the header says of a newer version. */
export function createHeaderUpdate(view: () => Pick<StatusView, 'current' | 'assistantRunning'>): HeaderUpdate {
  let deeds: HeaderDeeds = {}
  const availableLabel = element('span', { id: 'availableVersionLabel', class: 'caption' })
  const currentVersion = element('span', { id: 'currentVersion' })
  const available = element(
    'div',
    { id: 'availableVersionGroup', class: 'statusItem', hidden: true },
    availableLabel,
    currentVersion,
  )
  const state = element('span', { id: 'updateState', class: 'state', hidden: true })

  // The next thing to do is to start or end a stream; an update waits for a quiet moment.
  const install = element('button', {
    id: 'installHeaderUpdate',
    class: 'secondary',
    hidden: true,
    onclick: () => void onceAtATime(install, installUpdate),
  })
  /** What the button says of the creator's own request, in place of the version. */
  let installWords = ''
  async function installUpdate(): Promise<void> {
    installWords = 'Preparing update…'
    setText(install, installWords)
    installWords = (await deeds.installUpdate?.()) ? '' : 'Try Update Again'
    renderAgain()
  }
  const endSession = element('button', {
    id: 'endLeftoverSession',
    class: 'secondary',
    text: 'End session',
    hidden: true,
    onclick: () => void onceAtATime(endSession, endLeftover),
  })
  async function endLeftover(): Promise<void> {
    setText(endSession, 'Saving your report…')
    await deeds.endSession?.()
    setText(endSession, 'End session')
  }

  const bar = element('progress', { id: 'headerUpdateProgressBar', max: 100 })
  const progressText = element('span', { id: 'headerUpdateProgressText' })
  const progress = element('div', { id: 'headerUpdateProgress', hidden: true }, progressText, bar)
  const failure = element('p', { id: 'updateFailure', class: 'state bad', role: 'status', hidden: true })
  // They scroll within two lines: the notes can be long, and the header stands above every page.
  const notesText = element('p', { id: 'updateNotesText', tabIndex: 0, 'aria-label': 'In this update' })
  const notes = element('div', { id: 'updateNotes', hidden: true }, element('b', { text: 'In this update' }), notesText)

  function renderAgain(): void {
    const { current } = view()
    if (current) render(current)
  }

  function render(status: BridgeStatus): void {
    const { updateAvailable, updateInProgress, updateFailureDetail } = status
    const { assistantRunning } = view()
    const quiet = nothingToInstall(status)
    setText(availableLabel, updateChannelLabel(status.latestReleaseChannel))
    setText(currentVersion, status.latestVersion || 'Checking…')
    show(available, !quiet)
    const upToDate = !updateAvailable && status.updateStatus === 'Up to date'
    const sentence = isAheadOfChannel(status) ? 'No newer update in the selected channel' : status.updateStatus
    setState(state, upToDate ? 'good' : 'waiting', sentence)
    show(state, !updateInProgress && !quiet)

    setText(failure, updateFailureDetail)
    show(failure, updateFailureDetail !== '')
    const leftOver = updateFailureDetail !== '' && status.updateBlockedBySession && !assistantRunning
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
    show(notes, offered && status.updateReleaseNotes !== '' && !assistantRunning)
  }

  return {
    facts: [available, state],
    buttons: [endSession, install],
    progress: [progress, failure],
    notes,
    provide(more) {
      deeds = { ...deeds, ...more }
      renderAgain()
    },
    render,
  }
}
