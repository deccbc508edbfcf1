import { record, text } from '../../base/core/normalize.ts'

/** What a project's page knows before it has asked anything. */
export interface OutputPageData {
  /** The project's id; empty for the one that is open. */
  project: string
}

export function normalizeOutputPageData(value: unknown): OutputPageData {
  return { project: text(record(value).project, 80) }
}
