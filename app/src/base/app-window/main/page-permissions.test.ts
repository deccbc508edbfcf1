import type { Session } from 'electron'
import { expect, test } from 'vitest'
import type { Core } from '../../core/main/index.ts'
import { permitAppPage } from './page-permissions.ts'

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
