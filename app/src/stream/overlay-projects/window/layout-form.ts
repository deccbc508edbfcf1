import { createStatusLine, type SettingsFields } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../editing.ts'
import type { OverlayStudioFormatLayout } from '../overlay-project.ts'
import { withLayoutFields } from '../project-layout.ts'

export interface EditingFormOptions<Settings extends object> {
  fields: SettingsFields<Settings>
  /** Nothing while there is nothing to edit. */
  read(): Settings | undefined
  /** Edits with the same gesture are undone together. */
  edit(edits: Partial<Settings>, gesture: object): void
  /** Whether a field can be changed now. */
  isOpen?(key: keyof Settings): boolean
}

/** Lets fields change what is being edited while they are. The answer draws them anew. */
export function createEditingForm<Settings extends object>(
  editing: Editing,
  { fields, read, edit: change, isOpen = () => true }: EditingFormOptions<Settings>,
): () => void {
  const keys = Object.keys(fields) as (keyof Settings)[]
  /** Stays as it is typed. */
  let typed: keyof Settings | undefined
  /** Says under a field why what was typed there isn't taken. */
  const refusal = createStatusLine()
  let refused: { key: keyof Settings; saved: unknown } | undefined

  function update(): void {
    const settings = read()
    if (!settings) return
    // Another project, sponsor or item is shown now.
    if (refused && settings[refused.key] !== refused.saved) forgetRefusal()
    for (const key of keys) {
      fields[key].enable(editing.ready && isOpen(key))
      if (key !== typed) fields[key].write(settings[key])
    }
  }

  function refuse(key: keyof Settings, why: string): void {
    refused = { key, saved: read()?.[key] }
    fields[key].root.append(refusal.root)
    refusal.say(why, 'bad')
  }

  function forgetRefusal(): void {
    refused = undefined
    refusal.say('')
  }

  function edit(key: keyof Settings, gesture: object): void {
    if (fields[key].fault?.()) return
    change({ [key]: fields[key].read() } as Partial<Settings>, gesture)
  }

  for (const key of keys) {
    const { root } = fields[key]
    /** What is typed until the field is left, or a slider's whole way, is undone at once. */
    let gesture = {}
    root.addEventListener('input', () => {
      typed = key
      forgetRefusal()
      edit(key, gesture)
    })
    // Taken on the way down, since not every control's event comes up again.
    const endEdit = () => {
      typed = undefined
      const fault = fields[key].fault?.()
      if (fault) refuse(key, fault)
      edit(key, gesture)
      gesture = {}
      // What the choice makes pointless, or what was brought into form.
      update()
    }
    root.addEventListener('change', endEdit, { capture: true })
    root.addEventListener('focusout', () => {
      typed = undefined
      update()
    })
  }
  return update
}

export interface LayoutFormOptions<Settings extends object> {
  fields: SettingsFields<Settings>
  read(layout: OverlayStudioFormatLayout): Settings
  /** The layout's fields that hold what was edited. */
  write(edits: Partial<Settings>, layout: OverlayStudioFormatLayout): Partial<OverlayStudioFormatLayout>
  /** What the creator reads of a change. */
  changed?: string | ((edits: Partial<Settings>) => string | undefined)
}

/** Lets fields change the open layout while they are being edited. The answer draws them from the layout. */
export function createLayoutForm<Settings extends object>(
  editing: Editing,
  { fields, read, write, changed }: LayoutFormOptions<Settings>,
): () => void {
  return createEditingForm(editing, {
    fields,
    read: () => read(editing.layout),
    edit(edits, gesture) {
      const words = typeof changed === 'function' ? changed(edits) : changed
      const { id, canvasFormat } = editing.project
      const fields = write(edits, editing.layout)
      editing.changeAll((config) => withLayoutFields(config, id, canvasFormat, fields, true), words, gesture)
    },
  })
}
