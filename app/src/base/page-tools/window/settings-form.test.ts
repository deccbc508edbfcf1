/*
 * Drives a settings form, built from real fields and a mocked `save`, through the events a creator
 * would cause, then checks number and money fields by themselves. A test opens the form, hands it
 * a creator's settings with `form.update`, edits a field or presses a button, lets pending
 * promises settle, and looks at the fields, the status line and the calls of `save`. Buttons and
 * the status line are looked up in the whole document, so the body has to be emptied before each
 * test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../core/wait.ts'
import {
  createListField,
  createMoneyField,
  createNumberField,
  createTextField,
  createToggleField,
} from './settings-fields.ts'
import { createSettingsForm } from './settings-form.ts'

interface Goal {
  title: string
  target: number
  shown: boolean
  steps: readonly { name: string }[]
}

const goal: Goal = { title: 'New chair', target: 50, shown: true, steps: [{ name: 'Half' }] }
const ann = { creator: 'ann', settings: goal }

beforeEach(() => document.body.replaceChildren())
const settled = () => wait(0)

/**
 * Without a button, edits are saved by themselves. With one, they wait for a press.
 */
function opened(button?: { label: string }) {
  const fields = {
    title: createTextField('Title'),
    target: createNumberField('Target', { least: 1, most: 100 }),
    shown: createToggleField('Show it'),
    steps: createListField<{ name: string }>('Steps', {
      fields: () => ({ name: createTextField('Step') }),
      fresh: () => ({ name: '' }),
      most: 2,
      add: 'Add a step',
      remove: 'Remove this step',
    }),
  }
  // Answers `undefined` unless a test queues something else for one call. The typed parameters let
  // the expectations name settings, creator and edits.
  const save = vi.fn(
    async (_settings: Goal, _creator: string, _edits: Partial<Goal>): Promise<Partial<Goal> | undefined> => undefined,
  )
  const texts = { unpaired: 'Connect first.', offline: 'Offline.', saved: 'Saved.', notSaved: 'Not saved.' }
  const form = createSettingsForm<Goal>({ fields, texts, save, ...(button && { button }) })
  document.body.append(...Object.values(fields).map(({ root }) => root), form.foot)
  const enter = (key: 'title' | 'target', value: string | number) => {
    const control = fields[key].control as HTMLInputElement
    control.value = String(value)
    // This event doesn't bubble: a listener further up hears it only in the capture phase.
    control.dispatchEvent(new Event('change'))
  }
  // Takes the first button with exactly this text, so "Remove" means the first row's. A disabled
  // button ignores the click.
  const press = async (label: string) => {
    ;[...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click()
    await settled()
  }
  const said = () => document.querySelector('.statusLine')!.textContent
  return { form, fields, save, enter, press, said }
}

test('an edit is saved by itself, and taken back when it is refused', async () => {
  const { form, fields, save, enter, said } = opened()
  form.update(ann)
  enter('title', 'New desk')
  await settled()
  expect(save).toHaveBeenLastCalledWith({ ...goal, title: 'New desk' }, 'ann', { title: 'New desk' })
  // Applies to the next call only: "Third" is refused, while the target of 60 goes through in a
  // call of its own. The refusal still stands in the status line afterwards.
  save.mockRejectedValueOnce(new Error('Too many goals.'))
  enter('title', 'Third')
  enter('target', 60)
  await settled()
  expect([fields.title.read(), fields.target.read(), said()]).toEqual(['New desk', 60, 'Too many goals.'])
  // 500 is above the most of 100, so no fourth call is made. Once the field is left, the saved 60
  // is back and the sentence says why.
  enter('target', 500)
  fields.target.control.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  expect([save.mock.calls.length, fields.target.read(), said()]).toEqual([
    3,
    60,
    'Target: choose a whole number from 1 to 100.',
  ])
})

test('what comes meanwhile fills the fields that nobody edits', () => {
  const { form, fields, enter, said } = opened({ label: 'Save' })
  form.update({ creator: 'ann', settings: undefined })
  expect(said()).toBe('Loading…')
  form.update(ann)
  enter('title', 'New desk')
  // The edited title outlasts the update, while the untouched target takes the new 70.
  form.update({ ...ann, settings: { ...goal, title: 'Chair', target: 70 } })
  expect([fields.title.read(), fields.target.read(), said()]).toEqual(['New desk', 70, 'You have unsaved changes.'])
  // Another subject drops the unsaved edit, even for the same creator.
  form.update({ ...ann, subject: 'another goal', settings: { ...goal, title: 'Chair' } })
  expect([fields.title.read(), said()]).toEqual(['Chair', ''])
})

test('what one creator has saved is gone before the settings of the next have loaded', () => {
  const { form, fields } = opened()
  form.update(ann)
  form.update({ creator: 'ben', settings: undefined })
  expect([fields.title.read(), fields.shown.read(), fields.steps.read()]).toEqual(['', false, []])
})

test('a value that was changed on the way shows as it was saved', async () => {
  const { form, fields, save, enter, press, said } = opened({ label: 'Save' })
  form.update(ann)
  enter('title', '  New desk ')
  save.mockImplementationOnce(async () => ({ title: 'New desk' }))
  await press('Save')
  expect([fields.title.read(), said()]).toEqual(['New desk', 'Saved.'])
  // Enter in a text field saves too, without an edit since the last save: the second call.
  fields.title.control.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  expect(save).toHaveBeenCalledTimes(2)
})

test.each([
  ['before the failure is told', true],
  ['some time after it', false],
])('a save whose answer got lost counts as saved once its value is in force, %s', async (_, early) => {
  const { form, save, enter, press, said } = opened({ label: 'Save' })
  form.update(ann)
  enter('title', 'New desk')
  const late = Promise.withResolvers<undefined>()
  save.mockReturnValueOnce(late.promise)
  await press('Save')
  const arrive = () => form.update({ ...ann, settings: { ...goal, title: 'New desk' } })
  if (early) arrive()
  // A timeout leaves open whether the save got through. Only settings that hold the new title
  // settle it, whether they arrive before the failure or after.
  late.reject(new DOMException('The operation was aborted due to timeout', 'TimeoutError'))
  await settled()
  expect(said()).toMatch(early ? 'Saved.' : 'nobody knows yet')
  arrive()
  expect(said()).toBe('Saved.')
})

test('an unanswered save holds up nobody but its creator', async () => {
  const { form, save, enter, press } = opened({ label: 'Save' })
  form.update(ann)
  enter('title', 'New desk')
  // Never settles, so ann's second press must not start another save.
  save.mockReturnValueOnce(new Promise(() => {}))
  await press('Save')
  await press('Save')
  expect(save).toHaveBeenCalledTimes(1)
  form.update({ ...ann, creator: 'ben' })
  await press('Save')
  // Ben's save carries no edits: ann's unsaved title stays behind with her.
  expect(save).toHaveBeenLastCalledWith(goal, 'ben', {})
})

test('a refusal is told to its creator, whatever the form serves by then', async () => {
  const { form, save, enter, said } = opened()
  form.update(ann)
  const late = Promise.withResolvers<undefined>()
  save.mockReturnValueOnce(late.promise)
  enter('title', 'New desk')
  form.update({ ...ann, subject: 'another goal' })
  late.reject(new Error('The first goal is full.'))
  await settled()
  expect(said()).toBe('The first goal is full.')
  form.update({ ...ann, creator: 'ben' })
  expect(said()).toBe('')
})

test('rows are added and removed within their bounds, and saved with the rest', async () => {
  const { form, save, press } = opened({ label: 'Save' })
  form.update(ann)
  await press('Add a step')
  // The list starts with one step and holds two at most, so this second press finds the button
  // disabled.
  await press('Add a step')
  const second = [...document.querySelectorAll('li input')][1] as HTMLInputElement
  // No event is sent for this value. It is saved all the same, because a list is read from all its
  // rows at once.
  second.value = 'Done'
  await press('Remove')
  await press('Save')
  expect(save).toHaveBeenLastCalledWith(expect.anything(), 'ann', { steps: [{ name: 'Done' }] })
})

test('a number is read as people write it, and the arrow keys change it by one', () => {
  const field = createNumberField('Target', { least: 1, most: 1500 })
  const control = field.control as HTMLInputElement
  const changed = vi.fn()
  field.root.addEventListener('change', changed)
  control.value = '1.000'
  expect([field.read(), field.fault?.()]).toEqual([1000, undefined])
  control.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }))
  expect([control.value, changed.mock.calls.length]).toEqual(['1001', 1])
  // In turn: not whole, read as 2000 and so above 1500, and twice no number, which fails every
  // comparison with the bounds.
  for (const wrong of ['12,5', '2.000', '', 'ten']) {
    control.value = wrong
    expect(field.fault?.()).toBe('Target: choose a whole number from 1 to 1500.')
  }
})

// A lone comma before three digits groups thousands, before two it marks decimals. What can't be
// read as a sum gives `NaN`.
test.each([
  ['12,50', 12.5],
  ['12.5', 12.5],
  ['1,250', 1250],
  ['1.250,00', 1250],
  ['€ 1 000', 1000],
  ['0.005', Number.NaN],
  ['-5', Number.NaN],
  ['', Number.NaN],
])('a sum of money is read as it is written: %s', (written, sum) => {
  const field = createMoneyField('Amount', { least: 0.01, most: 1_000_000 })
  const control = field.control as HTMLInputElement
  control.value = written
  expect(field.read()).toBe(sum)
  expect(field.fault?.()).toEqual(Number.isNaN(sum) ? 'Amount: choose a number from 0.01 to 1000000.' : undefined)
  // Writing rounds to two decimals, so 33.333 becomes "33.33" and is read back as that.
  field.write(33.333)
  expect(field.read()).toBe(33.33)
})
