/*
 * Drives the real shell in a fake window and reads the outcome from the document, never from the
 * shell's own state. Each test starts in a new window with three routes and `command` open. Routes
 * change by a click on a switch or by a direct call, and `workspace()` then gathers every visible
 * sign, so one comparison catches a sign that was left behind.
 */
import { beforeEach, expect, test } from 'vitest'
import { type FakeWindow, openFakeWindow } from './fake-window.ts'

let window: FakeWindow

beforeEach(() => {
  window = openFakeWindow()
  const { navigation } = window.shell
  for (const route of ['command', 'live', 'broadcast']) navigation.provide(route, { panel: 'localPanel' })
  navigation.openSidebarRoute('command')
})

/**
 * The text must match exactly. A missing button throws here instead of letting the test go on
 * without a click.
 */
const choose = (switcher: string, name: string) =>
  [...document.querySelectorAll<HTMLElement>(`#${switcher} button`)].find((one) => one.textContent === name)!.click()

/** What says which workspace is open: the shell, both switches, and the name in the header with the release's badge. */
function workspace() {
  return {
    studio: document.body.classList.contains('broadcastStudio'),
    pressed: [...document.querySelectorAll('.workspaceChoice[aria-pressed="true"]')].map((one) => one.textContent),
    name: document.querySelector('.brand h1:has(+ #betaBadge)')!.textContent,
    shown: [...document.querySelectorAll('.brand h1')].filter((one) => !one.closest('[hidden]')).length,
  }
}

/**
 * Two names are pressed because both switches are set on every route, the hidden one too.
 */
const tavrin = { studio: false, pressed: ['Tavrin', 'Tavrin'], name: 'QIV Tavrin', shown: 1 }
const studio = { studio: true, pressed: ['Broadcast Studio', 'Broadcast Studio'], name: 'Broadcast Studio', shown: 1 }

test('the switch leads into the studio, and back to the page that was open', () => {
  const { navigation } = window.shell
  expect(workspace()).toEqual(tavrin)
  // The way back starts out as `command`, so only another page proves that the shell remembered
  // it.
  navigation.openSidebarRoute('live')
  choose('workspaceSwitcher', 'Broadcast Studio')
  expect([navigation.route, workspace()]).toEqual(['broadcast', studio])
  choose('studioWorkspaceSwitcher', 'Tavrin')
  expect([navigation.route, workspace()]).toEqual(['live', tavrin])
})

test('a link leads in and out as the switch does', () => {
  const { navigation } = window.shell
  navigation.openSidebarRoute('broadcast')
  expect(workspace()).toEqual(studio)
  navigation.openSidebarRoute('command')
  expect(workspace()).toEqual(tavrin)
})

test('nobody is led into the studio before this computer is connected', () => {
  const switcher = document.querySelector<HTMLElement>('#workspaceSwitcher')!
  window.push({ paired: false })
  expect(switcher.hidden).toBe(true)
  window.push({ paired: true, creatorId: 'nina' })
  expect(switcher.hidden).toBe(false)
})
