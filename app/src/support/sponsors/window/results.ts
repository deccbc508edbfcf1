import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createSelect,
  createStatusLine,
  element,
  onceAtATime,
} from '../../../base/page-tools/window/index.ts'
import type { sponsorsBridge } from '../bridge.ts'
import {
  type SponsorReport,
  type SponsorReportPeriod,
  type SponsorReportStream,
  sponsorReportPeriods,
} from '../sponsor-report.ts'
import {
  formatMinutes,
  reportFigures,
  reportParts,
  reportRange,
  streamCells,
  streamHeads,
} from '../sponsor-report-words.ts'
import type { ChosenSponsor } from './sponsor-fields.ts'

export type SponsorsBridge = BridgeOf<typeof sponsorsBridge>

export interface SponsorResults {
  readonly root: HTMLElement
  load(): Promise<void>
  /** Forgets the figures, which belong to one sponsor. */
  clear(): void
}

const nothingCounted =
  'No streams counted in this period yet. Counting starts when Dazivo Dirududov is running and your Foreground & Sponsors source is open.'

function drawStreams(streams: readonly SponsorReportStream[]): HTMLElement {
  if (streams.length === 0) return element('p', { class: 'help', text: nothingCounted })
  const row = (tag: 'th' | 'td', cells: readonly string[]) =>
    element('tr', {}, ...cells.map((text) => element(tag, { dir: 'auto', text })))
  const rows = streams.map((stream) => row('td', streamCells(stream)))
  const table = element(
    'table',
    { class: 'table' },
    element('thead', {}, row('th', streamHeads)),
    element('tbody', {}, ...rows),
  )
  return element('div', { class: 'sponsorStreams' }, table)
}

function drawReport(report: SponsorReport): HTMLElement[] {
  const figures = reportFigures(report).map(([figure, counts], index) =>
    element('div', {}, element('b', { text: String(figure) }), index === 0 ? counts + formatMinutes(report) : counts),
  )
  const parts = reportParts(report).map(([heading, words]) =>
    element('p', { dir: 'auto' }, element('b', { text: heading }), element('br'), words),
  )
  return [
    element('p', { class: 'caption', text: reportRange(report) }),
    element('div', { class: 'sponsorFigures' }, ...figures),
    ...parts,
    drawStreams(report.streams),
  ]
}

/** What a sponsor got, and the document for them. */
export function createResults(bridge: SponsorsBridge, creator: () => string, chosen: ChosenSponsor): SponsorResults {
  const shown = element('div', { class: 'sponsorReport' })
  const status = createStatusLine()
  let period: SponsorReportPeriod = '30d'
  const choice = createSelect(
    sponsorReportPeriods,
    (next) => {
      period = next
      void load()
    },
    { 'aria-label': 'Period' },
  )
  const save = createButton('Save report for the sponsor', 'primary', () => onceAtATime(save, download))

  async function load(): Promise<void> {
    const id = chosen()?.id
    if (!id) return
    const isCurrent = () => chosen()?.id === id
    try {
      const report = await bridge.sponsorReport(creator(), id, period)
      if (!isCurrent() || report.period !== period) return
      shown.replaceChildren(...drawReport(report))
      status.say('')
    } catch (error) {
      if (!isCurrent()) return
      shown.replaceChildren()
      status.say(friendlyBridgeError(error, 'The results could not be read. Open them again.'), 'bad')
    }
  }

  async function download(): Promise<void> {
    const id = chosen()?.id
    if (!id) return
    try {
      const saved = await bridge.saveSponsorReport(creator(), id, period)
      status.say(saved ? 'Report saved. Open it in a browser, print it or send it as it is.' : '', 'good')
    } catch (error) {
      status.say(friendlyBridgeError(error, 'The report could not be saved.'), 'bad')
    }
  }
  function clear(): void {
    shown.replaceChildren()
    status.say('')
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
    clear,
  }
}
