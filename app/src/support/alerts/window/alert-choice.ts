import { element } from '../../../base/page-tools/window/index.ts'
import { type AlertCard, alertSectionTitles } from '../alert-cards.ts'
import type { AlertDesk } from './alert-desk.ts'

export interface AlertChoice {
  readonly root: HTMLSelectElement
  /** Nothing while the first entry is chosen. */
  readonly card: AlertCard | undefined
  /** Offers what the creator has by now. */
  update(): void
}

/** Lets the creator name one of their alerts. `none` is what the first entry says. */
export function createAlertChoice(
  { book, overview }: Pick<AlertDesk, 'book' | 'overview'>,
  none: string,
  change: () => void = () => {},
): AlertChoice {
  const root = element('select', { onchange: change })
  let offered = ''

  function update(): void {
    const { cards } = overview
    const names = JSON.stringify(cards.map(({ key, title }) => [key, title]))
    if (names === offered) return
    offered = names
    const chosen = root.value
    const groups = Object.entries(alertSectionTitles).map(([section, label]) => {
      const entries = cards.filter((card) => card.section === section)
      const options = entries.map(({ key, title }) => element('option', { value: key, text: title }))
      return element('optgroup', { label, hidden: options.length === 0 }, ...options)
    })
    root.replaceChildren(element('option', { value: '', text: none }), ...groups)
    root.value = chosen
  }

  book.changed.add(update)
  void book.load()
  update()
  return {
    root,
    get card() {
      return overview.cards.find(({ key }) => key === root.value)
    },
    update,
  }
}
