import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withWidgetShown } from '../../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../../../stream/overlay-projects/overlay-project.ts'
import { withLook } from '../../../stream/overlay-projects/with-theme.ts'
import { DEFAULT_VOICE } from '../../../voice/voices/natural-voice-choice.ts'
import type { SetupRecord } from '../setup-record.ts'
import type { FirstSetupBridge } from './setup-bridge.ts'

const recommendedLook = {
  layout: 'clean-corner',
  theme: 'qiv-purple',
  design: undefined,
} as const

const recommendedWidgets = { chat: true, events: true, goal: false, countdown: false } as const

function withRecommended(layout: OverlayStudioFormatLayout): Partial<OverlayStudioFormatLayout> {
  let next: OverlayStudioFormatLayout = { ...layout, ...recommendedLook }
  for (const [id, shown] of Object.entries(recommendedWidgets)) {
    next = { ...next, ...withWidgetShown(next, id as keyof typeof recommendedWidgets, shown) }
  }
  return next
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
  await editing.saveChange((config) => withLook(config, withRecommended(editing.layout)))
  if (!isCurrent()) return
  record.setDone('defaultsApplied', true)
  status.applyStatusSnapshot(snapshot)
}
