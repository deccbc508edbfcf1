/*
 * Loads a sponsor's report for the chosen period, shows it and saves it as a document. `load` can
 * be called again at any time, and answers may come back late; `asked` holds the question whose
 * answer still counts, made of creator, sponsor and period. The save button is enabled only by a
 * report that was drawn.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createLoadingState,
  createSelect,
  createStatusLine,
  element,
  onceAtATime,
  setFlag,
} from '../../../base/page-tools/window/index.ts'
import type { sponsorsBridge } from '../bridge.ts'
import { type SponsorReportPeriod, sponsorReportPeriods } from '../sponsor-report.ts'
import { drawReport } from './report-view.ts'
import type { ChosenSponsor } from './sponsor-fields.ts'

export type SponsorsBridge = BridgeOf<typeof sponsorsBridge>

export interface SponsorResults {
  readonly root: HTMLElement
  load(): Promise<void>
  /** Forgets the figures, which belong to one sponsor. */
  clear(): void
}

const noCreator = 'Not available: connect your creator profile so Tavrin can count this sponsor while you’re live.'
const notRead = 'Not available right now. Your sponsor’s counts are kept; try again in a moment.'

/** What a sponsor got, and the document for them. */
export function createResults(bridge: SponsorsBridge, creator: () => string, chosen: ChosenSponsor): SponsorResults {
  const shown = element('div', { class: 'sponsorReport' })
  const status = createStatusLine()
  let period: SponsorReportPeriod = '30d'
  /** Whose figures are shown, or on their way. */
  let asked = ''
  const choice = createSelect(
    sponsorReportPeriods,
    (next) => {
      period = next
      void load()
    },
    { 'aria-label': 'Period' },
  )
  const save = createButton('Save report for the sponsor', 'primary', () => onceAtATime(save, download))

  function explain(sentence: string): void {
    shown.replaceChildren(element('p', { class: 'help', text: sentence }))
    setFlag(save, 'disabled', true)
  }

  async function load(): Promise<void> {
    const id = chosen()?.id
    if (!id) return
    const question = JSON.stringify([creator(), id, period])
    // A new question clears the old figures at once, since they belong to something else. The same
    // question leaves them standing until the fresh answer replaces them, so a refresh doesn't
    // flicker.
    if (question !== asked) {
      status.say('')
      shown.replaceChildren(createLoadingState('Loading the sponsor report…'))
      setFlag(save, 'disabled', true)
    }
    // Set before the check for a creator, so that an answer still on its way for an earlier
    // question is dropped and can't replace the explanation.
    asked = question
    if (!creator()) return explain(noCreator)
    try {
      const report = await bridge.sponsorReport(creator(), id, period)
      // If the creator switched from 30 days to another period meanwhile, `asked` has moved on and
      // this answer is thrown away. A late failure is passed over in the same way below.
      if (question !== asked) return
      shown.replaceChildren(...drawReport(report))
      setFlag(save, 'disabled', false)
    } catch {
      if (question === asked) explain(notRead)
    }
  }

  async function download(): Promise<void> {
    const id = chosen()?.id
    if (!id) return
    try {
      // Asks with the sponsor and period chosen at the time of the click. A falsy answer without
      // an error only empties the status line.
      const saved = await bridge.saveSponsorReport(creator(), id, period)
      status.say(saved ? 'Sponsor report downloaded. Open it in a browser to print or save as PDF.' : '', 'good')
    } catch (error) {
      status.say(friendlyBridgeError(error, 'The report could not be saved.'), 'bad')
    }
  }

  return {
    root: element(
      'div',
      { class: 'sponsorResults' },
      choice,
      shown,
      element('div', { class: 'actions' }, save),
      status.root,
    ),
    load,
    clear() {
      // No question equals the empty one, so an answer still on its way is ignored after this.
      asked = ''
      shown.replaceChildren()
      status.say('')
    },
  }
}
