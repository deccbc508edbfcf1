import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { ConfirmInApp } from '../../../base/page-tools/window/index.ts'
import type { ChatScope } from '../../../base/window-shell/window/index.ts'
import type { streamReportsBridge } from '../bridge.ts'
import type { RecapBook } from './recap-book.ts'
import type { StreamThanksUi } from './stream-thanks-ui.ts'

/** What every part of the After Stream page works with. */
export interface RecapTools {
  bridge: BridgeOf<typeof streamReportsBridge>
  book: RecapBook
  /** Taken before a request; what comes back for another creator is dropped. */
  scope(): ChatScope
  confirmInApp: ConfirmInApp
  streamThanksUi: StreamThanksUi
}
