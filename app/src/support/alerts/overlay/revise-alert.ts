import { isRecord, list, text } from '../../../base/core/normalize.ts'
import { MOST_GIVEN } from '../overlay-alert.ts'
import { composeCard } from './combine-alerts.ts'
import { normalizePageAlert, type PageAlert } from './page-alert.ts'

/** Each alert that has changed since this page was given it, by its id; nothing where it isn't shown any more. */
export type Revisions = ReadonlyMap<string, PageAlert | undefined>

export function normalizeRevisions(value: unknown): Revisions {
  const revised = list(value, MOST_GIVEN, (entry) => {
    const id = isRecord(entry) ? text(entry.alertAuditId, 100) : ''
    return id ? ([id, isRecord(entry) && entry.gone ? undefined : normalizePageAlert(entry)] as const) : undefined
  })
  return new Map(revised)
}

/** What became of a card with these changes. */
export type Revised = 'same' | 'changed' | 'gone'

/** Composes a card anew from what is left of the alerts that it stands for. */
export function reviseAlert(card: PageAlert, revisions: Revisions): Revised {
  const parts = card._parts ?? [card]
  if (!parts.some(({ alertAuditId }) => revisions.has(alertAuditId))) return 'same'
  const before = JSON.stringify(parts)
  const left = parts.flatMap((part) => {
    if (!revisions.has(part.alertAuditId)) return [part]
    const now = revisions.get(part.alertAuditId)
    const { _queuedAt, _clockAhead } = part
    return now ? [{ ...now, _queuedAt, _clockAhead }] : []
  })
  if (left.length === 0) return 'gone'
  if (JSON.stringify(left) === before) return 'same'
  composeCard(card, left)
  return 'changed'
}
