/*
 * Builds the form where a creator names a prize and an entry keyword and asks for entries to open.
 * Submitting stops the browser's own navigation and calls the given callback without arguments, so
 * the caller reads both values from the returned inputs. Nothing is trimmed here, and the only
 * checks are the inputs' own required and length attributes.
 */
import { createField, element } from '../../../base/page-tools/window/index.ts'
import { LONGEST_KEYWORD, LONGEST_PRIZE, USUAL_KEYWORD } from '../giveaway-answers.ts'

export interface StartForm {
  readonly root: HTMLElement
  readonly prize: HTMLInputElement
  readonly keyword: HTMLInputElement
  readonly button: HTMLButtonElement
  reset(): void
}

/** What a creator says to open entries; everything else is in their saved setup. */
export function createStartForm(open: () => void): StartForm {
  const prize = element('input', { name: 'prizeName', required: true, maxLength: LONGEST_PRIZE, dir: 'auto' })
  const keyword = element('input', {
    name: 'keyword',
    required: true,
    maxLength: LONGEST_KEYWORD,
    defaultValue: USUAL_KEYWORD,
  })
  const button = element('button', { type: 'submit', class: 'primary', text: 'Open entries' })
  const onsubmit = (event: SubmitEvent) => {
    event.preventDefault()
    open()
  }
  const form = element(
    'form',
    { onsubmit },
    createField('Prize', prize),
    createField('Entry keyword', keyword),
    button,
    element('p', {
      class: 'help',
      text: 'Uses your saved giveaway setup: entry mode, wins, claim time, reveal and recent-winner rules.',
    }),
  )
  const title = element('h4', { text: 'Start a new giveaway' })
  const root = element('section', { class: 'giveawayStart', 'aria-label': 'Start a new giveaway' }, title, form)
  // The form's own reset empties the prize and puts the keyword back to USUAL_KEYWORD, its default
  // value.
  return { root, prize, keyword, button, reset: () => form.reset() }
}
