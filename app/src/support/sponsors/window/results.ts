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
import { type SponsorReport, type SponsorReportPeriod, sponsorReportPeriods } from '../sponsor-report.ts'
import type { ChosenSponsor } from './sponsor-fields.ts'

export type SponsorsBridge = BridgeOf<typeof sponsorsBridge>

export interface SponsorResults {
  readonly root: HTMLElement
  load(): Promise<void>
  /** Forgets the figures, which belong to one sponsor. */
  clear(): void
}

function figures({ totals, streams }: SponsorReport): HTMLElement[] {
  const shown: [number, string][] = [
    [totals.minutes, 'minutes on screen'],
    [totals.shown, 'times shown'],
    [totals.commandTotal, 'chat command uses'],
    [streams.length, 'streams'],
  ]
  return shown.map(([figure, words]) => element('div', {}, element('b', { text: String(figure) }), words))
}

/** What a sponsor got, and the document for them. */
export function createResults(bridge: SponsorsBridge, creator: () => string, chosen: ChosenSponsor): SponsorResults {
  const row = element('div', { class: 'sponsorFigures' })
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
      row.replaceChildren(...figures(report))
      status.say('')
    } catch (error) {
      if (!isCurrent()) return
      row.replaceChildren()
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
    row.replaceChildren()
    status.say('')
  }
  return {
    root: element(
      'div',
      { class: 'sponsorResults' },
      choice,
      row,
      element('div', { class: 'actions' }, save),
      status.root,
    ),
    load,
    clear,
  }
}
