/*
 * A settings field for a list of colours, with one colour input for each bulb. The inputs
 * themselves hold the value: read() collects it from them and write() fits their number to the
 * list it is given. Add and Remove pass through resize(), which also reports the change.
 */
import { createButton, element, type SettingsField, setFlag } from '../../../../base/page-tools/window/index.ts'
import { sceneKitMaxColors } from '../../../scenes/scene-kit.ts'

const NEXT = '#ffffff'

/** The colours that the bulbs of a string take turns in. */
export function createBulbColours(): SettingsField<string[]> {
  const list = element('div', { class: 'bulbColours' })
  const inputs = () => [...list.querySelectorAll('input')]
  const read = () => inputs().map(({ value }) => value)
  const add = createButton('Add', 'secondary', () => resize([...read(), NEXT]), { 'aria-label': 'Add a bulb color' })
  const remove = createButton('Remove', 'quiet', () => resize(read().slice(0, -1)), {
    'aria-label': 'Remove the last bulb color',
  })
  const root = element(
    'div',
    { class: 'field' },
    element('strong', { text: 'Bulb colors' }),
    list,
    element('div', { class: 'actions' }, add, remove),
  )
  let enabled = true

  function resize(colours: string[]): void {
    write(colours)
    // Setting values from code fires no event, so the field sends its own, which bubbles as an
    // edit of an input would.
    root.dispatchEvent(new Event('change', { bubbles: true }))
  }

  /** Inputs stay where they are, and with them the picker that is open. */
  function write(colours: readonly string[]): void {
    // Inputs are added and removed only at the end: going from three colours to four keeps the
    // first three elements.
    while (list.childElementCount > colours.length) list.lastElementChild!.remove()
    while (list.childElementCount < colours.length) {
      const label = `Bulb colour ${list.childElementCount + 1}`
      list.append(element('input', { type: 'color', 'aria-label': label }))
    }
    for (const [at, input] of inputs().entries()) if (document.activeElement !== input) input.value = colours[at]!
    // The limits depend on the count, and new inputs need the current state, so this comes after
    // the resizing.
    enable(enabled)
  }

  function enable(on: boolean): void {
    enabled = on
    const count = list.childElementCount
    for (const input of inputs()) setFlag(input, 'disabled', !on)
    setFlag(add, 'disabled', !on || count >= sceneKitMaxColors)
    // At least one colour has to remain, so the last one can't be removed.
    setFlag(remove, 'disabled', !on || count <= 1)
  }

  return { root, control: add, read, write, enable }
}
