/**
 * Builds elements, and changes them only where the new value differs. Every write to the page costs layout and wakes
 * observers, and snapshots arrive all the time, so drawing code writes through these functions.
 */

export { type Child, element, type Properties } from '@qiv/events/element'

/** An element of the page's own markup. */
export function byId<Wanted extends HTMLElement = HTMLElement>(id: string): Wanted {
  const found = document.getElementById(id)
  if (!found) throw new Error(`The page has no element "${id}".`)
  return found as Wanted
}

export function setText(target: Element, text: string): void {
  if (target.textContent === text) return
  const { firstChild: known } = target
  // Another text in the same node costs the page less than another node.
  if (text && known instanceof Text && !known.nextSibling) known.data = text
  else target.textContent = text
}

/** Takes the attribute away when there is no value. */
export function setAttribute(target: Element, name: string, value: string | undefined): void {
  if (value === undefined) target.removeAttribute(name)
  else if (target.getAttribute(name) !== value) target.setAttribute(name, value)
}

/** `hidden`, `disabled`, `inert` and their like. Unlike the property, this writes nothing when the value is the same. */
export function setFlag(target: Element, name: string, on: boolean): void {
  target.toggleAttribute(name, on)
}

/**
 * Lets a control be used unless something speaks against it, which its tooltip says. `waits`: not for the moment, and nobody
 * needs to know why.
 */
export function allowUnless(control: Element, obstacle: string, waits = false): void {
  setFlag(control, 'disabled', waits || obstacle !== '')
  setAttribute(control, 'title', obstacle || undefined)
}

export function setClass(target: Element, name: string, on: boolean): void {
  if (target.classList.contains(name) !== on) target.classList.toggle(name, on)
}

export function show(target: Element, shown: boolean): void {
  setFlag(target, 'hidden', !shown)
}

/** Leaves the caret alone when the field already holds the value. */
export function setValue(control: { value: string }, value: string): void {
  if (control.value !== value) control.value = value
}

const stateNames = ['good', 'waiting', 'bad', 'info'] as const

/** How something stands; "quiet" has neither colour nor weight. */
export type StateName = (typeof stateNames)[number] | 'quiet'

export function setState(target: Element, state: StateName, text?: string): void {
  for (const name of stateNames) setClass(target, name, name === state)
  if (text !== undefined) setText(target, text)
}
