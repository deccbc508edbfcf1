/*
 * Mounts the cards on the markup of the app's own index.html and plays a pairing during which the
 * creator changes the page. The answer is a promise that the test settles itself, which lets it
 * put the status push and the change of route before the answer.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { BridgeStatus } from '../../core/status.ts'
import { openFakeWindow } from '../../window-shell/window/fake-window.ts'
import { mountComputerCards } from './computer-cards.ts'

const page = readFileSync(join(import.meta.dirname, '../../../index.html'), 'utf8')

test('whoever has gone to another page while the computer connects stays there', async () => {
  const { shell, push } = openFakeWindow()
  document.body.insertAdjacentHTML('beforeend', page.slice(page.indexOf('<body'), page.indexOf('</body>')))
  const answer = Promise.withResolvers<BridgeStatus>()
  mountComputerCards(shell, { pairComputer: () => answer.promise, setMode: async () => push() })
  for (const route of ['command', 'alert-studio']) shell.navigation.provide(route, { panel: 'localPanel' })
  shell.navigation.openSidebarRoute('command')

  const code = document.querySelector<HTMLInputElement>('#code')!
  code.value = '12345678'
  code.form!.requestSubmit()
  const status = push({ paired: true, creatorId: 'ann' })
  shell.navigation.openSidebarRoute('alert-studio')
  answer.resolve(status)
  // The handler empties the field and compares the routes in one go without waiting between, so
  // once the field is empty the decision to stay or move has been made.
  await vi.waitFor(() => expect(code.value).toBe(''))
  expect(shell.navigation.route).toBe('alert-studio')
})
