/*
 * Types into form fields bound to a real `Editing` and checks what reaches the project, what undo
 * takes back and what a refused value leaves behind. The store stub answers each load and save
 * with one config. A form's update function runs first, as it draws the fields.
 */
import { expect, test, vi } from 'vitest'
import { createNumberField } from '../../../base/page-tools/window/index.ts'
import { Editing } from '../editing.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../overlay-studio-config.ts'
import { projectLayout } from '../project-layout.ts'
import { createEditingForm, createLayoutForm } from './layout-form.ts'

async function openEditing(config: OverlayStudioConfig): Promise<Editing> {
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  editing.creatorChanged('ann')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  return editing
}

test('a sum that is typed again holds in both formats, where an older file has another one in each', async () => {
  const wide = { goalLabel: 'New chair', goalCurrent: 180, goalTarget: 200 }
  const tall = { ...wide, goalCurrent: 40 }
  const scenes = [{ id: 'live', ...wide, theme: 'neon', formatLayouts: { portrait: { ...tall, theme: 'minimal' } } }]
  const editing = await openEditing(normalizeOverlayStudioConfig({ scenes }))
  const inPortrait = () => projectLayout(editing.config, 'live', 'portrait')
  const reached = createNumberField('Reached', { least: 0, most: 1000 })
  const update = createLayoutForm<{ goalCurrent: number }>(editing, {
    fields: { goalCurrent: reached },
    read: ({ goalCurrent }) => ({ goalCurrent }),
    write: (edits) => edits,
  })
  update()
  const { theme } = inPortrait()
  // A change of something else doesn't decide which sum is right.
  editing.change((layout) => ({ ...layout, chatEnabled: !layout.chatEnabled }))
  expect(inPortrait()).toMatchObject(tall)
  // The field still has the 180 drawn from the open layout, so the event alone sends that sum to
  // both formats: portrait goes from 40 to 180 and keeps its theme. It must bubble, since the form
  // listens on the field's root.
  reached.control.dispatchEvent(new Event('input', { bubbles: true }))
  expect(inPortrait()).toMatchObject({ ...wide, theme })
  editing.undo()
  expect(inPortrait()).toMatchObject(tall)
})

test('a field says why it doesn’t take a value, until it gets another or shows something else', async () => {
  const editing = await openEditing(normalizeOverlayStudioConfig({}))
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
  // The input event passes nothing on while the field has a fault; the change event then gives the
  // reason and draws 20 again. The reason outlasts that drawing because the value read is still
  // 20.
  expect(type('140')).toEqual([20, '20', why])
  expect(type('30')).toEqual([30, '30', undefined])
  expect(type('')).toEqual([30, '30', why])
  // The last refusal was noted beside 30, so reading 50 counts as showing something else and
  // clears it.
  place.left = 50
  update()
  expect(left.root.querySelector('[role=status]:not([hidden])')).toBeNull()
  // Whoever leaves the field by a press beside the item has nothing chosen by then.
  chosen = false
  // With nothing to read, the form draws nothing, yet the edit still goes out.
  expect(type('60')).toEqual([60, '60', undefined])
})
