import type { AlertDeliveryReport } from '../../reliability-center/alert-delivery.ts'
import type { PageAlert } from './page-alert.ts'

/** Tells the creator's delivery record what became of a card, for each alert that it stands for. */
export type ReportAlert = (alert: PageAlert, step: Omit<AlertDeliveryReport, 'id' | 'updatedAt'>) => void

const ALERT_DELIVERY = '/alert-delivery'

export const reportAlert: ReportAlert = (alert, step) => {
  for (const id of alert._auditIds) {
    const report: AlertDeliveryReport = { id, ...step, updatedAt: new Date().toISOString() }
    // The record is for looking things up afterwards: a lost line is no reason to disturb the stream.
    fetch(ALERT_DELIVERY, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(report),
    }).catch(() => {})
  }
}

export function reportSkipped(report: ReportAlert, alerts: readonly PageAlert[], detail: string): void {
  for (const alert of alerts) report(alert, { action: 'browser_source', status: 'skipped', detail })
}
