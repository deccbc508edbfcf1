/*
 * Checks through a fake window and a mocked page view that a changed standby list alone sends the
 * hosted page a new script.
 */
import { expect, test, vi } from 'vitest'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { followRemoteChatControls } from './remote-chat-controls.ts'

test('the hosted page learns of a chat that it reads itself also when nothing else has changed', () => {
  const { shell, push } = openFakeWindow()
  const executeJavaScript = vi.fn(async (_script: string) => {})
  const view = Object.assign(new EventTarget(), { executeJavaScript })
  const page = { remotePageReady: true, state: { revision: 1 }, view } as unknown as HostedPages['page']
  followRemoteChatControls(shell, { page })
  push({ paired: true, creatorId: 'ada', activePlatforms: ['twitch'] })
  // Drops the calls made by the first push, so that the expectation counts the second one alone.
  executeJavaScript.mockClear()
  push({ activePlatforms: ['twitch', 'kick'], standbyPlatforms: ['kick'] })
  // Kick is on standby and filtered out of the platforms being read, which stay at `['twitch']`;
  // only the standby list differs.
  expect(executeJavaScript.mock.calls).toEqual([[expect.stringMatching(/\[\\"kick\\"\]/)]])
})
