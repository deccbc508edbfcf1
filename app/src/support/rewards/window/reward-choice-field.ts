/*
 * Joins a select of the platform's rewards and a text input for an exact reward ID into one
 * settings field. The input holds the value: reading, writing and checking go through it, and the
 * select mirrors it. offer() refills the select and decides whether it can be used, after which
 * the ID that was there before is looked up among the new options.
 */
import {
  createField,
  element,
  type SettingsField,
  setFlag,
  setState,
  show,
} from '../../../base/page-tools/window/index.ts'
import { isRewardId } from '../../stream-events/reward-id.ts'
import { costLabel } from '../reward-cards.ts'
import type { CatalogReward, RewardCatalog } from '../reward-records.ts'

const texts = {
  notLoaded: 'Load platform rewards to select one',
  choose: 'Choose a platform reward',
  none: 'No custom rewards found',
  elsewhere: 'This ID is none of your rewards on this platform. Choose the reward that it is meant for.',
  unnamed: 'Choose a platform reward before saving this setup.',
  unlisted: 'Load and choose a platform reward, or enter its exact ID in Advanced setup.',
} as const

export interface RewardChoiceField extends SettingsField<string> {
  /** The platform's list; nothing while it is unknown. */
  offer(catalog: RewardCatalog | undefined): void
}

function rewardLabel({ title, cost, enabled, paused }: CatalogReward): string {
  // Disabled outranks paused. A reward that is enabled and not paused gets an empty word, which
  // the filter drops so that no separator is left dangling.
  const stands = enabled ? (paused ? 'Paused' : '') : 'Disabled'
  return [title, costLabel(cost), stands].filter(Boolean).join(' · ')
}

/** A reward by its name, or by its id while the platform doesn't list it. The actions stand beside the names. */
export function createRewardChoiceField(...actions: readonly HTMLElement[]): RewardChoiceField {
  const choice = element('select', { disabled: true })
  const id = element('input', { type: 'text', spellcheck: false, autocomplete: 'off' })
  const note = element('p', { class: 'statusLine', hidden: true })
  const advanced = element(
    'section',
    { class: 'helpSection' },
    element('h4', { class: 'sectionHeading', text: 'Advanced setup' }),
    createField('Exact reward ID', id, 'Filled in when you choose a reward by its name.'),
  )
  const named = createField('Reward', choice)
  named.append(element('div', { class: 'actions' }, ...actions))
  const root = element('div', { class: 'rewardChoice' }, named, note, advanced)
  let offered = false
  let detail = ''
  let enabled = true

  const read = () => id.value.trim()
  const entry = (value: string, text: string) => element('option', { value, text })

  function follow(): void {
    choice.value = read()
    // A select that is given a value none of its options has ends up with selectedIndex -1, which
    // is how a foreign ID shows. An empty ID matches the first entry, whose value is empty, and so
    // raises no warning.
    const elsewhere = offered && choice.selectedIndex < 0
    // Falls back to the first entry so that the select isn't blank. The ID in the input stays as
    // it was.
    if (choice.selectedIndex < 0) choice.value = ''
    const words = elsewhere ? texts.elsewhere : detail
    setState(note, elsewhere ? 'waiting' : 'quiet', words)
    show(note, words !== '')
  }

  // Taken on the way down: whoever hears of the change finds the id in its field.
  root.addEventListener(
    'change',
    ({ target }) => {
      // Picking the first entry copies its empty value and so clears the ID.
      if (target === choice) id.value = choice.value
      else follow()
    },
    { capture: true },
  )

  function draw(): void {
    setFlag(choice, 'disabled', !enabled || !offered)
    setFlag(id, 'disabled', !enabled)
  }

  return {
    root,
    get control() {
      // Without offered rewards the select is disabled, so the input is the control to work with.
      // As a getter it follows each new offer.
      return offered ? choice : id
    },
    read,
    write(value) {
      id.value = value
      follow()
    },
    enable(on) {
      enabled = on
      draw()
    },
    // Judges the form of the ID, not whether the platform lists it: a well-formed ID from
    // elsewhere gets a note but is no fault.
    fault: () => (isRewardId(read()) ? undefined : offered ? texts.unnamed : texts.unlisted),
    offer(catalog) {
      // Three cases: a list with rewards enables the select, an available but empty list says that
      // none were found, and anything else asks to load them first.
      const rewards = catalog?.state === 'available' ? catalog.rewards : undefined
      offered = rewards !== undefined && rewards.length > 0
      const first = rewards ? (offered ? texts.choose : texts.none) : texts.notLoaded
      choice.replaceChildren(
        entry('', first),
        ...(rewards ?? []).map((reward) => entry(reward.id, rewardLabel(reward))),
      )
      detail = catalog?.detail ?? ''
      // Replacing the options lost the selection, so it is found again from the ID in the input.
      follow()
      draw()
    },
  }
}
