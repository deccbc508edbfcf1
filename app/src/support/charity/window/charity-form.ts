import type { SettingsFields } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createEditingForm } from '../../../stream/overlay-projects/window/index.ts'
import { type CharitySettings, charityFields, charitySettings } from '../charity-settings.ts'
import { withCharity } from '../charity-sharing.ts'

const saving = 'Fundraiser changed · saving…'

export function changeCharity(editing: Editing, edits: Partial<CharitySettings>, gesture?: object): boolean {
  const fields = charityFields({ ...charitySettings(editing.layout), ...edits })
  return editing.changeAll((config) => withCharity(config, fields), saving, gesture)
}

/** Lets fields change the open project's fundraiser while they are edited. The answer draws them anew. */
export function createCharityForm<Name extends keyof CharitySettings>(
  editing: Editing,
  fields: SettingsFields<Pick<CharitySettings, Name>>,
): () => void {
  return createEditingForm<Pick<CharitySettings, Name>>(editing, {
    fields,
    read: () => charitySettings(editing.layout),
    edit: (edits, gesture) => void changeCharity(editing, edits, gesture),
  })
}
