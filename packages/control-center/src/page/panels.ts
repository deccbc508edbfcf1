import type { PageState, Row, Value } from '../page-state.ts'
import { ask, type Fields, sentenceOf, tell } from './asks.ts'

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

const edited = new WeakSet<HTMLFormElement>()
/** Filled in from a draft, which is still there the next time. */
const drafted = new WeakSet<HTMLFormElement>()

function controlsOf(form: HTMLFormElement): Control[] {
  return [...form.querySelectorAll<Control>('input[name], select[name], textarea[name]')]
}

function fieldOf(control: Control): Value {
  if (control instanceof HTMLInputElement && control.type === 'checkbox') return control.checked
  return control instanceof HTMLInputElement && control.type === 'number' ? control.valueAsNumber : control.value
}

export function fieldsOf(form: HTMLFormElement): Record<string, Value> {
  return Object.fromEntries(controlsOf(form).map((control) => [control.name, fieldOf(control)]))
}

/** Shows the draft's words until they are saved, whatever the service holds. */
export function fillFromDraft(form: HTMLFormElement, values: Record<string, Value>): void {
  fill(form, values)
  edited.add(form)
  drafted.add(form)
}

/** Shows what the service holds. A form that is being edited keeps what was typed. */
function showState(state: PageState): void {
  for (const [name, values] of Object.entries(state.forms)) {
    const form = document.querySelector<HTMLFormElement>(`form[data-form="${name}"]`)
    if (form && !edited.has(form)) fill(form, values)
  }
  for (const [id, { text, tone }] of Object.entries(state.lines)) {
    const line = document.getElementById(id)
    if (!line) continue
    line.textContent = text
    line.dataset.tone = tone ?? ''
  }
  for (const [id, rows] of Object.entries(state.lists))
    document.getElementById(id)?.replaceChildren(...rows.map(listed))
}

function fill(form: HTMLFormElement, values: Record<string, Value>): void {
  for (const control of controlsOf(form)) {
    const value = values[control.name]
    if (value === undefined) continue
    if (control instanceof HTMLInputElement && control.type === 'checkbox') control.checked = value === true
    else control.value = String(value)
  }
}

function listed({ text, button }: Row): HTMLLIElement {
  const row = document.createElement('li')
  const words = document.createElement('span')
  words.textContent = text
  row.append(words)
  if (button) row.append(rowButton(button))
  return row
}

function rowButton({ action, label, id }: NonNullable<Row['button']>): HTMLButtonElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.textContent = label
  button.dataset.do = action
  button.dataset.id = id
  return button
}

/** Asks for an action, shows what it changed, and says in the panel around `place` how it went. */
export async function act(place: Element, action: string, fields: Fields): Promise<PageState | undefined> {
  tell(place, '')
  try {
    const state = await ask<PageState>(action, fields)
    showState(state)
    tell(place, state.message)
    return state
  } catch (error) {
    tell(place, sentenceOf(error), 'bad')
    return undefined
  }
}

/** Makes the page's forms and its `data-do` buttons work, those with `data-ask` after a question, and shows the state that came with the page. */
export function startPanels(): void {
  document.addEventListener('input', ({ target }) => {
    const form = (target as Control).form
    if (!form) return
    edited.add(form)
    drafted.delete(form)
  })
  document.addEventListener('submit', async (event) => {
    const form = event.target as HTMLFormElement
    const name = form.dataset.form
    if (!name) return
    event.preventDefault()
    edited.delete(form)
    if (!(await act(form, name, fieldsOf(form)))) edited.add(form)
  })
  window.addEventListener('beforeunload', (event) => {
    if ([...document.forms].some((form) => edited.has(form) && !drafted.has(form))) event.preventDefault()
  })
  document.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('button[data-do]')
    if (!button) return
    const { do: action, ask: question, ...fields } = button.dataset
    if (!question || confirm(question)) void act(button, action!, fields)
  })
  showState(JSON.parse(document.getElementById('state')!.textContent!) as PageState)
}

export const refresh = async (): Promise<void> => showState(await ask<PageState>('state'))

/** Shows the panels of one area or section and marks its tab. */
export function showPanels(name: string): void {
  for (const panel of document.querySelectorAll<HTMLElement>('section.panel[data-area]')) {
    panel.hidden = !panel.dataset.area?.split(' ').includes(name)
  }
  for (const tab of document.querySelectorAll<HTMLElement>('[data-tab]')) {
    tab.setAttribute('aria-current', String(tab.dataset.tab === name))
  }
}
