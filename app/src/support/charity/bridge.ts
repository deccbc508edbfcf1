import { request } from '../../base/core/bridge-table.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import type { CharityGoal } from '../fundraiser/charity-goal.ts'
import type { CharityProgress } from './charity-progress.ts'

/** A donation that only the creator can see, as they confirm it. */
export interface ConfirmedDonation {
  projectId: string
  format: OverlayStudioCanvasFormat
  /** The same for each attempt at one donation, so that it is never celebrated twice. */
  id: string
  name: string
  amount: number
}

/** How the reminders and the donation alerts go, in a sentence each. */
export interface CharityHealth {
  reminders: string
  donations: string
}

export const charityBridge = {
  /** The total after a new look at the fundraiser's page, which can take a while. */
  checkCharityGoal: request<[goal: CharityGoal], CharityProgress>('charity:check-goal'),
  confirmCharityDonation: request<[donation: ConfirmedDonation], void>('charity:confirm-donation'),
  charityAutomationStatus: request<[], CharityHealth>('charity:automation-status'),
}
