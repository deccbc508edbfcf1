import { createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { sessionRecoverySummary } from '../session-recovery.ts'

/**
 * A window that was reloaded opens on Home, whatever the creator was doing. It says there where their session stands,
 * until they go on.
 */
export function createSessionReturn(
  { status, session, navigation }: Pick<Shell, 'status' | 'session' | 'navigation'>,
  reportSaved: () => boolean,
): HTMLElement {
  const words = element('p', { role: 'status' })
  const root = createCard({ id: 'sessionReturn', title: 'Your session goes on' }, words)
  let returned: boolean | undefined
  show(root, false)

  function refresh(): void {
    const { current } = status
    // A session that is on with the first snapshot is older than this page.
    returned ??= session.streamAssistantRequested
    const told = returned && session.streamAssistantRequested && current !== undefined
    if (told) setText(words, sessionRecoverySummary(current, reportSaved()))
    else returned = false
    show(root, told)
  }

  status.draw(refresh)
  navigation.onRoute((route) => {
    if (route === 'command' || returned === undefined) return
    returned = false
    show(root, false)
  })
  return root
}
