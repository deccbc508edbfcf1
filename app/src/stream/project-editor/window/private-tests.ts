import { wait } from '../../../base/core/wait.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import type { ProjectPreview, WidgetTest } from '../../overlay-widgets/window/index.ts'
import type { EditorTools } from './editor-tools.ts'

const LOOKS = 50
const PAUSE = 100

const texts = {
  unsaved: 'Save this project before testing. Check the save status above.',
  loading: 'Preview is still loading. Check the preview status above.',
  failed: 'A project preview layer did not load. Select Retry preview above before testing.',
  sample: 'Could not load your saved reveal style. Try the private preview again.',
  entries: 'Sample entries only; no real results are changed.',
  cleared: 'Preview cleared.',
} as const

const pause = () => wait(PAUSE)

export interface PrivateTests {
  /** Answers whether it plays. */
  play(kind: OverlayStudioWidgetId, test: WidgetTest): Promise<boolean>
  stop(): void
  /** Takes in what the preview shows: what was played may be over. */
  heard(visibility: PreviewStatus['visibility']): void
}

/**
 * Plays samples in the private preview, of the project as it is saved. Whoever opens another project meanwhile, or asks
 * for another test, hears no more of the earlier one.
 */
export function createPrivateTests(
  { editing }: Pick<EditorTools, 'editing'>,
  preview: Pick<ProjectPreview, 'ready' | 'failed' | 'test' | 'retry'>,
  say: (sentence: string, trouble?: boolean) => void,
): PrivateTests {
  let attempt = {}
  let played = false
  /** What plays, once the preview has shown it. */
  let playing: OverlayStudioWidgetId | undefined
  let shown = false

  return {
    async play(kind, test) {
      const own = {}
      attempt = own
      const opened = () => [editing.creator, editing.project.id, editing.project.canvasFormat].join()
      const where = opened()
      const isCurrent = () => attempt === own && opened() === where

      say('Saving your project before the test…')
      const saved = await editing.save()
      if (!isCurrent()) return false
      if (!saved) {
        say(texts.unsaved, true)
        return false
      }
      for (let look = 0; look < LOOKS && !preview.ready; look += 1) {
        await pause()
        if (!isCurrent()) return false
      }
      if (!preview.ready) {
        say(preview.failed ? texts.failed : texts.loading, true)
        return false
      }
      try {
        const { words = texts.entries, ...sample } = (await test.sample?.()) ?? {}
        if (!isCurrent()) return false
        preview.test({ kind, ...sample })
        played = true
        playing = kind
        shown = false
        say(`Playing a private ${kind} test. ${words}`)
        return true
      } catch {
        if (isCurrent()) say(texts.sample, true)
        return false
      }
    },
    stop() {
      attempt = {}
      // What plays already ends with its page.
      if (played) preview.retry()
      played = false
      playing = undefined
      say(texts.cleared)
    },
    heard(visibility) {
      const isShown = playing !== undefined && visibility[playing] === true
      if (shown && !isShown) {
        playing = undefined
        say('')
      }
      shown = isShown
    },
  }
}
