import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { streamReportsBridge } from '../bridge.ts'
import type { StoredRecaps, StreamRecap } from '../stream-recap.ts'

/** The creator's reports as the main process sent them last. */
export interface RecapBook {
  readonly streamRecapCollection: StoredRecaps
  /** False until the first answer came. */
  readonly loaded: boolean
  /** The open one first. */
  readonly all: StreamRecap[]
  /** All that one of them holds; nothing until it has come, and then a change is told. */
  whole(recap: StreamRecap): StreamRecap | undefined
  /** `force`: everything is drawn anew, also what is being edited. */
  take(recaps: StoredRecaps, force?: boolean): void
  /** Fails when the reports could not be read. */
  refreshStreamRecaps(force?: boolean): Promise<void>
  onChange(listener: (force: boolean) => void): void
}

export interface RecapBookOptions {
  shell: Pick<Shell, 'chatView'>
  bridge: Pick<BridgeOf<typeof streamReportsBridge>, 'streamRecaps' | 'streamRecap' | 'onStreamRecapChanged'>
}

export function createRecapBook({ shell: { chatView }, bridge }: RecapBookOptions): RecapBook {
  const listeners: ((force: boolean) => void)[] = []
  let streamRecapCollection: StoredRecaps = { history: [] }
  let loaded = false
  /** The ended report that is read now. */
  let opened: { brief: StreamRecap; whole: StreamRecap | undefined } | undefined
  /** What was edited in it comes back with the whole. */
  let forced = false

  const tell = (force: boolean) => {
    for (const listener of listeners) listener(force)
  }

  function show(recaps: StoredRecaps, force: boolean): void {
    streamRecapCollection = recaps
    forced = force
    tell(force)
  }

  async function read(brief: StreamRecap): Promise<void> {
    // Without an answer, what is known already is shown.
    const whole = await bridge.streamRecap(brief.id).catch(() => brief)
    if (opened?.brief !== brief) return
    opened.whole = whole
    tell(forced)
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
    whole(recap) {
      if (recap === streamRecapCollection.active) return recap
      if (opened?.brief !== recap) {
        opened = { brief: recap, whole: opened?.brief.id === recap.id ? opened.whole : undefined }
        void read(recap)
      }
      return opened.whole
    },
    take(recaps, force = false) {
      loaded = true
      show(recaps, force)
    },
    async refreshStreamRecaps(force = false) {
      const scope = chatView.creatorScope()
      const recaps = await bridge.streamRecaps()
      if (scope.isCurrent()) book.take(recaps, force)
    },
    onChange: (listener) => void listeners.push(listener),
  }
  chatView.onCreator(() => {
    loaded = false
    opened = undefined
    show({ history: [] }, true)
  })
  bridge.onStreamRecapChanged(({ phase }) => {
    // What a report gains after its end must not take away what is being written in it.
    if (phase !== 'save-failed') void book.refreshStreamRecaps(phase === 'completed').catch(() => {})
  })
  return book
}
