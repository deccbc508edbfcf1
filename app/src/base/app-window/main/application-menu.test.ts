import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { MenuItemConstructorOptions } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installApplicationMenu } from './application-menu.ts'
import { createFakeShell, serviceOrigin } from './fake-shell.ts'

let folder: string
let shell: ReturnType<typeof createFakeShell>

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-menu-'))
  shell = createFakeShell(folder)
  installApplicationMenu(shell.core, {
    async checkForUpdates() {},
    async returnToStable() {
      throw new Error('Stable installers are currently available for Windows only.')
    },
  })
})
afterEach(() => rm(folder, { recursive: true }))

const entriesOf = ({ submenu }: MenuItemConstructorOptions) => submenu as MenuItemConstructorOptions[]

function press(label: string): void {
  const entry = shell.menu.flatMap(entriesOf).find((one) => one.label === label)!
  const click = entry.click as () => void
  click()
}

async function dialogs(count: number) {
  await vi.waitFor(() => expect(shell.dialogs).toHaveLength(count))
  return shell.dialogs
}

test('holds these commands', () => {
  const words = shell.menu.map((menu) => [menu.label, ...entriesOf(menu).map((one) => one.label ?? one.role ?? '—')])
  expect(words.map((menu) => menu.join(' | '))).toEqual([
    'File | close | — | Quit QIV Tavrin',
    'Edit | undo | redo | — | cut | copy | paste | selectAll',
    'View | reload | forceReload | — | resetZoom | zoomIn | zoomOut | — | togglefullscreen',
    'Window | minimize | close',
    'Help | Check for Updates… | Return to Stable… | QIV Discord | — | About QIV Tavrin & Legal…',
  ])
})

test('says why there is no way back to stable', async () => {
  press('Return to Stable…')
  expect(await dialogs(1)).toMatchObject([
    {
      type: 'error',
      message: 'Could not prepare the stable release.',
      detail: 'Stable installers are currently available for Windows only.',
    },
  ])
})

test.each([
  ['stable', 'QIV Tavrin 1.0.0'],
  ['beta', 'QIV Tavrin 1.0.0 · Beta'],
] as const)('names a %s release "%s"', async (channel, message) => {
  shell.core.status.provide({ installedReleaseChannel: () => channel })
  press('About QIV Tavrin & Legal…')
  expect(await dialogs(1)).toMatchObject([{ message, defaultId: 0, cancelId: 0 }])
  expect(shell.opened).toEqual([])
})

test('opens the terms in the browser, and says so when that fails', async () => {
  shell.state.answer = 1
  press('About QIV Tavrin & Legal…')
  await vi.waitFor(() => expect(shell.opened).toEqual([`${serviceOrigin}/terms`]))
  shell.state.browser = false
  press('About QIV Tavrin & Legal…')
  expect((await dialogs(3))[2]).toMatchObject({ type: 'error', title: 'Terms & Ownership' })
})

test('shows the licence as it is, and says so when it is missing', async () => {
  shell.state.answer = 2
  press('About QIV Tavrin & Legal…')
  expect((await dialogs(2))[1]).toMatchObject({ type: 'error' })
  await writeFile(join(folder, 'LICENSE.txt'), 'You may stream.\n')
  press('About QIV Tavrin & Legal…')
  expect((await dialogs(4))[3]).toMatchObject({ type: 'info', detail: 'You may stream.\n', buttons: ['Close'] })
})

test('quitting stands the features down at once', async () => {
  shell.core.quit.beforeQuitClose('recording', { needed: () => true, close: () => new Promise(() => {}) })
  press('Quit QIV Tavrin')
  await vi.waitFor(() => expect(shell.core.quit.quitting).toBe(true))
})
