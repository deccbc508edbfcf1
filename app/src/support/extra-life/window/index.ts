/*
 * Places the community card and the media controls on the charity page and registers a second set
 * of media controls as a part of the Extra Life design. The studio's tools are shared by all
 * three.
 */
import './extra-life.css'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { MountedAlerts } from '../../alerts/window/index.ts'
import type { CharityPage } from '../../charity/window/index.ts'
import { createCommunityCard } from './community-card.ts'
import type { ExtraLifeBridge } from './extra-life-bridge.ts'
import { createExtraLifeMediaControls } from './extra-life-media-controls.ts'

export interface ExtraLifeOptions {
  studio: Pick<Studio, 'tools'>
  alerts: Pick<MountedAlerts, 'desk'>
  charity: CharityPage
  editor: Pick<ProjectEditor, 'openDesign' | 'designParts'>
}

/** What belongs to the Extra Life look on the page of the fundraiser. */
export function mountExtraLife(bridge: ExtraLifeBridge, { studio, alerts, charity, editor }: ExtraLifeOptions): void {
  charity.place(() => createCommunityCard(studio.tools, bridge, editor))
  // The spread joins the bridge's calls and the alert book into one `user`. The desk is asked for
  // inside the callback, so not before the card is made.
  charity.place(() => createExtraLifeMediaControls(studio.tools, { ...bridge, book: alerts.desk().book }))
  // Nothing is saved there before the design is.
  editor.designParts.set('extra-life', () => createExtraLifeMediaControls(studio.tools))
}
