/*
 * Registers the addresses from which overlay pages fetch charity's artwork, donation events, line
 * of donors and donation code. The routes for donors and for the code work out the project's
 * layout from the query, then answer from what the donor history or the totals hold for its goal.
 * Both ask the gate whether charity is on, but they differ when it is off: donors come back as an
 * empty object, while a code is refused with 403 unless it is for a preview.
 */
import { join } from 'node:path'
import {
  type Core,
  json,
  OverlayRefusal,
  type OverlayRequest,
  type OverlayRouter,
} from '../../../base/core/main/index.ts'
import { listed } from '../../../base/core/normalize.ts'
import { projectLayout } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { studioConfig } from '../../../stream/overlay-widgets/main/index.ts'
import { normalizeCharityGoal } from '../../fundraiser/charity-goal.ts'
import { CHARITY_CONTROLLER_DICE, CHARITY_EVENTS, CHARITY_LOGO, CHARITY_PATTERN } from '../charity-alert-event.ts'
import { CHARITY_DONORS, CHARITY_QR } from '../charity-progress.ts'
import { shownDonors } from '../charity-state.ts'
import type { CharityAlerts } from './charity-alerts.ts'
import { CharityDonationQr } from './charity-donation-qr.ts'
import type { CharityGate } from './charity-gate.ts'
import type { CharityTotals } from './charity-totals.ts'
import type { ExtraLifeDonorHistory } from './donor-history.ts'

const artwork = {
  [CHARITY_LOGO]: ['extra-life-logo.svg', 'image/svg+xml'],
  [CHARITY_PATTERN]: ['extra-life-balloon-pattern.png', 'image/png'],
  [CHARITY_CONTROLLER_DICE]: ['extra-life-controller-dice.png', 'image/png'],
} as const

export function serveCharityArtwork(server: Pick<OverlayRouter, 'get'>, appFolder: string): void {
  for (const [path, [file, type]] of Object.entries(artwork))
    server.get(path, () => ({ file: join(appFolder, 'assets', file), type }))
}

export interface CharityRoutesOptions {
  gate: CharityGate
  alerts: CharityAlerts
  totals: CharityTotals
  donors: ExtraLifeDonorHistory
}

/** What the stream's pages ask for beside the project's own state. */
export function serveCharity(
  { server, host, account }: Pick<Core, 'server' | 'host' | 'account'>,
  { gate, alerts, totals, donors }: CharityRoutesOptions,
): void {
  const codes = new CharityDonationQr()

  async function layoutOf({ query, source }: OverlayRequest) {
    const config = await source.read(studioConfig)
    const project = query.get('project') ?? ''
    // An empty or absent id passes and is left to `projectLayout`; an unknown one is refused.
    if (project && !config.scenes.some(({ id }) => id === project)) throw new OverlayRefusal(404, 'No such project.')
    return projectLayout(config, project, listed(query.get('format'), canvasFormats, 'landscape'))
  }

  serveCharityArtwork(server, host.folders.app)
  server.get(CHARITY_EVENTS, (request) => alerts.answer(request))

  server.get(CHARITY_DONORS, async (request) => {
    const shown = gate.revision === undefined ? undefined : shownDonors(await layoutOf(request))
    if (!shown) return json({})
    // The page sends the version it holds, so that lines it already knows can be left out.
    return json(donors.read(account.creatorId, shown.goal, shown.scroller, request.query.get('version') ?? ''))
  })

  /** Only the code of the fundraiser that the project shows at this moment: a page may be behind. */
  server.get(CHARITY_QR, async (request) => {
    const { query } = request
    const isPreview = query.get('preview') === '1'
    if (!isPreview && gate.revision === undefined) throw new OverlayRefusal(403, 'Charity is switched off.')
    const layout = await layoutOf(request)
    const goal = normalizeCharityGoal(layout.charityGoal)
    const isSample = isPreview && query.get('designSample') === 'charity'
    // Only an explicit `false` hides the code, so a goal without display settings has one. The
    // design sample stands in for `charityEnabled`, but a goal is still needed.
    if (!goal || goal.display?.showQr === false || !(layout.charityEnabled || isSample))
      throw new OverlayRefusal(404, 'No code is shown.')
    const { campaignKey, donationUrl } = totals.read(goal)
    // Both the key and the address must match what the totals hold now. Until the first answer has
    // brought an address, this refuses as well.
    if (!donationUrl || campaignKey !== query.get('campaign') || donationUrl !== query.get('donation'))
      throw new OverlayRefusal(409, 'The project shows another fundraiser.')
    // A stored copy could outlive a change of fundraiser, so browsers may not keep it.
    return { type: 'image/svg+xml', headers: { 'cache-control': 'no-store' }, body: codes.svg(donationUrl) }
  })
}
