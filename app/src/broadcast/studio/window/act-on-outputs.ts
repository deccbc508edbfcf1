import type { OutputWatch } from './output-watch.ts'
import type { StudioState } from './studio-state.ts'

/**
 * Runs one action on the outputs at a time; a press meanwhile does nothing. What the action answers is said, unless the
 * page has another creator by then. Afterwards the page knows how everything stands.
 */
export async function actOnOutputs(
  studio: StudioState,
  watch: OutputWatch,
  work: (isCurrent: () => boolean) => Promise<string | undefined>,
): Promise<void> {
  if (studio.now.busy || !studio.creator) return
  const isCurrent = studio.scope()
  studio.set({ busy: true, notice: '' })
  try {
    const sentence = await work(isCurrent)
    if (isCurrent() && sentence !== undefined) studio.say(sentence)
  } finally {
    if (isCurrent()) {
      await watch.refresh()
      if (isCurrent()) studio.set({ busy: false })
    }
  }
}
