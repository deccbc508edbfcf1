import { EventEmitter } from 'node:events'
import type { Session } from 'electron'
import { expect, test, vi } from 'vitest'
import type { Core } from '../../core/main/index.ts'
import { permitAppPage, refuseDownloads } from './page-permissions.ts'

const appPageUrl = 'file:///opt/tavrin/index.html'

test.each([
  [`${appPageUrl}?overlayOrigin=x`, 'media', 'audio', true],
  [appPageUrl, 'media', 'video', false],
  [appPageUrl, 'openExternal', undefined, false],
  ['http://127.0.0.1:17841/browser/foreground/live', 'media', 'audio', false],
  ['file:///opt/tavrin/other.html', 'media', 'audio', false],
])('%s may use "%s" (%s): %s', (requestingUrl, permission, mediaType, granted) => {
  const answers: boolean[] = []
  const defaultSession = {
    setPermissionCheckHandler: (check: (...input: unknown[]) => boolean) =>
      answers.push(check(null, permission, 'file:///', { requestingUrl, mediaType })),
    setPermissionRequestHandler: (ask: (...input: unknown[]) => void) =>
      ask(null, permission, (answer: boolean) => answers.push(answer), { requestingUrl, mediaTypes: [mediaType] }),
  } as unknown as Session
  permitAppPage({ desktop: { session: { defaultSession } }, appPageUrl } as unknown as Core)
  expect(answers).toEqual([granted, granted])
})

test('a page from elsewhere saves no file, however often its session is set up', () => {
  const session = new EventEmitter()
  for (const _ of [1, 2]) refuseDownloads(session as unknown as Session)
  const preventDefault = vi.fn()
  session.emit('will-download', { preventDefault })
  expect(preventDefault).toHaveBeenCalledTimes(1)
})
