export type Value = string | number | boolean

export interface Line {
  text: string
  tone?: 'good' | 'waiting' | 'bad'
}

export interface Row {
  text: string
  /** What its button does: an action of the page, and what it is told. */
  button?: { action: string; label: string; id: string }
}

/** What a page shows besides its own words. The service sends all of it after every change. */
export interface PageState {
  /** How the last action went. */
  message: string
  /** What the last action found, for a script that goes on with it. */
  answer?: unknown
  forms: Record<string, Record<string, Value>>
  /** Sentences and lists by the id of the element that shows them. */
  lines: Record<string, Line>
  lists: Record<string, Row[]>
}
