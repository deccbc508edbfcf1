/*
 * Connects the design reviews to the window's bridge and to the saving of projects. Access,
 * sign-in and projects are handed over as functions and read anew at each use, so a change takes
 * effect on reviews that are already open.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import { designRequestsBridge as table } from '../bridge.ts'
import type { OverlayDesignProvider } from '../design-generator.ts'
import { createInternalDesignBridge } from './internal-design-bridge.ts'

/** The model that the owner of the service may try. */
export interface OwnerModel {
  readonly allowed: boolean
  readonly model: { design: OverlayDesignProvider }
  /** Asks the service anew whether they may. */
  refresh(): Promise<boolean>
}

const withdrawn = 'Owner preview access changed. Nothing was applied.'

/** Designs by words whose meaning only a model knows. */
export function startDesignRequests(core: Core, projects: OverlayProjectStore, owner: OwnerModel): void {
  const designs = createInternalDesignBridge({
    enabled: () => owner.allowed,
    // The saved settings object serves as the mark of a sign-in; the reviews compare it by
    // identity, not by content.
    identity: () => ({
      creatorId: core.account.creatorId,
      session: core.settings.saved,
      administrator: core.status.status().accountEntitlement.serviceAdministratorRole === 'owner',
    }),
    load: () => projects.load(),
    provider: owner.model.design,
  })
  // Refreshes first, because available() reads the allowed flag that the refresh may change.
  core.bridge.handle(table.internalDesignAvailable, async () => (await owner.refresh()) && designs.available())
  core.bridge.handle(table.openInternalDesign, (projectId) => designs.open(projectId))
  core.bridge.handle(table.generateInternalDesign, (id, prompt, draft) => designs.generate(id, String(prompt), draft))
  core.bridge.handle(table.cancelInternalDesign, (id) => designs.cancel(id))
  projects.reviews.provide('internal', async ({ internalReview }) => {
    // Comes before consume, so that withdrawn access stops here and doesn't use the review up.
    if (!(await owner.refresh())) throw new Error(withdrawn)
    await designs.consume(String(internalReview))
  })
}
