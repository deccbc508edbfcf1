/*
 * Turns the state of a preview into the one sentence that the creator reads, naming the pages that
 * failed.
 */
import type { PreviewStatus } from '../../preview-messages.ts'
import { outputLabels } from '../../project-outputs.ts'

const layerNames: Readonly<Record<string, string>> = {
  background: outputLabels.background,
  foreground: outputLabels.foreground,
  alerts: outputLabels['alerts-giveaways'],
}

/** How the preview stands, for the creator. */
export function previewWords({ state, layers }: Pick<PreviewStatus, 'state' | 'layers'>): string {
  if (state === 'ready') return 'Project preview ready · private tests stay here.'
  if (state === 'loading') return 'Loading project preview…'
  // Ids without a label are dropped. If no name is left, as with an empty list of layers, the
  // sentence speaks of the 'Project'.
  const failed = layers.flatMap((layer) => (layer.state === 'error' ? (layerNames[layer.id] ?? []) : []))
  const what = failed.join(', ') || 'Project'
  return `${what} preview did not load. Your saved layout is unchanged. Select Retry preview.`
}
