/*
 * Runs the helper on a small page built in the test: a folded panel has to open, its control has
 * to take the focus, and the loader named on the window has to be called.
 */
import { expect, test, vi } from 'vitest'
import { focusConnectionControl } from './connection-control.ts'

test('unfolds, marks and focuses the control, and asks its pane for news', () => {
  document.body.innerHTML = `
    <button aria-controls="more" aria-expanded="false"></button>
    <div id="more" class="optionsPanel" hidden><button id="refreshKick"></button></div>`
  const loadKickConnection = vi.fn()
  Object.assign(window, { loadKickConnection })
  // No link is on the page, so the second selector is the one that counts.
  focusConnectionControl(['a[href]', '#refreshKick'], 'loadKickConnection')
  expect(document.activeElement?.id).toBe('refreshKick')
  expect(document.querySelector('#more')!.hasAttribute('hidden')).toBe(false)
  expect(document.querySelector('[aria-controls]')!.getAttribute('aria-expanded')).toBe('true')
  expect(loadKickConnection).toHaveBeenCalledOnce()
  // Neither this control nor this loader exists, so nothing is called and the focus stays put.
  focusConnectionControl(['#rumbleKey'], 'loadRumbleConnection')
  expect(document.activeElement?.id).toBe('refreshKick')
})
