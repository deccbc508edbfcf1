/*
 * Works a menu through its button, its methods and the Escape key, and counts the opening events
 * that reach its panel.
 */
import { expect, test, vi } from 'vitest'
import { createOptionsMenu, optionsOpenedEvent } from './options-menu.ts'

function menu() {
  const created = createOptionsMenu(document, 'Message options', 'chatManualActions')
  const opened = vi.fn()
  created.panel.addEventListener(optionsOpenedEvent, opened)
  document.body.replaceChildren(created.root)
  return { ...created, created, opened }
}

test('tells its panel of each change from closed to open', () => {
  const { button, panel, created, opened } = menu()
  expect(panel.hidden).toBe(true)
  button.click()
  // The panel is already shown, so this changes nothing and sends no second event.
  created.open()
  expect(opened).toHaveBeenCalledTimes(1)
  expect(button.getAttribute('aria-expanded')).toBe('true')
  expect(created.isOpen).toBe(true)
  button.click()
  expect(created.isOpen).toBe(false)
  expect(button.getAttribute('aria-expanded')).toBe('false')
  expect(opened).toHaveBeenCalledTimes(1)
})

test('Escape closes an open menu and leaves a closed one to others', () => {
  const { button, panel, created } = menu()
  const choice = panel.appendChild(document.createElement('button'))
  const heard = vi.fn()
  // The body is above the menu's root, so it hears only the keys that the menu doesn't stop.
  document.body.addEventListener('keydown', heard)
  const pressEscape = () => choice.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  created.open()
  choice.focus()
  pressEscape()
  expect(created.isOpen).toBe(false)
  // The focused choice is hidden with the panel, so the focus goes back to the toggle.
  expect(document.activeElement).toBe(button)
  expect(heard).not.toHaveBeenCalled()
  pressEscape()
  expect(heard).toHaveBeenCalledTimes(1)
  // The body outlives the test, and replacing its children wouldn't take this listener away.
  document.body.removeEventListener('keydown', heard)
})
