import { notice, push, request } from '../../base/core/bridge-table.ts'
import { isRecord, list, listed, record, text, type UnknownRecord } from '../../base/core/normalize.ts'
import {
  type RecordField,
  type RowKind,
  recordFields,
  rowKinds,
  type ShownField,
  type SummaryField,
  shownFields,
  summaryFields,
  type TikTokPageMap,
} from './page-map.ts'

/** The name under which the page that is read finds its few ways into the app. */
export const PAGE_BRIDGE = 'qivTikTokPage'

export const pageViews = ['chat', 'ended', 'offline', 'sign-in', 'blank'] as const
/** What the page shows as a whole; "blank" while it shows nothing that the map knows. */
export type PageView = (typeof pageViews)[number]

/** A row as it stands on the page now. One that changes is told again, under the same number. */
export interface PageRow {
  kind: RowKind
  /** The element's own number in this opening of the page. */
  element: number
  /** It stood on the page before anything live could. */
  late: boolean
  shown: Partial<Record<ShownField, string>>
  /** Missing when the page keeps none where the map looks. */
  record?: Partial<Record<RecordField, string>>
}

export interface PageReport {
  view?: PageView
  rows: PageRow[]
  viewers?: string
  summary?: Partial<Record<SummaryField, string>>
}

/** A reviewed script bundle of the page, and the name inside it that may be used. */
export interface BundleDriver {
  path: string
  actor: string
}

export interface PageControl {
  action: 'probe' | 'send' | 'mute' | 'unmute' | 'block'
  /** As whom it is done, or not at all. */
  actor: string
  message: string
  /** Whom it is about. */
  handle: string
  /** 0 for as long as the LIVE runs. */
  seconds: number
}

export type PageQuestion =
  { ask: 'pulse' | 'gifts' } | { ask: 'control'; control: PageControl; host: string; bundles: readonly BundleDriver[] }

/** All that the page can say to the app, and the app to the page. */
export const tiktokPageBridge = {
  begin: request<[], TikTokPageMap>('tiktok-page:begin'),
  report: notice<[report: unknown]>('tiktok-page:report'),
  answer: notice<[id: unknown, answer: unknown]>('tiktok-page:answer'),
  onQuestion: push<PageQuestion & { id: number }>('tiktok-page:question'),
}

/** A busy chat has some ninety rows a second, and a slow page saves up a few seconds of them. */
export const MOST_ROWS = 500
const LONGEST_TEXT = 500
const LONGEST_ADDRESS = 2000

function fieldsOf<Field extends string>(value: unknown, names: readonly Field[]): Partial<Record<Field, string>> {
  const given: UnknownRecord = record(value)
  const fields: Partial<Record<Field, string>> = {}
  for (const name of names) {
    const content = text(given[name], name === 'picture' ? LONGEST_ADDRESS : LONGEST_TEXT)
    if (content) fields[name] = content
  }
  return fields
}

function normalizeRow(value: unknown): PageRow | undefined {
  if (!isRecord(value) || !rowKinds.includes(value.kind as RowKind) || !Number.isSafeInteger(value.element)) {
    return undefined
  }
  return {
    kind: value.kind as RowKind,
    element: value.element as number,
    late: value.late === true,
    shown: fieldsOf(value.shown, shownFields),
    ...(isRecord(value.record) && { record: fieldsOf(value.record, recordFields) }),
  }
}

/** The page isn't ours: whatever it says is brought into bounds first. */
export function normalizePageReport(value: unknown): PageReport {
  const given = record(value)
  return {
    ...(given.view !== undefined && { view: listed(given.view, pageViews, 'blank') }),
    rows: list(given.rows, MOST_ROWS, normalizeRow),
    ...(typeof given.viewers === 'string' && { viewers: text(given.viewers, 20) }),
    ...(isRecord(given.summary) && { summary: fieldsOf(given.summary, summaryFields) }),
  }
}
