/*
 * Runs keepFocus on the test page's own document: a control is focused, then disabled, hidden or
 * removed, and after the observer has reported, the test checks where the focus stands. One
 * installation serves both tests, and the body isn't cleared between them.
 */
import { beforeAll, expect, test } from 'vitest'
import { element } from '../../page-tools/window/index.ts'
import { keepFocus } from './keep-focus.ts'

beforeAll(keepFocus)

/**
 * Mutation observers report in a microtask, before the timer fires, so keepFocus has handled the
 * changes by then.
 */
const settled = () => new Promise((done) => setTimeout(done))

test('a control that was disabled for its work has the focus again after it, unless somebody went on', async () => {
  const [save, other] = [element('button', { text: 'Save' }), element('button', { text: 'Other' })]
  document.body.append(save, other)

  async function work(meanwhile = () => {}) {
    save.focus()
    // The browser does it by itself; here, a disabled control would keep the focus.
    save.blur()
    save.disabled = true
    // Without this wait the observer would first run with the control enabled again, and would
    // never note it as waiting.
    await settled()
    meanwhile()
    save.disabled = false
    await settled()
    return document.activeElement
  }
  expect(await work()).toBe(save)
  expect(await work(() => other.focus())).toBe(other)
  expect(await work(() => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true })))).toBe(document.body)
})

test('who works with the keyboard goes on where a control was taken away', async () => {
  const done = (name: string) => element('button', { text: 'Done', 'aria-label': `Done: ${name}` })
  const row = (name: string) => element('li', {}, name, done(name))
  const list = element('ul', {}, row('Raid'), row('Question'))
  const clear = element('button', { text: 'Clear' })
  document.body.append(element('section', { class: 'card' }, element('h3', { text: 'Inbox' }), clear, list))

  async function lose(control: Element | null | undefined, takeAway: () => void) {
    ;(control as HTMLElement).focus()
    takeAway()
    await settled()
    return document.activeElement
  }
  const raid = list.firstElementChild!
  const drawnAnew = await lose(raid.lastElementChild, () => {
    raid.remove()
    list.prepend(row('Raid'))
  })
  expect(drawnAnew).toBe(list.firstElementChild!.lastElementChild)
  // Only Question is left, and its button has another name, so the row itself takes the focus.
  expect(await lose(drawnAnew, () => list.firstElementChild!.remove())).toBe(list.firstElementChild)
  // Hidden, not removed: the way leads from the button's parent to the card's heading.
  expect((await lose(clear, () => clear.toggleAttribute('hidden', true)))?.textContent).toBe('Inbox')
})
