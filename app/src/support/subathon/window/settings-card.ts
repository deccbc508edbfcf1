/*
 * Builds the form for the timer's limits, its rules and its prices, and lends the unsaved part of
 * it to the desk. Saved settings come from the desk's snapshot, pass through `timerForm` into one
 * flat set of fields, and go back through `settingsOfForm` when they are saved. Each rule is a
 * composite field, a toggle with its seconds, that the form handles like a simple one. By setting
 * `desk.unsaved`, the card lets a start elsewhere pick up a draft that was not saved here.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  createCard,
  createNumberField,
  createSettingsForm,
  createToggleField,
  element,
  type SettingsField,
  type SettingsFields,
  setAttribute,
} from '../../../base/page-tools/window/index.ts'
import { subathonCapabilities, supportLabels } from '../../support-feed/support-kinds.ts'
import { subValueFields } from '../../support-feed/support-value.ts'
import { type RuleEdit, type RuleKey, ruleGroups, settingsOfForm, type TimerForm, timerForm } from '../timer-form.ts'
import { LONGEST_RULE, LONGEST_TIMER, neverComes } from '../timer-settings.ts'
import { createGoalNews } from './goal-news.ts'
import type { TimerDesk } from './timer-desk.ts'

const intro = 'Choose starting time, limits and supported events, then save your settings. Existing timer data is kept.'
const noSubs = 'TikTok tells of gifts alone: its subscriptions add nothing by themselves. Add them by hand.'
const presetChosen = '1 second per Bit, KICK, or coin selected. Choose Save timer settings to apply.'

/** Whether something adds time, and how much. */
function createRuleField(label: string): SettingsField<RuleEdit> {
  // Wraps a toggle and a number in one field. What isn't replaced below, such as the number's
  // fault check, comes from `seconds` through the spread, so the overrides have to stand after it.
  const on = createToggleField(label)
  const seconds = createNumberField(`${label}: seconds`, {
    least: 0,
    most: LONGEST_RULE,
    step: 'any',
    fault: `${label}: choose 0 to 86,400 seconds.`,
  })
  setAttribute(seconds.control, 'aria-label', `${label}: seconds`)
  let enabled = true
  // The seconds can be edited only if the form allows it and the toggle is on. `enabled` remembers
  // the form's part, so that turning the toggle on in a locked form doesn't unlock the number.
  const draw = () => seconds.enable(enabled && on.read())
  on.root.addEventListener('change', draw)
  const unit = element('span', { class: 'caption', text: 's' })
  return {
    ...seconds,
    root: element('div', { class: 'subathonRule' }, on.root, seconds.control, unit),
    read: () => ({ enabled: on.read(), seconds: seconds.read() }),
    // Redraws at the end, so that a rule written as off locks its seconds without waiting for a
    // change event.
    write(rule) {
      on.write(rule.enabled)
      seconds.write(rule.seconds)
      draw()
    },
    enable(allowed) {
      enabled = allowed
      on.enable(allowed)
      draw()
    },
  }
}

/** What adds time to the timer, and how much of it there can be. */
export function createSettingsCard(desk: TimerDesk, availability: HTMLElement): HTMLElement {
  // Keeps the fields grouped by platform for the layout, each with its key, such as `twitch:bits`.
  // The flat `rules` below holds the same field objects for the form, so both views stay in step.
  const ruleFields = ruleGroups.map(({ platform, kinds }) => ({
    platform,
    fields: kinds.map((kind) => [`${platform}:${kind}` as RuleKey, createRuleField(supportLabels[kind])] as const),
  }))
  const rules = Object.fromEntries(ruleFields.flatMap(({ fields }) => fields)) as SettingsFields<
    Record<RuleKey, RuleEdit>
  >
  const prices = Object.fromEntries(
    subValueFields.map(({ key, label, hint }) => [
      key,
      createNumberField(label, {
        help: hint,
        least: 1,
        most: 1_000_000,
        fault: `Enter a whole number of cents from 1 to 1,000,000 for ${label}.`,
      }),
    ]),
  ) as Record<(typeof subValueFields)[number]['key'], SettingsField<number>>
  // Takes fractions, such as 7.5 minutes, but nothing under 1 or over `LONGEST_TIMER`.
  const minutes = (label: string, id: string, help: string) =>
    createNumberField(label, { id, help, least: 1, most: LONGEST_TIMER, step: 'any' })
  const times = {
    initialMinutes: minutes('Starting time (minutes)', 'subathonInitial', 'What a new subathon begins with.'),
    maximumMinutes: minutes('Longest time left (minutes)', 'subathonMaximum', 'Support adds no more than this.'),
  }
  const byValue = {
    enabled: createToggleField('Count support by its value', {
      help: 'Adds time for what support costs, in place of the rules above. What has no known price still follows its rule.',
    }),
    secondsPerCent: createNumberField('Seconds per cent', {
      least: 0,
      most: 60,
      step: 'any',
      fault: 'Enter 0 to 60 seconds per cent.',
    }),
  }

  // Fills in fields and sends nothing: the preset reaches the timer with a later save. Three rules
  // become 1 second each, so 100 Bits would count as 100 seconds. The TikTok gift rule is turned
  // off but keeps its seconds, because its current value is read and only `enabled` is replaced.
  function choosePreset(): void {
    for (const key of ['twitch:bits', 'kick:kicks', 'tiktok:coins'] as const) {
      rules[key].write({ enabled: true, seconds: 1 })
    }
    rules['tiktok:gift'].write({ ...rules['tiktok:gift'].read(), enabled: false })
    form.say(presetChosen, 'waiting')
  }

  const form = createSettingsForm<TimerForm>({
    fields: { ...times, ...byValue, ...prices, ...rules },
    button: { label: 'Save timer settings', id: 'saveSubathon', kind: 'primary' },
    texts: {
      unpaired: 'Connect this computer to a creator to change the timer.',
      saved: 'Timer settings saved.',
      notSaved: 'Could not update the timer. Refresh and try again.',
    },
    async save(settings) {
      await desk.control({ action: 'settings', settings: settingsOfForm(settings) })
      desk.say('')
    },
  })
  // Undefined until there is a snapshot, which `form.update` and the comparison below both have to
  // accept.
  const saved = () => desk.snapshot && timerForm(desk.snapshot.state.settings)
  // Gives the desk what a start should save first: settings if the draft differs, undefined if it
  // doesn't. A faulty field throws its message instead, which stops the start before anything is
  // sent. The comparison is by JSON text, so the order of keys counts too: `timerForm` and the
  // draft must list them alike for equal values to count as unchanged.
  desk.unsaved = () => {
    const { draft, fault } = form
    if (fault) throw new Error(fault)
    return draft && JSON.stringify(draft) !== JSON.stringify(saved()) ? settingsOfForm(draft) : undefined
  }
  const draw = () => form.update({ creator: desk.snapshot?.creatorId ?? '', settings: saved() })
  desk.onChange(draw)
  draw()

  // The rule sections are spread in the order of `ruleGroups`, and the note about subscriptions
  // joins a section if one of its platform's kinds passes `neverComes`.
  return createCard(
    { id: 'subathonSettings', title: 'Timer settings', findBy: 'subathon rules, seconds per sub, bits, gifts' },
    element('p', { class: 'help', text: intro }),
    availability,
    element('div', { class: 'fieldRow' }, times.initialMinutes.root, times.maximumMinutes.root),
    element('h4', { class: 'sectionHeading subathonHeading', text: 'Seconds for each kind of support' }),
    element(
      'div',
      { id: 'subathonRules', class: 'subathonRules' },
      ...ruleFields.map(({ platform, fields }) =>
        element(
          'section',
          { 'aria-label': platformNames[platform] },
          element('span', { class: 'badge', 'data-platform': platform, text: platformNames[platform] }),
          ...fields.map(([, { root }]) => root),
          subathonCapabilities[platform].some((kind) => neverComes({ platform, kind })) &&
            element('p', { class: 'help', text: noSubs }),
        ),
      ),
    ),
    createButton('1 second per Bit, KICK and coin', 'secondary', choosePreset),
    element('h4', { class: 'sectionHeading subathonHeading', text: 'By value' }),
    byValue.enabled.root,
    element(
      'div',
      { class: 'fieldRow' },
      byValue.secondsPerCent.root,
      ...Object.values(prices).map(({ root }) => root),
    ),
    element('div', { class: 'subathonSave' }, form.foot, createGoalNews(desk, 'settings')),
  )
}
