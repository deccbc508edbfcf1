/*
 * Runs the connection check on request, lists what it found and keeps that list true while the
 * status changes. A check stores its headline and the service's answer in checked, and each later
 * status draws the rows and the report again from them. forget ends this when the creator changes.
 * The summary line is shared by the check, the microphone test and the report buttons, so a redraw
 * may replace only the check's own headline in it.
 */
import type { ConnectionCheck } from '../../../base/account/bridge.ts'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  element,
  onceAtATime,
  replaceKeyedChildren,
  type StateName,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'
import {
  type CheckInput,
  type CheckItem,
  type CheckOutcome,
  checkHeadline,
  checkItems,
  supportReport,
} from '../connection-check.ts'
import { createReportButtons, type ReportBridge } from './report-buttons.ts'

const states: Record<CheckOutcome, [StateName, string]> = {
  good: ['good', 'In order'],
  waiting: ['waiting', 'Not ready'],
  bad: ['bad', 'Needs you'],
  untested: ['quiet', 'Not in use'],
}

export interface DiagnosticsBridge extends ReportBridge {
  runDiagnostics(): Promise<ConnectionCheck>
}

/** Knows whether the microphone works. */
export type MicrophoneRecord = Pick<SetupRecord, 'done'>

/** One turn of the system's speech recognition; tells when to speak, and answers what it heard. */
export type ListenSystem = (tell: (sentence: string) => void) => Promise<string>

export interface DiagnosticsCard {
  readonly root: HTMLElement
  /** From now on the microphone can be tested. */
  provideMicrophone(listen: ListenSystem): void
}

/** The connection check with what it found, and the report that the creator may hand to support. */
export function createDiagnosticsCard(
  { status: view, navigation }: Pick<Shell, 'status' | 'navigation'>,
  bridge: DiagnosticsBridge,
  setup: MicrophoneRecord,
): DiagnosticsCard {
  let latestDiagnosticReport = ''
  let listenSystem: ListenSystem | undefined
  /** What the last check found, for as long as it is shown. */
  let checked: ({ headline: string } & Pick<CheckInput, 'remote'>) | undefined
  const summary = createStatusLine('diagnosticsSummary')
  const found = element('ul', { class: 'rows', 'aria-label': 'What the check found', hidden: true })
  // Passes a function rather than the text, so a press takes the report as last drawn and not the
  // one from when the card was built.
  const reports = createReportButtons(bridge, summary, () => latestDiagnosticReport)
  // runCheck is declared further down; as a function declaration it can be used here already.
  const run = createButton('Check connections', 'secondary', runCheck, { id: 'diagnosticsButton' })
  /** Also brings the control into view when its page is open already. */
  function mend(route: string, control?: string): void {
    // The route goes first, because the control is looked for on the page it opens.
    navigation.openSidebarRoute(route)
    if (control) navigation.focusFoundControl(control)
  }

  function createItem(item: CheckItem): HTMLElement {
    const { id, label, outcome, sentence, route, control } = item
    // A row gets its “Open” button only if something is left to mend, the item names a route and
    // this window offers it.
    const mends = outcome !== 'good' && route && navigation.offers(route)
    return element(
      'li',
      { class: 'row' },
      element('div', {}, element('b', { text: label }), element('p', { class: 'help', text: sentence })),
      mends && createButton('Open', 'secondary', () => mend(route, control)),
      id === 'microphone' && createButton('Test microphone', 'secondary', testMicrophone),
      createStateWord(...states[outcome]),
    )
  }

  function renderDiagnostics(status: BridgeStatus, remote: CheckInput['remote']): CheckItem[] {
    // Until a microphone can be tested, microphoneReady is left out altogether, which is different
    // from passing false.
    const items = checkItems({
      status,
      remote,
      ...(listenSystem && { microphoneReady: setup.done('microphoneReady') }),
    })
    // Made from the same items as the rows, so the report and the page can't disagree.
    latestDiagnosticReport = supportReport(status, items)
    // The whole item is the key: an unchanged row keeps its element, while a changed sentence or
    // outcome gives a new key and so a new row.
    replaceKeyedChildren(found, items, (item) => JSON.stringify(item), createItem)
    show(found, true)
    show(reports.copy, true)
    return items
  }

  /** What was mended since the check asks for nobody any more. */
  function followMending(status: BridgeStatus): void {
    // Before the first check, and after forget, a new status draws nothing.
    if (!checked) return
    // What the service had to say before it went away is no news once it is back.
    if (!status.serverOnline) checked.remote = undefined
    const headline = checkHeadline(renderDiagnostics(status, checked.remote))
    // Compares with the headline shown last. If the line now says “Save cancelled…” or what the
    // microphone heard, that stays; the new headline is only remembered.
    if (summary.root.textContent === checked.headline) summary.say(headline)
    checked.headline = headline
  }

  function forget(): void {
    checked = undefined
    summary.say('')
    show(found, false)
    show(reports.copy, false)
  }

  function runCheck(): Promise<void> {
    return onceAtATime(run, async () => {
      summary.say('Checking your connections now…')
      // Remembered before the wait, so that a change of creator during the check can be noticed.
      const { creator } = view
      try {
        const { status, remote } = await bridge.runDiagnostics()
        // Applied before the comparison below, since the snapshot itself may bring another
        // creator.
        view.applyStatusSnapshot(status)
        // The findings belong to a check that someone else asked for, so they are dropped.
        if (view.creator !== creator) return
        // Set only on success. After a failed check, earlier findings stay and go on following the
        // status.
        checked = { headline: checkHeadline(renderDiagnostics(status, remote)), remote }
        summary.say(checked.headline)
      } catch (error) {
        const fallback = 'The connection check could not be completed. Try again in a moment.'
        summary.say(friendlyBridgeError(error, fallback), 'bad')
      }
    })
  }

  async function testMicrophone(): Promise<void> {
    try {
      // The summary line doubles as the prompt: the listener writes there when to speak.
      const heard = await listenSystem!(summary.say)
      summary.say(`✓ Microphone heard: “${heard}”`, 'good')
      // Draws the microphone's row again, as the test may have changed the setup record. The
      // sentence just said stays, because it isn't the check's headline.
      if (view.current) followMending(view.current)
    } catch (error) {
      summary.say(friendlyBridgeError(error, 'The microphone test failed.'), 'bad')
    }
  }

  view.draw((status, { creatorChanged }) => {
    // Forgetting comes instead of redrawing, so one creator's findings are never drawn with
    // another's status.
    if (creatorChanged) forget()
    else followMending(status)
  })
  return {
    root: createCard(
      {
        id: 'diagnosticsCard',
        title: 'Something not right?',
        help: 'Check every connection at once. The report for support holds no names, messages or addresses.',
        aside: run,
        findBy: 'report, support report, diagnostics',
      },
      summary.root,
      found,
      reports.root,
    ),
    // Draws nothing by itself; the microphone is taken into account from the next check or status
    // on.
    provideMicrophone(listen) {
      listenSystem = listen
    },
  }
}
