import { expect, test, vi } from 'vitest'
import { createNumberField } from '../../../base/page-tools/window/index.ts'
import { Editing } from '../editing.ts'
import { normalizeOverlayStudioConfig } from '../overlay-studio-config.ts'
import { createEditingForm } from './layout-form.ts'

test('a field says why it doesn’t take a value, until it gets another or shows something else', async () => {
  const config = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const place = { left: 20 }
  let chosen = true
  const left = createNumberField('From left %', { least: 0, most: 100 })
  const update = createEditingForm(editing, {
    fields: { left },
    read: () => (chosen ? { ...place } : undefined),
    edit: (edits) => void Object.assign(place, edits),
  })
  update()
  const input = left.control as HTMLInputElement
  function type(value: string): unknown[] {
    input.value = value
    for (const event of ['input', 'change']) input.dispatchEvent(new Event(event, { bubbles: true }))
    return [place.left, input.value, left.root.querySelector('[role=status]:not([hidden])')?.textContent]
  }
  const why = 'From left %: choose a whole number from 0 to 100.'
  expect(type('140')).toEqual([20, '20', why])
  expect(type('30')).toEqual([30, '30', undefined])
  expect(type('')).toEqual([30, '30', why])
  place.left = 50
  update()
  expect(left.root.querySelector('[role=status]:not([hidden])')).toBeNull()
  // Whoever leaves the field by a press beside the item has nothing chosen by then.
  chosen = false
  expect(type('60')).toEqual([60, '60', undefined])
})
