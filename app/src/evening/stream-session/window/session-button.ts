import {
  createButton,
  onFirstClick,
  setButtonKind,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell, StreamSession } from '../../../base/window-shell/window/index.ts'
import { headerSessionButtonHidden, homeLeadsWithSetup } from '../../../guide/first-setup/first-run-setup.ts'
import type { SetupRecord } from '../../../guide/first-setup/setup-record.ts'
import { sessionButtonLabel } from '../session-texts.ts'

/** Milliseconds in which a second press is meant for the start, too. */
const DOUBLE_PRESS = 1000

export interface SessionButton {
  readonly root: HTMLButtonElement
  refresh(): void
}

/** The window's one switch for the evening, in the header of every page. */
export function createSessionButton(
  { status, session, navigation }: Pick<Shell, 'status' | 'session' | 'navigation'>,
  setup: Pick<SetupRecord, 'complete' | 'deferred'>,
  press: () => void,
): SessionButton {
  let change: StreamSession['change']
  let changedAt = 0

  /** A start can be ended while it goes on, since a service that doesn't answer can draw it out. */
  function isLocked(): boolean {
    if (session.change !== change) changedAt = performance.now()
    change = session.change
    return change === 'end' || (change === 'start' && performance.now() - changedAt < DOUBLE_PRESS)
  }

  const root = createButton('', 'primary', onFirstClick(press), { id: 'streamSessionButton', hidden: true })
  return {
    root,
    refresh() {
      if (!status.current) return
      const standing = {
        active: status.assistantRunning,
        paired: status.current.paired,
        ending: session.change === 'end',
      }
      setText(root, sessionButtonLabel(standing))
      const { active: streamActive, paired } = standing
      const { route } = navigation
      const homeSetupLead = homeLeadsWithSetup({ complete: setup.complete, deferred: setup.deferred, streamActive })
      // Home's own next step comes first then.
      const steps = streamActive || (homeSetupLead && route === 'command')
      setButtonKind(root, steps ? 'secondary' : 'primary')
      setFlag(root, 'disabled', isLocked())
      const setupOpen = route === 'guided-setup'
      show(root, !headerSessionButtonHidden({ streamActive, paired, setupOpen, route, homeSetupLead }))
    },
  }
}
