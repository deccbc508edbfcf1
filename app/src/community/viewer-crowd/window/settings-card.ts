/*
 * Shows the crowd's settings as a form and saves them through the desk. Settings hold the growth
 * times as one list, the form has a field for each, and `asFields` and `fromFields` translate
 * between the two. What the desk knows flows into the form whenever the desk draws. Saving goes
 * the other way, and the settings that come back are handed to the form in its own shape.
 */
import {
  createCard,
  createChoiceField,
  createNumberField,
  createSegmentsField,
  createSettingsForm,
  createSliderField,
  createToggleField,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type CrowdAudience, type CrowdSettings, tavrinSettings } from '../crowd-settings.ts'
import type { CrowdDesk } from './crowd-desk.ts'

/** As the form has them: each step of growing is a field. */
type CrowdFields = Omit<CrowdSettings, 'growthMinutes'> & Record<'grows0' | 'grows1' | 'grows2' | 'grows3', number>

/**
 * The form has room for exactly four times. A shorter list is filled up with 0, so 10 and 20
 * become 10, 20, 0, 0, and a fifth time would be dropped.
 */
function asFields({ growthMinutes, ...settings }: CrowdSettings): CrowdFields {
  const [grows0 = 0, grows1 = 0, grows2 = 0, grows3 = 0] = growthMinutes
  return { ...settings, grows0, grows1, grows2, grows3 }
}

/** While nobody grows, the times are out of sight and stay as they are saved. */
function fromFields(fields: CrowdFields, saved = tavrinSettings()): CrowdSettings {
  // Takes the four fields out, so that they don't travel along beside the list made from them.
  const { grows0, grows1, grows2, grows3, ...settings } = fields
  // With 10, 20, 40, 80 saved and the second field emptied, turning growth off keeps 10, 20, 40,
  // 80. The choice is for the whole list: a valid edit in another field is left out as well.
  const growthMinutes = settings.growthEnabled ? [grows0, grows1, grows2, grows3] : saved.growthMinutes
  return tavrinSettings({ ...settings, growthMinutes })
}

/**
 * From one minute to a whole day. The four fields share one fault text, which names the growth
 * times as a group.
 */
const minutes = (label: string) =>
  createNumberField(label, { least: 1, most: 1440, fault: 'Check the growth times before saving.' })

/** Who may join, how many, and how they behave. */
export function createSettingsCard(desk: CrowdDesk): HTMLElement {
  // The keys have to be those of `CrowdFields`, as the form exchanges its values under these
  // names. For the minutes of silence, 0 is a value of its own: `ViewerTavrins` then sends nobody
  // away for being quiet, which is why that field may go below 1.
  const fields = {
    movement: createSegmentsField('They', [
      { value: 'roam', label: 'Walk about' },
      { value: 'stationary', label: 'Stand in rows' },
    ] as const),
    sizePercent: createSliderField('Size', { least: 75, most: 150, step: 5, unit: '%' }),
    names: createToggleField('Show their names'),
    autoJoin: createToggleField('Everybody who chats joins', { help: 'Otherwise viewers join with !tavrin.' }),
    audience: createChoiceField<CrowdAudience>('Who may join', [
      { value: 'everyone', label: 'Everyone' },
      { value: 'subscribers', label: 'Subscribers' },
      { value: 'moderators', label: 'Moderators' },
    ]),
    maximum: createNumberField('Most on stage at once', { least: 1, most: 50 }),
    cooldownSeconds: createNumberField('Seconds between two reactions of a viewer', { least: 5, most: 120 }),
    inactivityMinutes: createNumberField('Minutes of silence after which they leave', {
      least: 0,
      most: 120,
      help: 'With 0 they stay all evening, unless the stage is full and somebody asks for a place.',
    }),
    growthEnabled: createToggleField('They grow while they stay'),
    grows0: minutes('Body after'),
    grows1: minutes('Arms after'),
    grows2: minutes('Legs after'),
    grows3: minutes('Gold after'),
  }
  // Gives each control its key as a name in the page. The test finds `grows1` and `growthEnabled`
  // by it, so renaming a field changes that too.
  for (const [name, { control }] of Object.entries(fields)) control.dataset.vt = name
  const steps = [fields.grows0, fields.grows1, fields.grows2, fields.grows3]
  const growing = element('div', { class: 'fieldRow' }, ...steps.map(({ root }) => root))
  const form = createSettingsForm<CrowdFields>({
    fields,
    texts: {
      unpaired: 'Connect an eligible creator account to change settings. Private samples remain available.',
      loading: 'Loading settings…',
      saved: 'Saved.',
      notSaved: 'Could not confirm the change. Refresh before trying again.',
    },
    button: { label: 'Save settings' },
    adapt({ growthEnabled }) {
      // Hides the fields themselves along with their row. They keep whatever was typed, which is
      // why `fromFields` must not read them while growth is off.
      for (const { root } of [{ root: growing }, ...steps]) show(root, growthEnabled)
    },
    async save(edited) {
      // The saved settings are read when the button is pressed, so the growth times kept are the
      // latest the desk has.
      const settings = fromFields(edited, desk.state?.settings)
      // Names the state of the settings this change starts from, as the desk last received it. It
      // is empty as long as nothing has been loaded.
      const revision = desk.state?.revision ?? ''
      // Returns what the desk answers and not what was typed, so the form goes on from the
      // settings as they were taken over.
      return asFields((await desk.change({ action: 'settings', revision, settings })).settings)
    },
  })
  desk.draws(() => {
    const settings = desk.state?.settings
    // Before the first snapshot `settings` is undefined and is passed on like that: `asFields`
    // would throw on taking it apart.
    form.update({ creator: desk.creator, settings: settings && asFields(settings) })
  })
  return createCard(
    { title: 'Settings', findBy: 'size, names, growth, who may join' },
    element(
      'div',
      { class: 'crowdSettings' },
      element('div', { class: 'fieldRow' }, fields.movement.root, fields.sizePercent.root),
      fields.names.root,
      fields.autoJoin.root,
      element('div', { class: 'fieldRow' }, fields.audience.root, fields.maximum.root),
      element('div', { class: 'fieldRow' }, fields.cooldownSeconds.root, fields.inactivityMinutes.root),
      fields.growthEnabled.root,
      growing,
      form.foot,
    ),
  )
}
