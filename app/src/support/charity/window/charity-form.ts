/*
 * Turns edits of the charity settings into one change of the studio config. changeCharity() lays
 * the edits over the open layout's settings and hands changeAll() a function that writes the
 * result. createCharityForm() binds fields to that same path, so typed edits and direct calls
 * follow the same rules. The kind of change picks the message that goes along.
 */
import type { SettingsFields } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import { createEditingForm } from '../../../stream/overlay-projects/window/index.ts'
import { type CharitySettings, charityFields, charitySettings } from '../charity-settings.ts'
import { withCharity, withCharityCard } from '../charity-sharing.ts'

const changes = {
  widget: 'Charity widget updated · saving…',
  look: 'Extra Life presentation updated · saving…',
  automation: 'Charity automation updated · saving…',
  media: 'Charity alert media updated · saving…',
  donors: 'Donor scrolling text updated · saving…',
} as const
type Change = keyof typeof changes

export function changeCharity(
  editing: Editing,
  edits: Partial<CharitySettings>,
  change: Change,
  gesture?: object,
): boolean {
  // That layout is there to name the team.
  const named = edits.layout === 'team' && { showStats: true }
  // Later spreads win: present settings, then the edits, then `named`. Choosing the team layout
  // thus turns showStats on even if the edits say otherwise; for other edits `named` is false and
  // adds nothing.
  const fields = charityFields({ ...charitySettings(editing.layout), ...edits, ...named })
  // Only an edit with `shown: true` puts the card back on the canvas. Any other edit, such as a
  // new label, leaves a hidden card hidden.
  const edit = (config: OverlayStudioConfig) => withCharity(edits.shown ? withCharityCard(config) : config, fields)
  return editing.changeAll(edit, changes[change], gesture)
}

/** Lets fields change the open project's fundraiser while they are edited. The answer draws them anew. */
export function createCharityForm<Name extends keyof CharitySettings>(
  editing: Editing,
  change: Change,
  fields: SettingsFields<Pick<CharitySettings, Name>>,
): () => void {
  return createEditingForm<Pick<CharitySettings, Name>>(editing, {
    fields,
    // An emptied canvas hides the card, while the fundraiser goes on.
    read: () => ({ ...charitySettings(editing.layout), shown: showsWidget(editing.layout, 'charity') }),
    edit: (edits, gesture) => void changeCharity(editing, edits, change, gesture),
  })
}
