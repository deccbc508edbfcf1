/*
 * Describes the alert box to the overlay studio and builds its inspector, a select of alert cards
 * above a slot for the editor. The desk is asked for when an inspector is created, and its parts
 * are shared by the two inner functions: one opens the editor for the chosen card, the other
 * rebuilds the options when the cards change.
 */
import type { StudioWidget } from '../../overlay-studio/window/index.ts'
import { createField, element } from '../../page-tools/window/index.ts'
import { alertSectionTitles } from '../alert-cards.ts'
import { quickTargetFor } from '../alert-draft.ts'
import type { AlertDesk } from './alert-desk.ts'

/** The alerts' box on the canvas. What plays in it is changed in the same editor as on the Alerts page. */
export function createAlertStudioWidget(desk: () => AlertDesk): StudioWidget {
  function createInspector() {
    const { book, editor, overview } = desk()
    const choice = element('select', { onchange: open })
    const slot = element('div', { class: 'alertEditorSlot' })
    let offered = ''

    function open(): void {
      const card = overview.cards.find(({ key }) => key === choice.value)
      // The "Choose an alert…" option has an empty value; when no card matches, the editor closes.
      if (card) editor.open(quickTargetFor(card), slot)
      else editor.close()
    }

    function offer(): void {
      const { cards } = overview
      const names = JSON.stringify(cards.map(({ key, title }) => [key, title]))
      // Without a change in keys or titles the select is left alone, so an update doesn't rebuild
      // it under the creator's hands.
      if (names === offered) return
      offered = names
      const chosen = choice.value
      const groups = Object.entries(alertSectionTitles).map(([section, label]) => {
        const entries = cards.filter((card) => card.section === section)
        const options = entries.map(({ key, title }) => element('option', { value: key, text: title }))
        return element('optgroup', { label, hidden: options.length === 0 }, ...options)
      })
      choice.replaceChildren(element('option', { value: '', text: 'Choose an alert…' }), ...groups)
      // Replacing the options loses the selection, so it is put back. Setting it from code fires
      // no change event, so the open editor is not opened again.
      choice.value = chosen
    }

    book.changed.add(offer)
    void book.load()
    return { root: element('div', {}, createField('Change what plays for', choice), slot), update: offer }
  }

  return {
    label: 'Alert popup',
    labelWhile: (isOn) => (!isOn('alerts') && isOn('rewards') ? 'Reward results' : undefined),
    help: 'Follows, subscriptions, gifts and rewards, each for a moment.',
    // Reward results appear in the same box.
    modules: ['alerts', 'rewards'],
    shape: 4,
    test: { name: 'alert box' },
    inspector: createInspector,
  }
}
