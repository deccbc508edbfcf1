import type { ProjectLayout } from '../../stream/overlay-projects/layout-record.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../../stream/stream-design/stream-design.ts'
import { widgetDesign } from '../../stream/stream-design/widget-design.ts'
import { normalizeCharityGoal } from '../fundraiser/charity-goal.ts'
import { campaignOf } from '../fundraiser/extra-life-campaign.ts'

/** A moment that the creator shares with everybody who watches. */
export interface CommunityCue {
  id: string
  at: number
}

/** The live part of `/studio-state` with the project's newest cue, while it is fresh. */
export const STREAM_COMMUNITY_CUE = 'extraLifeCue'

type Layout = Pick<ProjectLayout, 'charityEnabled'> & {
  charityGoal?: unknown
  charityDesign?: unknown
  design?: unknown
}

function reacts(design: StreamDesignSettings | undefined): boolean {
  return design?.collection === 'extra-life' && design.extraLifeReactions === true
}

/** Whether anything in the layout would answer a moment of the community. */
export function extraLifeCommunityAllowed(layout: Layout, enabled: boolean): boolean {
  const goal = normalizeCharityGoal(layout.charityGoal)
  if (!enabled || layout.charityEnabled !== true || !goal || !campaignOf(goal)) return false
  const project = normalizeStreamDesign(layout.design)
  return reacts(widgetDesign(layout, 'charity')) || (project?.parts !== 'widgets' && reacts(project))
}
