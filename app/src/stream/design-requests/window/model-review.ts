import type { DesignRequestsBridge } from '../bridge.ts'
import type { OverlayDesignProvider } from '../design-generator.ts'

export interface ModelReview {
  /** The project's save names it. */
  id: string
  provider: OverlayDesignProvider
}

/** The main process's model, for one review of a saved project. Nothing where there is none. */
export async function openModelReview(bridge: DesignRequestsBridge, project: string): Promise<ModelReview | undefined> {
  try {
    if (!(await bridge.internalDesignAvailable())) return undefined
    const id = await bridge.openInternalDesign(project)
    const provider: OverlayDesignProvider = {
      async *stream({ prompt, request, signal }) {
        signal.addEventListener('abort', () => void bridge.cancelInternalDesign(id), { once: true })
        yield new TextEncoder().encode(await bridge.generateInternalDesign(id, prompt, request))
      },
    }
    return { id, provider }
  } catch {
    return undefined
  }
}
