import { readMoney } from '../../core/money-text.ts'
import { readNumber, writeNumber } from '../../core/written-number.ts'
import { element, type Properties, setFlag, setText, setValue } from './dom.ts'
import { type Choice, createButton, createField, createSegments, createSelect, createSwitch } from './pieces.ts'

/**
 * One setting with its control, for `createSettingsForm`. It tells of an edit by a "change" event anywhere within its
 * root.
 */
export interface SettingsField<Value> {
  readonly root: HTMLElement
  /** Gets the focus when its value is refused. */
  readonly control: HTMLElement
  read(): Value
  write(value: Value): void
  enable(enabled: boolean): void
  /** Why the value can't be saved, in a sentence. */
  fault?(): string | undefined
}

export type SettingsFields<Settings> = { [Key in keyof Settings]: SettingsField<Settings[Key]> }

/** As if the creator had chosen it: the form learns of it. */
export function enter<Value>(field: SettingsField<Value>, value: Value): void {
  field.write(value)
  field.root.dispatchEvent(new Event('change', { bubbles: true }))
}

export interface FieldOptions {
  /** The control's; its label refers to it. */
  id?: string
  help?: string
}

type Input = HTMLInputElement | HTMLTextAreaElement

const named = (id: string | undefined) => (id ? { id } : {})

export function createToggleField(label: string, { id, help }: FieldOptions = {}): SettingsField<boolean> {
  const { root, input } = createSwitch(label, () => {}, help)
  if (id) input.id = id
  return {
    root,
    control: input,
    read: () => input.checked,
    write(on) {
      input.checked = on
    },
    enable: (enabled) => setFlag(input, 'disabled', !enabled),
  }
}

/** Also for numbers and for yes and no, where words say it better than a switch. */
export function createChoiceField<Value extends string | number | boolean>(
  label: string,
  choices: readonly { value: Value; label: string }[],
  { id, help }: FieldOptions = {},
): SettingsField<Value> {
  const select = createSelect(
    choices.map((choice) => ({ value: String(choice.value), label: choice.label })),
    () => {},
    named(id),
  )
  return {
    root: createField(label, select, help),
    control: select,
    read: () => (choices.find(({ value }) => String(value) === select.value) ?? choices[0]!).value,
    write: (value) => setValue(select, String(value)),
    enable: (enabled) => setFlag(select, 'disabled', !enabled),
  }
}

/** A choice between two to five short words that are all in view. */
export function createSegmentsField<Value extends string>(
  label: string,
  choices: readonly Choice<Value>[],
): SettingsField<Value> {
  const { root, choose } = createSegments(label, choices, () => {})
  const inputs = [...root.querySelectorAll('input')]
  return {
    root: element('div', { class: 'field' }, element('strong', { text: label }), root),
    control: inputs[0]!,
    read: () => (inputs.find(({ checked }) => checked)?.value ?? '') as Value,
    write: choose,
    enable(enabled) {
      for (const input of inputs) setFlag(input, 'disabled', !enabled)
    },
  }
}

export interface OfferedField extends SettingsField<string> {
  /** The select's entries from now on, and how to call the chosen one while it isn't among them. */
  offer(entries: readonly HTMLElement[], missing?: string): void
}

/** A choice among what comes and goes: voices, devices, rewards. What is chosen stays an entry when it isn't offered. */
export function createOfferedField(label: string, { id, help }: FieldOptions = {}): OfferedField {
  const select = element('select', named(id))
  const missing = element('option', { text: 'Saved choice' })
  function write(value: string): void {
    if (select.value === value) return
    missing.remove()
    select.value = value
    if (select.value === value) return
    missing.value = value
    select.append(missing)
    select.value = value
  }
  return {
    root: createField(label, select, help),
    control: select,
    read: () => select.value,
    write,
    enable: (enabled) => setFlag(select, 'disabled', !enabled),
    offer(entries, words = 'Saved choice') {
      const { value } = select
      setText(missing, words)
      select.replaceChildren(...entries)
      write(value)
    },
  }
}

/** An empty field stands for no number (`NaN`). */
export interface NumberFieldOptions extends FieldOptions {
  least: number
  most: number
  /** Whole numbers when left out. */
  step?: 1 | 'any'
  /** The sentence for a number that is none, or out of bounds. */
  fault?: string
  /** Such a number is no fault: whoever saves it brings it within the bounds. */
  lenient?: boolean
}

export function createNumberField(label: string, options: NumberFieldOptions): SettingsField<number> {
  const { id, least, most, step = 1, help } = options
  const kind = step === 1 ? 'whole number' : 'number'
  const { fault = `${label}: choose a ${kind} from ${least} to ${most}.` } = options
  // A browser's own field for numbers takes "1.000" for 1, and "12,5" for 125.
  const input = element('input', {
    ...named(id),
    type: 'text',
    inputMode: step === 1 ? 'numeric' : 'decimal',
    autocomplete: 'off',
  })
  const thousands = step === 1 || most >= 1000
  const field = writtenField(label, input, {
    help,
    read: (text) => readNumber(text, thousands),
    write: (value) => writeNumber(value, thousands),
  })
  input.addEventListener('keydown', (event) => {
    const change = { ArrowUp: 1, ArrowDown: -1 }[event.key]
    if (!change || event.isComposing) return
    event.preventDefault()
    const next = Number(((field.read() || 0) + change).toFixed(3))
    enter(field, Math.min(most, Math.max(least, next)))
  })
  return {
    ...field,
    fault() {
      const value = field.read()
      const fits = value >= least && value <= most && (step === 'any' || Number.isInteger(value))
      return options.lenient || fits ? undefined : fault
    },
  }
}

export interface SliderFieldOptions extends FieldOptions {
  least: number
  most: number
  step: number
  /** Stands behind the number: "%", "s". Or what to say in place of the number. */
  unit: string | ((value: number) => string)
}

export function createSliderField(label: string, options: SliderFieldOptions): SettingsField<number> {
  const { id, least, most, step, unit, help } = options
  const input = element('input', {
    ...named(id),
    type: 'range',
    min: String(least),
    max: String(most),
    step: String(step),
  })
  const shown = element('output')
  const root = createField(label, input, help)
  root.classList.add('slider')
  root.append(shown)
  function tell(): void {
    setText(shown, typeof unit === 'string' ? `${input.value} ${unit}` : unit(Number(input.value)))
    input.setAttribute('aria-valuetext', shown.textContent)
  }
  input.addEventListener('input', tell)
  return {
    root,
    control: input,
    read: () => Number(input.value),
    write(value) {
      setValue(input, String(value))
      tell()
    },
    enable: (enabled) => setFlag(input, 'disabled', !enabled),
  }
}

function writtenField<Value>(
  label: string,
  input: Input,
  { help, read, write }: { help?: string; read(text: string): Value; write(value: Value): string },
): SettingsField<Value> {
  return {
    root: createField(label, input, help),
    control: input,
    read: () => read(input.value),
    write: (value) => setValue(input, write(value)),
    enable: (enabled) => setFlag(input, 'disabled', !enabled),
  }
}

const asWritten = { read: (text: string) => text, write: (text: string) => text }

export function createTextField(
  label: string,
  { help, ...properties }: Properties<'input'> & { help?: string } = {},
): SettingsField<string> {
  return writtenField(label, element('input', { type: 'text', ...properties }), { help, ...asWritten })
}

/** A sum as people write it: a number field would take "12,50" for 1250. */
export function createMoneyField(
  label: string,
  {
    least,
    most,
    fault = `${label}: choose a number from ${least} to ${most}.`,
    placeholder = '',
  }: Pick<NumberFieldOptions, 'least' | 'most' | 'fault'> & { placeholder?: string },
): SettingsField<number> {
  const input = element('input', { type: 'text', inputMode: 'decimal', autocomplete: 'off', placeholder })
  const field = writtenField(label, input, {
    read: readMoney,
    write: (sum) => (Number.isNaN(sum) ? '' : sum.toFixed(Number.isInteger(sum) ? 0 : 2)),
  })
  return {
    ...field,
    fault() {
      const sum = field.read()
      return sum >= least && sum <= most ? undefined : fault
    },
  }
}

export function createColourField(label: string, { id, help }: FieldOptions = {}): SettingsField<string> {
  return writtenField(label, element('input', { ...named(id), type: 'color' }), { help, ...asWritten })
}

/** One entry a line. Empty lines and what surrounds an entry are left out. */
export function createLinesField(
  label: string,
  { help, ...properties }: Properties<'textarea'> & { help?: string } = {},
): SettingsField<readonly string[]> {
  const trimmed = (text: string) => text.split(/[\r\n]+/).map((line) => line.trim())
  return writtenField(label, element('textarea', { rows: 4, spellcheck: false, ...properties }), {
    help,
    read: (text) => trimmed(text).filter(Boolean),
    write: (lines) => lines.join('\n'),
  })
}

export interface ListFieldOptions<Entry extends object> {
  /** The fields of one entry, made anew for each. */
  fields(): SettingsFields<Entry>
  /** What "Add" adds. */
  fresh(): Entry
  most: number
  /** "Add a reward" */
  add: string
  /** "Remove this reward" */
  remove: string
  /** Whether an entry has to stay. */
  keeps?(entry: Entry): boolean
}

interface ListRow<Entry> {
  fields: SettingsFields<Entry>
  root: HTMLElement
  removeButton: HTMLButtonElement
}

/** A list of entries with the same fields, one row each. */
export function createListField<Entry extends object>(
  label: string,
  { fields: createFields, fresh, most, add, remove, keeps = () => false }: ListFieldOptions<Entry>,
): SettingsField<readonly Entry[]> {
  const rows: ListRow<Entry>[] = []
  let enabled = true
  const list = element('ul', { class: 'rows', 'aria-label': label })
  const addButton = createButton(add, 'secondary', () => {
    write([...read(), fresh()])
    fieldsOf(rows.at(-1)!)[0]?.control.focus()
    tellOfEdit()
  })
  const root = element('div', { class: 'listField' }, list, addButton)

  const fieldsOf = ({ fields }: ListRow<Entry>) => Object.values(fields) as SettingsField<unknown>[]
  const tellOfEdit = () => root.dispatchEvent(new Event('change', { bubbles: true }))

  function read(): readonly Entry[] {
    return rows.map(({ fields }) => {
      const values = Object.entries(fields) as [string, SettingsField<unknown>][]
      return Object.fromEntries(values.map(([key, field]) => [key, field.read()])) as Entry
    })
  }

  function createRow(): ListRow<Entry> {
    const fields = createFields()
    const removeButton = createButton('Remove', 'quiet', () => removeRow(row), { 'aria-label': remove })
    const roots = (Object.values(fields) as SettingsField<unknown>[]).map((field) => field.root)
    const row: ListRow<Entry> = {
      fields,
      removeButton,
      root: element('li', { class: 'row' }, element('div', { class: 'fieldRow' }, ...roots), removeButton),
    }
    return row
  }

  function removeRow(row: ListRow<Entry>): void {
    const index = rows.indexOf(row)
    rows.splice(index, 1)
    row.root.remove()
    const next = rows[index] ?? rows.at(-1)
    ;(next?.removeButton ?? addButton).focus()
    enable(enabled)
    tellOfEdit()
  }

  /** Rows stay where they can, and with them the caret. */
  function write(entries: readonly Entry[]): void {
    while (rows.length > entries.length) rows.pop()!.root.remove()
    while (rows.length < entries.length) {
      const row = createRow()
      rows.push(row)
      list.append(row.root)
    }
    for (const [index, entry] of entries.entries()) {
      const { fields } = rows[index]!
      for (const key of Object.keys(fields) as (keyof Entry)[]) fields[key].write(entry[key])
    }
    enable(enabled)
  }

  function enable(on: boolean): void {
    enabled = on
    for (const [index, entry] of read().entries()) {
      const row = rows[index]!
      for (const field of fieldsOf(row)) field.enable(on)
      setFlag(row.removeButton, 'disabled', !on || keeps(entry))
    }
    setFlag(addButton, 'disabled', !on || rows.length >= most)
  }

  const faulty = () => rows.flatMap(fieldsOf).find((field) => field.fault?.())
  return {
    root,
    get control() {
      return faulty()?.control ?? addButton
    },
    read,
    write,
    enable,
    fault: () => faulty()?.fault?.(),
  }
}
