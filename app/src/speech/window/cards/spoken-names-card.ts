/*
 * Builds the card with the text box in which a creator writes name rules. Saving hands the raw
 * text to the shared names object, and the card redraws itself when that object reports a commit.
 * showCreator fills the box from the same object, so its rules must be those of the connected
 * creator by then.
 */
import { friendlyBridgeError } from '../../../core/bridge-error.ts'
import {
  createButton,
  createCard,
  createField,
  createStatusLine,
  element,
  setFlag,
} from '../../../page-tools/window/index.ts'
import { spokenNameRulesText } from '../../spoken-name-rules.ts'
import type { SpokenNames } from '../spoken-names.ts'

export interface SpokenNamesCard {
  readonly root: HTMLElement
  /** Shows the rules of the creator who is connected now; an empty id stands for nobody. */
  showCreator(creatorId: string): void
}

/** Lets the creator say how viewers are named aloud. */
export function createSpokenNamesCard(names: SpokenNames): SpokenNamesCard {
  const line = createStatusLine()
  const rules = element('textarea', {
    id: 'spokenNameRules',
    rows: 4,
    spellcheck: false,
    placeholder: 'xX_N1ghtm4re_Xx = Nightmare',
    'data-needs-pairing': '',
  })
  const save = createButton('Save names', 'secondary', saveNames, { 'data-needs-pairing': '' })
  const renderSpokenNameRules = () => {
    rules.value = spokenNameRulesText(names.rules)
  }
  function saveNames(): void {
    try {
      // Success isn't reported here but in the onCommit listener, which also covers commits begun
      // outside this card.
      names.commitSpokenNameRules(rules.value)
    } catch (error) {
      line.say(friendlyBridgeError(error, 'Could not save name rules.'), 'bad')
    }
  }
  names.onCommit(() => {
    // The box is rewritten from the stored rules, so it shows what was kept and not what was
    // typed.
    renderSpokenNameRules()
    line.say('Name rules saved. Pending speech cleared; future welcomes and alerts use these rules.', 'good')
  })

  return {
    root: createCard(
      {
        title: 'How viewers are named aloud',
        help: 'Offensive names are never spoken, whatever you write here.',
      },
      createField('Name = nickname, one a line', rules, 'A name without a nickname is left out.'),
      save,
      line.root,
    ),
    showCreator(creatorId) {
      // This replaces text that hasn't been saved, so one creator's draft doesn't stay for the
      // next.
      renderSpokenNameRules()
      for (const control of [rules, save]) setFlag(control, 'disabled', !creatorId)
      line.say(creatorId ? '' : 'Connect your creator profile to choose how viewers are named.')
    },
  }
}
