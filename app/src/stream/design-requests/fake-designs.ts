import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { createOverlayStarterProject, overlayStarters } from '../overlay-projects/overlay-starters.ts'
import type { OverlayDesignContext, OverlayDesignPrompt, OverlayDesignProvider } from './design-generator.ts'

/** A new project, for tests. */
export function starterProject(id: string, fields: Partial<OverlayStudioScene> = {}): OverlayStudioScene {
  const starter = overlayStarters.find((known) => known.id === id)!
  return { ...createOverlayStarterProject(starter, 'live'), ...fields }
}

export function designContext(fields: Partial<OverlayDesignContext> = {}): OverlayDesignContext {
  const scene = starterProject('gameplay-focus', { creatorLabel: 'Private label' })
  return { creatorId: 'ann', sessionId: 'session', revision: 1, allowed: true, scene, ...fields }
}

const bytes = (text: string) => new TextEncoder().encode(text)

/** A provider that answers with this text or record, and keeps what it was asked. */
export function answering(answer: unknown): OverlayDesignProvider & { asked: OverlayDesignPrompt[] } {
  const asked: OverlayDesignPrompt[] = []
  return {
    asked,
    // The whole answer comes as one chunk. Being a generator, it records the prompt when reading
    // starts, not when `stream` is called.
    async *stream(prompt) {
      asked.push(prompt)
      // Text goes out as it is, so a test can also send an answer that isn't JSON.
      yield bytes(typeof answer === 'string' ? answer : JSON.stringify(answer))
    },
  }
}

export const proposal = (fields: object) => ({ version: 1, canvasFormat: 'landscape', widgets: [], ...fields })
