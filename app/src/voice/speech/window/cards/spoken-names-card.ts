import { createCard, createLinesField, createSettingsForm } from '../../../../base/page-tools/window/index.ts'
import { spokenNameRulesText } from '../../spoken-name-rules.ts'
import type { SpokenNames } from '../spoken-names.ts'

export interface SpokenNamesCard {
  readonly root: HTMLElement
  /** Shows the rules of the creator who is connected now; an empty id stands for nobody. */
  update(creator: string): void
}

const saved = 'Name rules saved. Pending speech cleared; future welcomes and alerts use these rules.'

/** Lets the creator say how viewers are named aloud. */
export function createSpokenNamesCard(names: SpokenNames): SpokenNamesCard {
  const rules = createLinesField('Name = nickname, one a line', {
    id: 'spokenNameRules',
    placeholder: 'xX_N1ghtm4re_Xx = Nightmare',
    help: 'A name without a nickname is left out.',
  })
  const form = createSettingsForm<{ rules: readonly string[] }>({
    fields: { rules },
    button: { label: 'Save names' },
    texts: {
      unpaired: 'Connect your creator profile to choose how viewers are named.',
      saved,
      notSaved: 'Could not save name rules.',
    },
    async save(written) {
      names.commitSpokenNameRules(written.rules.join('\n'))
    },
  })
  let creator = ''
  let commits = 0

  function update(): void {
    const lines = spokenNameRulesText(names.rules).split('\n').filter(Boolean)
    form.update({ creator, subject: String(commits), settings: { rules: lines } })
  }

  names.committed.add(() => {
    // A viewer may have been left out from the chat: saving a draft of the rules before would name them again.
    commits += 1
    update()
    form.say(saved, 'good')
  })

  return {
    root: createCard(
      {
        title: 'How viewers are named aloud',
        help: 'Offensive names are never spoken, whatever you write here.',
      },
      rules.root,
      form.foot,
    ),
    update(connected) {
      creator = connected
      update()
    },
  }
}
