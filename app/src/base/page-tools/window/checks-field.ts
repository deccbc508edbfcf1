/*
 * Builds a fieldset of checkboxes whose choices can be replaced while it is in use. The map from
 * value to box is the one record of what is chosen: reading, writing and enabling all go through
 * it, and `offer` rebuilds it along with the list.
 */
import { element, setFlag, setText, show } from './dom.ts'
import type { SettingsField } from './settings-fields.ts'

export interface Check {
  value: string
  label: string
  /** The box's own. */
  id?: string
}

export interface ChecksField extends SettingsField<string[]> {
  /** What can be chosen from now on; what was chosen stays. */
  offer(choices: readonly Check[]): void
}

/** Any number of choices, each with a box of its own. `none` says why there are none. */
export function createChecksField(label: string, none = ''): ChecksField {
  const boxes = new Map<string, HTMLInputElement>()
  const list = element('div', { class: 'checks' })
  const empty = element('p', { class: 'help', text: none })
  const root = element('fieldset', { class: 'checksField' }, element('legend', { text: label }), list, empty)
  let offered = ''
  let enabled = true

  // Gives the values in the order they were offered, not in the order they were ticked.
  const read = () => [...boxes].flatMap(([value, box]) => (box.checked ? [value] : []))
  function enable(on: boolean): void {
    enabled = on
    for (const box of boxes.values()) setFlag(box, 'disabled', !on)
  }
  return {
    root,
    // Looked up each time, since `offer` replaces the boxes.
    get control() {
      return boxes.values().next().value ?? root
    },
    read,
    write(values) {
      // A value without a box is lost: with boxes a and b, writing a and c reads back as a. So
      // offer the choices first.
      for (const [value, box] of boxes) box.checked = values.includes(value)
    },
    enable,
    offer(choices) {
      const next = JSON.stringify(choices)
      // The same choices again keep their boxes, and with them the focus.
      if (next === offered) return
      offered = next
      // Must be read before the map is cleared, or every tick would be lost.
      const chosen = read()
      boxes.clear()
      const labels = choices.map(({ value, label, id }) => {
        const box = element('input', { type: 'checkbox', value, checked: chosen.includes(value), ...(id && { id }) })
        boxes.set(value, box)
        return element('label', {}, box, element('span', { dir: 'auto', text: label }))
      })
      list.replaceChildren(...labels)
      setText(empty, none)
      show(empty, choices.length === 0 && none !== '')
      // New boxes start enabled and have to take over the field's state.
      enable(enabled)
    },
  }
}
