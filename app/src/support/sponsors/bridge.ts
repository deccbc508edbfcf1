import { push, request } from '../../base/core/bridge-table.ts'
import type { SponsorGoalUnit } from './sponsor-details.ts'
import type { SponsorGoalChange } from './sponsor-ledger.ts'
import type { SponsorReport, SponsorReportPeriod } from './sponsor-report.ts'

/** How far each sponsor's goal is, in both units. */
export interface SponsorHomeStatus {
  creatorId: string
  goals: Record<string, Record<SponsorGoalUnit, number>>
  live: boolean
  /** What went wrong last; empty while nothing did. */
  health: string
}

export interface SponsorControl extends SponsorGoalChange {
  action: 'goal'
  sponsorId: string
  /** As the window shows it, whose last edit may not be saved yet. Otherwise the saved goal's. */
  unit?: SponsorGoalUnit
}

export interface SponsorReminder {
  sponsorId: string
  name: string
  script: string
  reason: 'scheduled'
}

type ReportRequest = [creatorId: string, sponsorId: string, period: SponsorReportPeriod]

export const sponsorsBridge = {
  sponsorStatus: request<[creatorId: string], SponsorHomeStatus>('sponsors:status'),
  sponsorControl: request<[creatorId: string, input: SponsorControl], SponsorHomeStatus>('sponsors:control'),
  sponsorReport: request<ReportRequest, SponsorReport>('sponsors:report'),
  /** Saves it as a page to send. False when the creator chose no file. */
  saveSponsorReport: request<ReportRequest, boolean>('sponsors:save-report'),
  onSponsorsChanged: push<string>('sponsors:changed'),
  onSponsorReminder: push<SponsorReminder>('sponsors:reminder'),
}
