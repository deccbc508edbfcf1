/*
 * Takes a creator's request from the bridge, checks it against the saved project and publishes one
 * cue for the formats that would react to it. The live part of the studio's state then reads that
 * cue back. Both ends share one set of cues in memory and describe the project through `owner`, so
 * they agree on creator, project and revision.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { listed, record } from '../../../base/core/normalize.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import { projectLayout } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import type { CharityGate } from '../../charity/main/index.ts'
import { type CommunityMoment, extraLifeBridge, type MomentRequest } from '../bridge.ts'
import { extraLifeCommunityAllowed, STREAM_COMMUNITY_CUE } from '../community-cue.ts'
import { ExtraLifeCommunityCues } from './community-cues.ts'

const texts = {
  notConnected: 'Connect this creator before sending a community moment.',
  noFormat: 'Choose a project format.',
  noProject: 'This project is no longer available.',
  notReactive: 'Enable Charity and apply a reactive Extra Life design before sending a community moment.',
} as const

export interface CommunityMomentOptions {
  gate: Pick<CharityGate, 'revision'>
  projects: Pick<OverlayProjectStore, 'load'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
}

/** Lets the creator share a moment with everybody: the open pages of a project celebrate it once. */
export function startCommunityMoments(core: Core, { gate, projects, widgets }: CommunityMomentOptions): void {
  const cues = new ExtraLifeCommunityCues()
  // Built anew for each call: after a change of creator or revision, a read no longer matches the
  // earlier cue.
  const owner = (project: string) => ({ creatorId: core.account.creatorId, project, revision: gate.revision })

  async function share(input: MomentRequest): Promise<CommunityMoment> {
    const { creatorId, projectId, format: asked } = record(input)
    const scope = core.account.scopeOf(creatorId, texts.notConnected)
    const format = listed(asked, [...canvasFormats, undefined], undefined)
    if (!format) throw new Error(texts.noFormat)
    const config = await projects.load(scope.creatorId)
    // Another creator may be in force once the project has loaded, so this comes before anything
    // is published.
    scope.check()
    const project = config.scenes.find(({ id }) => id === projectId)?.id
    if (!project) throw new Error(texts.noProject)
    const reacts = (one: typeof format) =>
      extraLifeCommunityAllowed(projectLayout(config, project, one), gate.revision !== undefined)
    // The format asked for has to react itself; the other merely joins in. With a reactive
    // landscape and a plain portrait, asking for landscape gives ['landscape'], while asking for
    // portrait ends here.
    if (!reacts(format)) throw new Error(texts.notReactive)
    const formats = canvasFormats.filter(reacts)
    // Throws during the pause after the last moment, so the caller hears of formats only when a
    // cue went out.
    cues.publish(owner(project), formats)
    return { formats }
  }
  core.bridge.handle(extraLifeBridge.extraLifeCommunityCue, share)
  widgets.provideLive(STREAM_COMMUNITY_CUE, ({ project, format }) => cues.read(owner(project), format) ?? null)
}
