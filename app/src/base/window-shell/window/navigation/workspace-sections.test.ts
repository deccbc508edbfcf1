/*
 * Builds a small sidebar, with one group nested in another, and checks the tabs that are made from
 * it: what they list, how a click is passed on, how they follow changes and what is left after
 * destroy. The sidebar is built anew before each test, and sections() adds the tabs to the page
 * and syncs them once, so each test starts from a drawn row.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../core/wait.ts'
import { createWorkspaceSections } from './workspace-sections.ts'

/**
 * Mutation observers report in a microtask, so they have run by the time this wait is over.
 */
const tick = () => wait(0)

beforeEach(() => {
  document.body.innerHTML = `<nav>
    <button data-nav-key="command" data-nav-page="true" title="Home"></button>
    <div data-sidebar-group="tavrin">
      <button data-nav-key="tavrin" title="Tavrin" aria-current="location"></button>
      <div class="navChildren">
        <button data-nav-key="tavrin-voice" title="Voice" aria-current="page"></button>
        <div data-sidebar-group="tavrin-more">
          <button data-nav-key="tavrin-more" data-nav-page="true" title="More"></button>
          <div class="navChildren"><button data-nav-key="tavrin-words" title="Words"></button></div>
        </div>
        <button data-nav-key="tavrin-off" title="Off" data-feature-hidden="true"></button>
      </div>
    </div>
  </nav>`
})

function sections(layoutChanged = vi.fn()) {
  const sidebar = document.querySelector('nav')!
  const made = createWorkspaceSections(sidebar, layoutChanged)
  document.body.append(made.root)
  made.sync()
  const buttons = () => [...made.root.querySelectorAll('button')]
  return { ...made, sidebar, buttons, layoutChanged, labels: () => buttons().map((button) => button.textContent) }
}

test('mirrors the open group, and a choice goes through the sidebar', () => {
  const { root, sidebar, buttons, labels } = sections()
  // The group's own button lacks data-nav-page and is left out, Words belongs to the nested group,
  // and Off is hidden by its feature.
  expect([root.hidden, labels()]).toEqual([false, ['Voice', 'More']])
  expect(buttons()[0]!.getAttribute('aria-current')).toBe('page')
  const pressed = vi.fn()
  sidebar.querySelector('[data-nav-key=tavrin-more]')!.addEventListener('click', pressed)
  buttons()[1]!.click()
  expect(pressed).toHaveBeenCalledOnce()
})

test('a nested group has a row of its own', () => {
  const { root, sidebar, sync, labels } = sections()
  sidebar.querySelector('[aria-current=page]')!.removeAttribute('aria-current')
  sidebar.querySelector('[data-nav-key=tavrin-words]')!.setAttribute('aria-current', 'page')
  // The observer does not watch aria-current, so a moved mark needs this call.
  sync()
  // The first two labels are the outer row. The nested group's own button is a page, so More also
  // opens the second row, before Words.
  expect([root.childElementCount, labels()]).toEqual([2, ['Voice', 'More', 'More', 'Words']])
  expect(root.querySelector('.containsCurrent')?.textContent).toBe('More')
  expect(sidebar.querySelector('.workspaceActive')!.getAttribute('data-sidebar-group')).toBe('tavrin')
})

test('follows the sidebar once a turn, until it is destroyed', async () => {
  const { sidebar, labels, layoutChanged, destroy } = sections()
  // The first sync has already reported a layout change, which must not be counted here.
  layoutChanged.mockClear()
  const off = sidebar.querySelector<HTMLElement>('[data-nav-key=tavrin-off]')!
  // The last change, number 9, sets the value to false, so Off ends up shown. All ten reach the
  // observer as one batch and cause one redraw.
  for (let change = 0; change < 10; change += 1) off.dataset.featureHidden = String(change % 2 === 0)
  await tick()
  expect([layoutChanged.mock.calls.length, labels()]).toEqual([1, ['Voice', 'More', 'Off']])
  destroy()
  off.dataset.featureHidden = 'true'
  await tick()
  expect(layoutChanged).toHaveBeenCalledOnce()
  expect(document.querySelector('.workspaceActive, .creatorNavigationShell')).toBeNull()
})

test('arrow keys move the focus and open nothing', () => {
  const { root, sidebar, buttons } = sections()
  const pressed = vi.fn()
  sidebar.addEventListener('click', pressed)
  const press = (key: string) => root.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }))
  press('ArrowRight')
  expect(document.activeElement).toBe(buttons()[1])
  // There are two tabs, so a further step to the right wraps round to the first.
  press('ArrowRight')
  expect(document.activeElement).toBe(buttons()[0])
  press('ArrowLeft')
  expect(document.activeElement).toBe(buttons()[1])
  expect(pressed).not.toHaveBeenCalled()
})
