import type { CanvasFormat } from '../overlay-projects/widget-placement.ts'
import type { OverlayOutputKind } from './project-outputs.ts'

/** A project's page names itself with this header when it asks how its project looks. */
export const OUTPUT_HEADER = 'x-qiv-output'

/** By `outputSeenKey`, how many milliseconds ago each browser source last asked. */
export type OutputsSeen = Readonly<Record<string, number>>

/** A browser source that asked within this time is there: it asks every few seconds. */
export const OUTPUT_HEARD_MS = 8000

export function outputSeenKey(kind: OverlayOutputKind, project: string, format: CanvasFormat): string {
  return `${kind} ${project} ${format}`
}
