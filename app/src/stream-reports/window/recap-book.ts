/*
 * Holds the latest recaps for the window and tells listeners when they are replaced. A refresh
 * asks the bridge, then goes through `take` and `show`, the one place where the collection
 * changes. Clearing the chat view empties the book, and a change reported by the bridge loads it
 * again.
 */
import type { BridgeOf } from '../../core/bridge-table.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import type { streamReportsBridge } from '../bridge.ts'
import type { StoredRecaps, StreamRecap } from '../stream-recap.ts'

/** The creator's reports as the main process sent them last. */
export interface RecapBook {
  readonly streamRecapCollection: StoredRecaps
  /** False until the first answer came. */
  readonly loaded: boolean
  /** The open one first. */
  readonly all: StreamRecap[]
  /** `force`: everything is drawn anew, also what is being edited. */
  take(recaps: StoredRecaps, force?: boolean): void
  /** Fails when the reports could not be read. */
  refreshStreamRecaps(force?: boolean): Promise<void>
  onChange(listener: (force: boolean) => void): void
}

export interface RecapBookOptions {
  shell: Pick<Shell, 'chatView'>
  bridge: Pick<BridgeOf<typeof streamReportsBridge>, 'streamRecaps' | 'onStreamRecapChanged'>
}

export function createRecapBook({ shell: { chatView }, bridge }: RecapBookOptions): RecapBook {
  const listeners: ((force: boolean) => void)[] = []
  let streamRecapCollection: StoredRecaps = { history: [] }
  let loaded = false

  function show(recaps: StoredRecaps, force: boolean): void {
    // Replaced before the listeners run, since they get only `force` and read the recaps from the
    // book.
    streamRecapCollection = recaps
    for (const listener of listeners) listener(force)
  }

  const book: RecapBook = {
    get streamRecapCollection() {
      return streamRecapCollection
    },
    get loaded() {
      return loaded
    },
    get all() {
      const { active, history } = streamRecapCollection
      return active ? [active, ...history] : history
    },
    take(recaps, force = false) {
      loaded = true
      show(recaps, force)
    },
    async refreshStreamRecaps(force = false) {
      // Taken before the wait: an answer that comes after the scope has ended is dropped. If the
      // bridge fails, the promise rejects and the earlier recaps stay.
      const scope = chatView.scope()
      const recaps = await bridge.streamRecaps()
      if (scope.isCurrent()) book.take(recaps, force)
    },
    onChange: (listener) => void listeners.push(listener),
  }
  chatView.onClear(() => {
    // Set before `show`, so listeners can tell this empty collection from a loaded one without
    // reports.
    loaded = false
    show({ history: [] }, true)
  })
  bridge.onStreamRecapChanged(({ phase }) => {
    // Nobody awaits this refresh, so its failure is swallowed and the last recaps remain.
    if (phase !== 'save-failed') void book.refreshStreamRecaps(true).catch(() => {})
  })
  return book
}
