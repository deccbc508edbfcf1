/*
 * Puts the frame designer together at start: the completion provider is made first, the
 * registration takes it and yields `access`, and the hardware check and the setup launcher both
 * depend on that same `access`. The component's folder lies in the user's profile, while the host
 * program and the launcher's root are found from the folder of the app's executable.
 */
import { dirname, join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { frameDesignerBridge as table } from '../bridge.ts'
import { localCompletionRegistration } from './completion-provider.ts'
import { LocalDesignComponentLauncher } from './component-launcher.ts'
import { startHardwareCheck } from './hardware-check.ts'
import { type FrameDesignerNeeds, registerLocalDesignIntent } from './register.ts'

/** Loaded only by a release that has the frame designer. */
export async function startFrameDesigner(core: Core, needs: FrameDesignerNeeds): Promise<void> {
  const { host, profile, programs, desktop } = core
  const installation = dirname(desktop.app.getPath('exe'))
  const { provider } = await localCompletionRegistration(
    join(profile.userData, 'local-design-component'),
    join(installation, 'QIV-Local-Design-Host.exe'),
    {
      platform: host.system,
      launch: (program) => programs.start(program, [], { pipes: ['reads', 'writes', 'writes'] }),
    },
  )
  const { access } = registerLocalDesignIntent(core, needs, provider)
  startHardwareCheck(core, access)
  const { activity } = needs
  const launcher = new LocalDesignComponentLauncher({
    root: installation,
    version: host.version,
    enabled: host.packaged,
    // Both of these are functions, so an account or an activity that changes after the start
    // counts at the next asking.
    authorized: () => access.identity().eligible,
    blocked: () => activity.settingUp || activity.runs('preview', 'live', 'recording'),
  })
  core.bridge.handle(table.localDesignSetupStatus, () => launcher.status())
  core.bridge.handle(table.openLocalDesignSetup, () => launcher.open(access.sender()))
}
