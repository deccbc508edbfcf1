/*
 * Checks that a control gets the focus back after being disabled only if nobody focused or pressed
 * elsewhere meanwhile.
 */
import { beforeAll, expect, test } from 'vitest'
import { wait } from '../../core/wait.ts'
import { element } from '../../page-tools/window/index.ts'
import { keepFocus } from './keep-focus.ts'

beforeAll(keepFocus)

/**
 * A mutation observer hears of changes only after the running code has ended, so each change of
 * `disabled` needs a turn.
 */
const settled = () => wait(0)

test('a control that was disabled for its work has the focus again after it, unless somebody went on', async () => {
  const [save, other] = [element('button', { text: 'Save' }), element('button', { text: 'Other' })]
  document.body.append(save, other)

  async function work(meanwhile = () => {}) {
    save.focus()
    save.disabled = true
    await settled()
    // The browser takes the focus away by itself; here, a disabled control would keep it.
    other.focus()
    // Leaves the focus on the body, the one place from which `keepFocus` takes it back.
    other.blur()
    meanwhile()
    save.disabled = false
    await settled()
    return document.activeElement
  }
  expect(await work()).toBe(save)
  expect(await work(() => other.focus())).toBe(other)
  expect(await work(() => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true })))).toBe(document.body)
})
