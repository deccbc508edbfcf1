/*
 * Checks the pins from three sides: which saved values count, how the row and the chooser work
 * together, and where a press leads. The first tests run on a storage in memory, whose writes can
 * be made to fail, and on a creator that can be swapped midway. The drawer is tried with plain
 * nodes, and the last test mounts the whole feature in a fake window with only the parts it needs.
 */
import { expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { featureLibrary } from '../../../guide/feature-library/feature-library.ts'
import { fakeLiveScreen } from '../../live-screen/window/fake-live-screen.ts'
import { liveWidgetPins, shownWidgetPins } from '../widget-pins.ts'
import { mountPinnedWidgets } from './index.ts'
import { PinRow } from './pin-row.ts'
import { LiveWidgetDrawer } from './widget-drawer.ts'

const key = 'qiv-live-widgets-v1:ann'

// `inForce` is what `liveWidgetPins` answers, `shown` what `shownWidgetPins` leaves of it. They
// differ only where no list is saved: the four stream tools are in force then but not shown. An
// object isn't an array, so damage counts as nothing saved.
test.each<[string, unknown, inForce: string[], shown: string[]]>([
  ['nothing saved', undefined, ['shared-poll', 'game-queue', 'subathon', 'giveaway-reveal'], []],
  ['an empty choice', [], [], []],
  ['damage', { 0: 'chat' }, ['shared-poll', 'game-queue', 'subathon', 'giveaway-reveal'], []],
  ['a tool that was chosen', ['subathon', 'chat'], ['subathon', 'chat'], ['subathon', 'chat']],
  [
    'repeats, features and strangers',
    ['chat', 'chat', 'studio', 'nothing', 4, 'goal'],
    ['chat', 'goal'],
    ['chat', 'goal'],
  ],
])('with %s the right shortcuts are there', (_, saved, inForce, shown) => {
  const storage = memoryStorage()
  if (saved !== undefined) storage.write(key, saved)
  expect(liveWidgetPins(storage, 'ann', featureLibrary)).toEqual(inForce)
  expect(shownWidgetPins(storage, 'ann', featureLibrary)).toEqual(shown)
  // The key holds the creator's id, so what 'ann' saved doesn't reach 'ben'.
  expect(shownWidgetPins(storage, 'ben', featureLibrary)).toEqual([])
})

function openRow() {
  // Each chooser adds its dialog to the body and leaves it there; without this, `#pinChooser`
  // would find the one from an earlier test.
  document.body.replaceChildren()
  const storage = memoryStorage()
  // Row and chooser read the creator through a function, so changing this object connects somebody
  // else under an open dialog.
  const now = { creator: 'ann' }
  const open = vi.fn()
  const row = new PinRow({ items: featureLibrary, storage, creator: () => now.creator, open })
  document.body.append(row.root)
  const chooser = () => document.querySelector<HTMLDialogElement>('#pinChooser')!
  const press = (label: string) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click()
  const tick = (name: string) =>
    [...chooser().querySelectorAll('label')]
      .find(({ textContent }) => textContent === name)!
      .querySelector('input')!
      .click()
  // Only pins carry `data-widget`, so the sentence for an empty row isn't counted.
  const pins = () => [...row.root.querySelectorAll('[data-widget]')].map(({ textContent }) => textContent)
  return { storage, now, open, row, chooser, press, tick, pins }
}

test('six widgets at most are chosen, and stand in the row at once', () => {
  const { chooser, press, tick, pins, storage, open } = openRow()
  press('Customize')
  // Seven names, one more than fits: the tick on 'Alerts' is refused, and the first six are saved
  // in this order.
  const names = ['Live chat', 'Countdown', 'Ending credits', 'Scene banner', 'Sponsors', 'Charity', 'Alerts']
  for (const name of names) tick(name)
  expect(chooser().textContent).toContain('Six widgets are already pinned.')
  press('Save')
  expect([chooser().open, pins()]).toEqual([false, names.slice(0, 6)])
  expect(storage.read(key)).toHaveLength(6)
  document.querySelector<HTMLElement>('[data-widget=countdown]')!.click()
  expect(open.mock.calls[0]![0].id).toBe('countdown')
})

test('pins that can’t be saved leave the old ones, and another creator’s are never written', () => {
  const { storage, now, row, chooser, press, tick, pins } = openRow()
  press('Customize')
  tick('Countdown')
  // Makes the write fail: the dialog has to stay open and the row empty.
  storage.full = true
  press('Save')
  expect([chooser().open, pins()]).toEqual([true, []])
  storage.full = false
  // The dialog still holds the draft of 'ann'. Saving it now closes the dialog, but neither
  // creator's key may have been written.
  now.creator = 'ben'
  row.refresh()
  press('Save')
  expect([chooser().open, storage.read(key), storage.read('qiv-live-widgets-v1:ben')]).toEqual([
    false,
    undefined,
    undefined,
  ])
})

test('settings that are shown over the Live screen go home before the next ones come', () => {
  document.body.innerHTML = '<div id="home"><p id="a"></p><p id="b"></p></div>'
  const drawer = new LiveWidgetDrawer()
  const node = (id: string) => document.getElementById(id)!
  // Showing the second node has to bring the first one home without a `close` in between.
  drawer.show('A', node('a'))
  drawer.show('B', node('b'))
  expect([node('a').parentElement?.id, node('b').closest('dialog')?.id]).toEqual(['home', 'liveWidgetDrawer'])
  drawer.close()
  // Both are back, and in their old order.
  expect([...node('home').children].map(({ id }) => id)).toEqual(['a', 'b'])
})

test('a shortcut leads to a widget’s own card, to its page, or to its place in the project', () => {
  const { shell, push } = openFakeWindow()
  const storage = memoryStorage()
  storage.write(key, ['alerts', 'monthly-standings', 'sponsors', 'chat'])
  const openWidget = vi.fn()
  const card = document.createElement('section')
  document.body.append(card)
  // Only 'chat' has a card. For the others `inspector` answers nothing, so no drawer opens and
  // they go on to a page or the editor.
  const widgets = { inspector() {}, find: (id: string) => (id === 'chat' ? { card: () => card } : undefined) }
  const parts = { live: fakeLiveScreen(shell), tools: {}, editing: { onChange() {} }, widgets }
  // The parts are incomplete, hence the cast. `tools` can be empty because none of these four pins
  // is a stream tool.
  mountPinnedWidgets(shell, { ...parts, editor: { openWidget }, storage } as never)
  // The only widget page that is provided here, so 'sponsors' gets a route and doesn't reach
  // `openWidget`.
  shell.navigation.provide('widget-sponsors', { panel: 'localPanel' })
  push({ paired: true, creatorId: 'ann' })
  for (const id of ['alerts', 'monthly-standings', 'sponsors']) {
    document.querySelector<HTMLElement>(`[data-widget=${id}]`)!.click()
  }
  // The editor is given the name of the canvas box, not the widget's id: 'alerts' becomes 'alert'.
  expect(openWidget.mock.calls).toEqual([['alert'], ['monthly']])
  expect(shell.navigation.route).toBe('widget-sponsors')
  document.querySelector<HTMLElement>('[data-widget=chat]')!.click()
  // The card itself is moved into the open drawer, not a copy of it.
  expect(card.closest('dialog')?.open).toBe(true)
})
