/*
 * Holds the creator's plan for a stream and the two ways into it. A stored value may have any
 * shape, so each field is read with a bound or a fallback; a typed plan already has the right
 * shape and is trimmed instead. Both ways give a whole plan with a name, which can then be told in
 * one sentence.
 */
import { listed, record, text } from '../../base/core/normalize.ts'

export const moderationLevels = ['family', 'teen', 'mature', 'nsfw', 'custom'] as const
export type ModerationLevel = (typeof moderationLevels)[number]

/** What the creator has in mind for their next stream. One for the whole computer. */
export interface StreamPlan {
  name: string
  title: string
  category: string
  /** Joined with commas. */
  tags: string
  goal: string
  moderation: ModerationLevel
  announce: boolean
  alerts: boolean
}

export const defaultStreamPlan: Readonly<StreamPlan> = {
  name: 'My Stream',
  title: '',
  category: '',
  tags: '',
  goal: '',
  moderation: 'teen',
  announce: false,
  alerts: true,
}

export const longestOfPlan = { name: 80, title: 180, category: 100, tags: 240, goal: 180 } as const
const MOST_TAGS = 12

/** The plan from page storage; whatever it lacks is the default plan's. */
export function storedStreamPlan(stored: unknown): StreamPlan {
  const plan = record(stored)
  // With `||`, null, 0 and false become empty text instead of words such as 'null', while a title
  // of 3 becomes '3'.
  const words = (name: keyof typeof longestOfPlan) => text(String(plan[name] || ''), longestOfPlan[name])
  return {
    name: words('name') || defaultStreamPlan.name,
    title: words('title'),
    category: words('category'),
    tags: words('tags'),
    goal: words('goal'),
    moderation: listed(plan.moderation, moderationLevels, defaultStreamPlan.moderation),
    announce: Boolean(plan.announce),
    alerts: plan.alerts !== false,
  }
}

/** The plan as it was typed. */
export function typedStreamPlan(form: StreamPlan): StreamPlan {
  // Trimming comes before the cut, so that outer spaces don't use up the length.
  const words = (name: keyof typeof longestOfPlan) => text(form[name].trim(), longestOfPlan[name])
  const tags = form.tags.split(',').map((tag) => tag.trim())
  // The spread carries moderation, announce and alerts over as they are.
  return {
    ...form,
    name: words('name') || 'My Stream',
    title: words('title'),
    category: words('category'),
    goal: words('goal'),
    tags: tags
      .filter((tag) => tag !== '')
      .slice(0, MOST_TAGS)
      .join(', '),
  }
}

export function streamPlanSentence({ name, category, goal }: StreamPlan): string {
  // Empty parts drop out together with their dot: without a category it reads 'My Stream · 100
  // subs'.
  return `Active plan: ${[name, category, goal].filter(Boolean).join(' · ')}. Saved privately on this computer.`
}
