/*
 * Checks the Home shortcuts from stored list to button: which pins are accepted, how the open page
 * is pinned and unpinned, and what is shown when a feature is off or saving fails. tools() builds
 * the pins on a fake shell whose route and creator a test can change by hand, and draws them once.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { pageStorage } from '../../../page-tools/window/page-storage.ts'
import { createPinnedTools } from './pinned-tools.ts'

/**
 * The slash in the creator's name is encoded in the key, and each creator has a list of their own.
 */
const KEY = 'qiv-pinned-tools-v1:creator%2Fone'

beforeEach(() => {
  localStorage.clear()
  document.body.innerHTML = `
    <nav>
      <button data-nav-key="command" title="Home"></button>
      <button data-nav-key="admin-support" title="Support"></button>
      <button data-nav-key="live" title="Live"></button>
      <button data-nav-key="charity" title="Charity"></button>
    </nav>`
})

function tools(storage = pageStorage()) {
  const shell = {
    status: { creator: 'creator/one' },
    navigation: { route: 'live', openSidebarRoute: vi.fn(), onRoute: vi.fn() },
    frame: { announce: vi.fn() },
  }
  const created = createPinnedTools({
    // Only what the pins use of the shell.
    shell: shell as never,
    sidebar: document.querySelector('nav')!,
    // A route without a task label takes the title of its sidebar button.
    taskLabel: (route) => (route === 'charity' ? 'Charity stream' : undefined),
    storage,
  })
  document.body.append(created.root)
  created.renderPinnedTools()
  const shortcuts = () => [...document.querySelectorAll<HTMLButtonElement>('.commandQuickGrid button')]
  return { ...created, shell, shortcuts, labels: () => shortcuts().map((shortcut) => shortcut.textContent) }
}

const section = () => document.querySelector('section')!

test('keeps only stored routes that the sidebar has and Home may hold', () => {
  // Of the seven, the repeated live, the number and the route without a button fall away, and so
  // do Home itself and the support page, though both have buttons.
  localStorage.setItem(KEY, JSON.stringify(['live', 'live', 'command', 'admin-support', 7, 'gone', 'charity']))
  const { pinnedTools, labels, shortcuts, shell } = tools()
  expect(pinnedTools()).toEqual(['live', 'charity'])
  expect(labels()).toEqual(['Live', 'Charity stream'])
  shortcuts()[1]?.click()
  expect(shell.navigation.openSidebarRoute).toHaveBeenCalledWith('charity')
  // The list is read for the present creator at each call, so no pins carry over.
  shell.status.creator = 'another'
  expect(pinnedTools()).toEqual([])
})

test('pins and unpins the open page', () => {
  const { pinHomeButton, labels, shell, renderPinnedTools } = tools()
  expect(section().hidden).toBe(true)
  pinHomeButton.click()
  expect([pinHomeButton.textContent, labels()]).toEqual(['Unpin from Home', ['Live']])
  expect(shell.frame.announce).toHaveBeenCalledWith('Home shortcuts updated.')
  pinHomeButton.click()
  expect([pinHomeButton.textContent, section().hidden]).toEqual(['Pin to Home', true])
  shell.navigation.route = 'admin-support'
  // onRoute is a mock here, so the change of route has to be followed by a draw by hand.
  renderPinnedTools()
  expect(pinHomeButton.hidden).toBe(true)
})

test('a switched-off feature keeps its pin without a shortcut', () => {
  localStorage.setItem(KEY, '["charity"]')
  document.querySelector<HTMLElement>('[data-nav-key=charity]')!.dataset.featureHidden = 'true'
  const { pinnedTools, labels } = tools()
  // The pin still counts, so the section stays visible and shows its hint in place of shortcuts.
  expect([pinnedTools(), labels(), section().hidden]).toEqual([['charity'], [], false])
  expect(section().textContent).toContain('Open a tool and choose “Pin to Home” to add a shortcut.')
})

test('says when a pin could not be kept', () => {
  const refuse = () => {
    throw new Error('The disk is full.')
  }
  // Reading works and gives one pin; writing throws.
  const refused = { getItem: () => '["charity"]', setItem: refuse }
  const { pinHomeButton, shell, labels } = tools(pageStorage(() => refused))
  pinHomeButton.click()
  expect(shell.frame.announce).toHaveBeenCalledWith('Could not save Home shortcuts. Existing pins are preserved.')
  // The open page, live, was not added, as the new list could not be stored.
  expect(labels()).toEqual(['Charity stream'])
})
