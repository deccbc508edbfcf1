/*
 * Builds the card that sets how an Extra Life fundraiser's donors are named on stream. The fields
 * are bound to the charity settings by createCharityForm(), and update() first draws their values,
 * then shows only those that matter for the present choices. The whole card disappears for other
 * kinds of fundraiser.
 */
import {
  createCard,
  createChoiceField,
  createNumberField,
  createSliderField,
  createTextField,
  createToggleField,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import { isExtraLife } from '../../fundraiser/charity-goal.ts'
import { charitySettings, openGoal } from '../charity-settings.ts'
import { createCharityForm } from './charity-form.ts'

/**
 * The set drops a duplicate: a creator in New York gets one choice, one in Berlin gets
 * America/New_York and Europe/Berlin.
 */
const zones = () => [...new Set(['America/New_York', Intl.DateTimeFormat().resolvedOptions().timeZone])]

/** The names of an Extra Life fundraiser's donors, running over the stream. */
export function createDonorsCard(editing: Editing, place: HTMLElement): StudioCard {
  // The latest year and the time zones are worked out once, when the card is built: in 2030 the
  // year may go up to 2031. The keys are names of charity settings and must stay so for the form
  // to find them.
  const fields = {
    donorsShown: createToggleField('Show donors on stream'),
    donorMode: createChoiceField('How they appear', [
      { value: 'individual', label: 'One after the other' },
      { value: 'line', label: 'In one moving line' },
    ]),
    donorTemplate: createTextField('What is said of each', {
      maxLength: 200,
      dir: 'auto',
      help: '{name} and {amount} stand for theirs.',
    }),
    donorSeconds: createSliderField('Seconds for each', { least: 4, most: 30, step: 1, unit: 's' }),
    donorAmounts: createToggleField('Say how much they gave'),
    donorYearMode: createChoiceField('Which donors', [
      { value: 'current', label: 'Of this year' },
      { value: 'selected', label: 'Of another year' },
    ]),
    donorYear: createNumberField('Year', { least: 2000, most: new Date().getFullYear() + 1 }),
    donorTimezone: createChoiceField(
      'Where a year begins',
      zones().map((value) => ({ value, label: value.replaceAll('_', ' ') })),
    ),
  } as const
  const drawFields = createCharityForm(editing, 'donors', fields)
  // Everything but the switch sits in here, the caller's `place` included, so that one call hides
  // it all when donors are not shown.
  const more = element(
    'div',
    { class: 'charityFields' },
    element('div', { class: 'fieldRow' }, fields.donorMode.root, fields.donorSeconds.root),
    fields.donorTemplate.root,
    fields.donorAmounts.root,
    element('div', { class: 'fieldRow' }, fields.donorYearMode.root, fields.donorYear.root, fields.donorTimezone.root),
    place,
  )
  const root = createCard(
    { id: 'charityDonors', title: 'Donor scrolling text', findBy: 'donor names, thank donors' },
    fields.donorsShown.root,
    more,
  )
  return {
    root,
    update() {
      drawFields()
      const { donorsShown, donorMode, donorYearMode } = charitySettings(editing.layout)
      show(root, isExtraLife(openGoal(editing.layout)))
      show(more, donorsShown)
      // Seconds count only when donors take turns; the moving line has its own speed.
      show(fields.donorSeconds.root, donorMode === 'individual')
      // The time zone stays visible for both choices, since the current year has to begin
      // somewhere too.
      show(fields.donorYear.root, donorYearMode === 'selected')
    },
  }
}
