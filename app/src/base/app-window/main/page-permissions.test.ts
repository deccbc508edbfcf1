import type { Session } from 'electron'
import { expect, test } from 'vitest'
import type { Core } from '../../core/main/index.ts'
import { permitAppPage } from './page-permissions.ts'

const appPageUrl = 'file:///opt/tavrin/index.html'

test.each([
  [`${appPageUrl}?overlayOrigin=x`, 'media', true],
  [appPageUrl, 'openExternal', false],
  ['http://127.0.0.1:17841/browser/foreground/live', 'media', false],
  ['file:///opt/tavrin/other.html', 'media', false],
])('%s may use "%s": %s', (requestingUrl, permission, granted) => {
  const answers: boolean[] = []
  const defaultSession = {
    setPermissionCheckHandler: (check: (...input: unknown[]) => boolean) =>
      answers.push(check(null, permission, 'file:///', { requestingUrl })),
    setPermissionRequestHandler: (ask: (...input: unknown[]) => void) =>
      ask(null, permission, (answer: boolean) => answers.push(answer), { requestingUrl }),
  } as unknown as Session
  permitAppPage({ desktop: { session: { defaultSession } }, appPageUrl } as unknown as Core)
  expect(answers).toEqual([granted, granted])
})
