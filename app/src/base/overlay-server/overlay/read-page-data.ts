import { record, type UnknownRecord } from '../../core/normalize.ts'
import { PAGE_DATA_ID } from '../page-data.ts'

/** What the server wrote into this page's document. */
export function readPageData(page: Document = document): UnknownRecord {
  return record(JSON.parse(page.getElementById(PAGE_DATA_ID)?.textContent || 'null'))
}
