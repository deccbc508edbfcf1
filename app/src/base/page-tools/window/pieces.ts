import { bringAnswerIntoView } from './answer-in-view.ts'
import './double-clicks.ts'
import {
  type Child,
  element,
  type Properties,
  type StateName,
  setClass,
  setState,
  setText,
  setValue,
  show,
} from './dom.ts'

/** The pieces that every page is made of. Their looks are live-console.css's; nothing here knows a feature. */

let made = 0

function freshId(kind: string): string {
  made += 1
  return `${kind}${made}`
}

export interface CardOptions {
  id?: string
  title: string
  /** One or two sentences under the heading. */
  help?: string
  /** Stands at the heading's right: a badge, a state word, a quiet button. */
  aside?: Node
  /** 2 for the card that heads a page of its own. */
  level?: 2 | 3
  /** Further names, separated by commas, by which a creator may search for what the card does. */
  findBy?: string
}

export function createCard(
  { id, title, help, aside, level = 3, findBy }: CardOptions,
  ...children: Child[]
): HTMLElement {
  const heading = element(`h${level}`, { text: title, id: freshId('cardTitle') })
  return element(
    'section',
    { class: 'card', 'aria-labelledby': heading.id, 'data-find-by': findBy, ...(id && { id }) },
    element('header', { class: 'cardHead' }, heading, aside),
    help ? element('p', { class: 'help', text: help }) : undefined,
    ...children,
  )
}

/** "primary" is the one filled button of a card: the next thing to do. */
export type ButtonKind = (typeof buttonKinds)[number]
const buttonKinds = ['primary', 'secondary', 'quiet'] as const

export function createButton(
  label: string,
  kind: ButtonKind,
  press: (event: MouseEvent) => void,
  properties: Properties<'button'> = {},
): HTMLButtonElement {
  return element('button', { class: kind, text: label, onclick: press, ...properties })
}

export function setButtonKind(button: HTMLButtonElement, kind: ButtonKind): void {
  for (const each of buttonKinds) setClass(button, each, each === kind)
}

/** A control under its label, with a note beneath that screen readers read too. */
export function createField(label: string, control: HTMLElement, help?: string): HTMLElement {
  control.id ||= freshId('control')
  const note = help ? element('p', { class: 'help', text: help, id: `${control.id}Help` }) : undefined
  if (note) control.setAttribute('aria-describedby', note.id)
  return element('div', { class: 'field' }, element('label', { htmlFor: control.id, text: label }), control, note)
}

export interface Switch {
  readonly root: HTMLElement
  readonly input: HTMLInputElement
}

export function createSwitch(label: string, change: (on: boolean) => void, help?: string): Switch {
  const input = element('input', { type: 'checkbox', role: 'switch', id: freshId('switch') })
  input.addEventListener('change', () => change(input.checked))
  const note = help ? element('span', { class: 'help', text: help, id: `${input.id}Help` }) : undefined
  const name = element('span', { text: label, id: `${input.id}Name` })
  if (note) {
    // The label wraps the note too, which screen readers would read twice without these.
    input.setAttribute('aria-labelledby', name.id)
    input.setAttribute('aria-describedby', note.id)
  }
  const words = element('span', { class: 'switchWords' }, name, note)
  return { root: element('label', { class: 'switch' }, words, input), input }
}

export interface Choice<Value extends string = string> {
  value: Value
  label: string
  /** It can be shown, but not chosen anew. */
  disabled?: boolean
}

const createOption = (choice: Choice) =>
  element('option', { value: choice.value, text: choice.label, disabled: choice.disabled === true })

/** The entries of a select for what has an id and a name. */
export function optionsOf(items: readonly { id: string; name: string }[]): HTMLOptionElement[] {
  return items.map(({ id, name }) => createOption({ value: id, label: name }))
}

export function createSelect<Value extends string>(
  choices: readonly Choice<Value>[],
  change: (value: Value) => void,
  properties: Properties<'select'> = {},
): HTMLSelectElement {
  const select = element('select', properties, ...choices.map(createOption))
  select.addEventListener('change', () => change(select.value as Value))
  return select
}

/** Offers other choices than before. A list that is open stays open while nothing about it changes. */
export function setChoices(select: HTMLSelectElement, choices: readonly Choice[], chosen: string): void {
  const options = choices.map(createOption)
  const same = options.length === select.length && options.every((option, place) => option.isEqualNode(select[place]!))
  if (!same) select.replaceChildren(...options)
  setValue(select, chosen)
}

export interface Segments<Value extends string> {
  readonly root: HTMLElement
  choose(value: Value): void
}

/** A choice between two to five short words that are all in view. */
export function createSegments<Value extends string>(
  label: string,
  choices: readonly Choice<Value>[],
  change: (value: Value) => void,
): Segments<Value> {
  const name = freshId('segments')
  const inputs = choices.map(({ value }) =>
    element('input', { type: 'radio', name, value, onchange: () => change(value) }),
  )
  const labels = choices.map((choice, index) =>
    element('label', {}, inputs[index], element('span', { text: choice.label })),
  )
  return {
    root: element('div', { class: 'segments', role: 'radiogroup', 'aria-label': label }, ...labels),
    choose(value) {
      for (const input of inputs) input.checked = input.value === value
    },
  }
}

/** A word for how something stands, with a shape beside it that tells the states apart without colour. */
export function createStateWord(state: StateName, text: string, id?: string): HTMLElement {
  const word = element('span', { class: 'state', ...(id && { id }) })
  setState(word, state, text)
  return word
}

export interface StatusLine {
  readonly root: HTMLElement
  /** An empty sentence takes the line away. */
  say(sentence: string, state?: StateName): void
}

/** A status line on an element that the page's markup already has. */
export function statusLineOn(root: HTMLElement): StatusLine {
  return {
    root,
    say(sentence, state = 'quiet') {
      setState(root, state, sentence)
      show(root, sentence !== '')
      if (sentence) bringAnswerIntoView(root)
    },
  }
}

/** Where a card says how the last action went. */
export function createStatusLine(id?: string): StatusLine {
  return statusLineOn(element('p', { class: 'statusLine', role: 'status', hidden: true, ...(id && { id }) }))
}

/** What a panel shows before it has content: what will be here, and the one step that starts it. */
export function createEmptyState(title: string, help: string, action?: HTMLElement): HTMLElement {
  return element(
    'div',
    { class: 'emptyState' },
    element('p', { class: 'emptyTitle', text: title }),
    element('p', { class: 'help', text: help }),
    action,
  )
}

/** Keeps the content's place; its sentence shows only once the wait is long enough to be noticed. */
export function createLoadingState(sentence: string, lines = 3): HTMLElement {
  const bars = Array.from({ length: lines }, () => element('span', { class: 'loadingBar' }))
  return element('div', { class: 'loadingState', role: 'status' }, element('p', { text: sentence }), ...bars)
}

export interface TroubleState {
  readonly root: HTMLElement
  say(sentence: string): void
}

/** Says what failed and what was kept, beside the button that mends it. */
export function createTroubleState(sentence: string, mend?: HTMLElement): TroubleState {
  const words = element('p', { text: sentence })
  return {
    root: element('div', { class: 'troubleState', role: 'status' }, words, mend),
    say: (next) => setText(words, next),
  }
}
