/*
 * Connects the design calls of the bridge, and the 'local' review that a project save can pass
 * through, to the one design object made here. Each of them brings its own check that the page
 * which asked is still there. A changed account or session, or a call back from followMainPage,
 * invalidates the design. Quitting waits for it as long as it is still draining.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { type BroadcastActivity, followMainPage } from '../../../broadcast/shared/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import { frameDesignerBridge as table } from '../bridge.ts'
import type { LocalDesignIdentity } from './design-review.ts'
import { createLocalDesignIntentBridge, type LocalDesign, type SenderCheck } from './local-design.ts'
import type { LocalDesignProvider } from './local-design-provider.ts'

export interface FrameDesignerNeeds {
  account: Pick<AccountSession, 'paired' | 'changed' | 'sessionChanged'>
  projects: Pick<OverlayProjectStore, 'load' | 'reviews'>
  activity: Pick<BroadcastActivity, 'runs' | 'settingUp'>
}

export interface FrameDesignerAccess {
  identity(): LocalDesignIdentity
  /** Throws once the page that asked is gone. */
  sender(): SenderCheck
}

const editorOnly = 'Local design requires the main Tavrin editor.'

/** The frame designer is for the owner of the service alone, until it is released to everybody. */
export function accessOf(core: Core, account: FrameDesignerNeeds['account'], left: () => void): FrameDesignerAccess {
  const follow = followMainPage(core, left)
  return {
    // Read anew at each call, so that a lost pairing or owner role counts from the next question
    // on.
    identity: () => ({
      creatorId: core.account.creatorId,
      session: core.settings.saved,
      eligible: account.paired && core.status.status().accountEntitlement.serviceAdministratorRole === 'owner',
    }),
    sender() {
      // The page is pinned when the request arrives, and compared again whenever the returned
      // check runs. Without a window the asking itself goes through, and the check throws at its
      // first call.
      const page = core.usableWindow()?.webContents
      follow()
      return () => {
        if (!page || core.usableWindow()?.webContents !== page) throw new Error(editorOnly)
      }
    },
  }
}

/** Lets the project editor ask for designs, and the projects' save confirm them. */
export function registerLocalDesignIntent(
  core: Core,
  { account, projects, activity }: FrameDesignerNeeds,
  provider: LocalDesignProvider | undefined,
): { design: LocalDesign; access: FrameDesignerAccess } {
  // The callback names design before the next statement declares it, so it must not run until that
  // statement is done.
  const access = accessOf(core, account, () => design.invalidate())
  const design = createLocalDesignIntentBridge({
    identity: access.identity,
    load: () => projects.load(),
    provider,
    modelAllowed: () => !activity.runs('preview', 'live', 'recording'),
  })
  account.changed.add(() => design.invalidate())
  account.sessionChanged.add(() => design.invalidate())
  core.quit.beforeQuitClose('frame designer', {
    needed: () => design.retainedState().draining,
    // Invalidating comes before the wait on stopped(), so that quitting waits for work that has
    // already been told to end.
    close() {
      design.invalidate()
      return design.stopped()
    },
  })

  core.bridge.handle(table.localDesignStatus, () => design.status(access.sender()))
  core.bridge.handle(table.localDesignOpen, (selector) => design.open(selector, access.sender()))
  core.bridge.handle(table.localDesignRequest, (request) => design.request(request, access.sender()))
  core.bridge.handle(table.localDesignCancel, (id) => design.cancel(id, access.sender()))
  core.bridge.handle(table.localDesignDispose, (id) => design.dispose(id, access.sender()))
  projects.reviews.provide('local', ({ localReceipt, expectedCreatorId }, next) =>
    design.consume(localReceipt, next, expectedCreatorId, access.sender()),
  )
  return { design, access }
}
