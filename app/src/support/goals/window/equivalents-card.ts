/*
 * Lets the creator set how many units of each currency make one sub, and work such a rate out from
 * prices. Each source gives a row with a switch and a rate, which together form one settings form:
 * `formOf` fills it from the saved rules, and `rulesOf` turns it back into rules for the desk. The
 * calculator just fills in a rate, which then waits for the form to be saved. Form and calculator
 * both rest while the goal is collecting.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createField,
  createMoneyField,
  createNumberField,
  createSelect,
  createStatusLine,
  createToggleField,
  element,
  enter,
  type SettingsField,
  type SettingsFields,
  show,
} from '../../../base/page-tools/window/index.ts'
import { calculateEquivalentUnits, type EquivalentRule, equivalentSources, sourceName } from '../sub-equivalents.ts'
import type { SubscriptionGoal } from '../subscription-goal.ts'
import type { SubscriptionDesk } from './desks.ts'
import { createSubscriptionForm } from './subscription-form.ts'

type Kind = EquivalentRule['kind']
/** Whether a currency counts, and how much of it makes a sub: `NaN` without a rate. */
type RateForm = Record<Kind, boolean> & Record<`${Kind}Rate`, number>

/**
 * A source without a rule becomes switched off with a rate of `NaN`. An enabled rule of 500 units
 * becomes `true` under its kind and 500 under the kind's `Rate` key.
 */
function formOf({ equivalentRules: rules = [] }: SubscriptionGoal): RateForm {
  const fields = equivalentSources.flatMap(({ kind }) => {
    const rule = rules.find((each) => each.kind === kind)
    return [
      [kind, rule?.enabled === true],
      [`${kind}Rate`, rule?.unitsPerSub ?? Number.NaN],
    ]
  })
  return Object.fromEntries(fields) as RateForm
}

/**
 * A rate that is switched off is still saved, so it is there when the creator turns it on again.
 * Only a source that is both off and without a rate is dropped.
 */
function rulesOf(form: RateForm): EquivalentRule[] {
  return equivalentSources
    .map(({ platform, kind }) => ({ platform, kind, enabled: form[kind], unitsPerSub: form[`${kind}Rate`] }))
    .filter(({ enabled, unitsPerSub }) => enabled || !Number.isNaN(unitsPerSub))
}

/** How much Bits, KICKs and coins make one sub. */
export function createEquivalentsCard(desk: SubscriptionDesk): HTMLElement {
  const rows = equivalentSources.map((source) => {
    const counts = createToggleField(`Count ${sourceName(source)}`)
    const rate = createNumberField(`${sourceName(source)} for one sub`, { least: 1, most: 100_000_000 })
    // A rate that isn't used may be missing.
    const optional: SettingsField<number> = {
      ...rate,
      // Off and empty is fine. Off with a number, or on with or without one, goes to the number
      // field's own check, so a bad rate is not saved just because it is off.
      fault: () => (!counts.read() && Number.isNaN(rate.read()) ? undefined : rate.fault?.()),
    }
    return { source, counts, rate: optional }
  })
  // These keys must match those that `formOf` writes and `rulesOf` reads. `Object.fromEntries`
  // loses their names, so the cast vouches for them and the compiler won't notice a mismatch.
  const fields = Object.fromEntries(
    rows.flatMap(({ source: { kind }, counts, rate }) => [
      [kind, counts],
      [`${kind}Rate`, rate],
    ]),
  ) as unknown as SettingsFields<RateForm>
  const form = createSubscriptionForm<RateForm>(desk, {
    fields,
    button: 'Save rates',
    texts: {
      saved: 'Rates saved. They apply once you start counting.',
      notSaved: 'Could not save conversion rates. Your total and saved rates are kept.',
      standing: () =>
        desk.status?.state.collecting
          ? 'Pause counting to change conversion rates. Saved rates remain active.'
          : 'Rates apply after you save and start / reconnect counting. Existing total and partial progress are kept.',
    },
    read: formOf,
    save: (rates, expectedRevision) => ({ action: 'equivalents', equivalentRules: rulesOf(rates), expectedRevision }),
    locked: ({ collecting }) => collecting,
  })

  // The calculator has a line of its own, apart from what the form says about saving.
  const line = createStatusLine()
  // Nothing happens on a choice, because the platform is read when the button is pressed.
  const platform = createSelect(
    equivalentSources.map((source) => ({ value: source.kind, label: sourceName(source) })),
    () => {},
  )
  const price = (label: string) => createMoneyField(label, { least: 0.01, most: 999_999.99, placeholder: '4.99' })
  const subPrice = price('Price of a sub')
  const packagePrice = price('Price of a package')
  const packageUnits = createNumberField('Units in the package', { least: 1, most: 100_000_000 })
  const calculate = createButton('Calculate rate', 'secondary', () => {
    // Always found: the choices and the rows come from the same `equivalentSources`.
    const { source, rate } = rows.find(({ source: { kind } }) => kind === platform.value)!
    try {
      // The calculation takes prices as text, though the fields read numbers. If it throws,
      // `enter` is not reached and the rate field keeps what it held.
      const units = calculateEquivalentUnits(String(subPrice.read()), String(packagePrice.read()), packageUnits.read())
      // The switch beside the rate is left alone, so a source that was off doesn't begin to count
      // through this.
      enter(rate, units)
      const found = `${units} ${source.unit} per sub equivalent.`
      line.say(`${found} Review, select Count, then save; nothing was enabled automatically.`, 'waiting')
    } catch (error) {
      line.say(friendlyBridgeError(error, 'Check the prices.'), 'bad')
    }
  })

  const byValue = element('p', {
    class: 'help',
    text: 'Your support counts by its value now, as set under Subathon, What Adds Time. These rates rest meanwhile.',
  })
  desk.draws(() => {
    const { state } = desk.status ?? {}
    show(byValue, state?.subValues?.enabled === true)
    // Without a status there is nothing to fill in, and while collecting the form is locked, so a
    // new rate could not be saved.
    calculate.disabled = !state || state.collecting
  })

  return createCard(
    {
      title: 'Bits, KICKs and coins',
      help: 'Let them count as parts of a sub. Nothing is rounded: two halves make one.',
      findBy: 'conversion rates, sub equivalents',
    },
    byValue,
    element(
      'div',
      { class: 'goalRates' },
      ...rows.map(({ counts, rate }) => element('div', { class: 'goalRate' }, counts.root, rate.root)),
    ),
    form.foot,
    element('h4', { class: 'sectionHeading goalHeading', text: 'Work out a rate' }),
    element(
      'div',
      { class: 'fieldRow' },
      createField('For', platform),
      subPrice.root,
      packagePrice.root,
      packageUnits.root,
    ),
    element('div', { class: 'actions' }, calculate),
    line.root,
  )
}
