import { createSegmentsField, type SettingsField } from '../../../base/page-tools/window/index.ts'
import { type ShowIn, showInLabels } from '../scene-look.ts'

export function segments<Value extends string>(
  label: string,
  labels: Readonly<Record<Value, string>>,
): SettingsField<Value> {
  const choices = Object.entries<string>(labels).map(([value, text]) => ({ value: value as Value, label: text }))
  return createSegmentsField(label, choices)
}

/** With a value that it doesn't offer, none of its choices is pressed. */
export function createShowInField<Value extends ShowIn | '' = ShowIn>(): SettingsField<Value> {
  return segments('Show in', showInLabels as Readonly<Record<Value, string>>)
}
