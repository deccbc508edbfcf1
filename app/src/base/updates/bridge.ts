import { request } from '../core/bridge-table.ts'

export const updatesBridge = {
  /** Opens the page with the newest version in the creator's browser. */
  openDownloadPage: request<[], void>('desktop:open-download-page'),
}
