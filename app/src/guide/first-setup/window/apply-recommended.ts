import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withWidgetShown } from '../../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../../../stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { projectOf, withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import { inBothFormats } from '../../../stream/overlay-projects/with-theme.ts'
import { DEFAULT_VOICE } from '../../../voice/voices/natural-voice-choice.ts'
import type { SetupRecord } from '../setup-record.ts'
import type { FirstSetupBridge } from './setup-bridge.ts'

const recommendedWidgets = { chat: true, events: true, alert: true, goal: false, countdown: false } as const

/** What to save so that the open project begins as most do. A design that its creator has chosen stays. */
function withRecommended(config: OverlayStudioConfig): Partial<OverlayStudioConfig> {
  const dressed = { ...config, ...inBothFormats(config, { theme: 'qiv-purple' }) }
  const { id, canvasFormat, formatLayouts } = projectOf(dressed, dressed.activeScene)
  let layout: OverlayStudioFormatLayout = { ...formatLayouts[canvasFormat], layout: 'clean-corner' }
  for (const [widget, shown] of Object.entries(recommendedWidgets)) {
    layout = { ...layout, ...withWidgetShown(layout, widget as keyof typeof recommendedWidgets, shown) }
  }
  return { ...dressed, ...withLayoutFields(dressed, id, canvasFormat, layout) }
}

export interface ApplyOptions {
  record: SetupRecord
  status: Pick<StatusView, 'applyStatusSnapshot'>
  bridge: Pick<FirstSetupBridge, 'setMode' | 'setDesktopVoice'>
  editing: Editing
}

/**
 * Sets this computer and the open project up as most streams begin. A voice that was chosen before stays. When another
 * creator takes over in between, nothing of theirs is changed.
 */
export async function applyRecommendedSetup({ record, status, bridge, editing }: ApplyOptions): Promise<void> {
  const { scope } = record
  const isCurrent = () => scope === record.scope
  let snapshot = await bridge.setMode('combined')
  if (!isCurrent()) return
  if (!snapshot.desktopVoiceName) snapshot = await bridge.setDesktopVoice(`natural:${DEFAULT_VOICE}`)
  if (!isCurrent()) return
  await editing.saveChange(withRecommended)
  if (!isCurrent()) return
  record.setDone('defaultsApplied', true)
  status.applyStatusSnapshot(snapshot)
}
