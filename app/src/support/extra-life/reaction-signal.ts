/** What a page's document tells the Extra Life look of something that happened on the stream. */
export const REACTION_EVENT = 'qiv-extra-life-reaction'

export interface ReactionSignal {
  type: typeof REACTION_EVENT
  /** "donation", "milestone", "community", "winner", or an alert's word such as "gift". */
  kind: string
  /** Of this one happening: a surface answers it once. */
  id: string
  at: number
  /** How much of the goal was reached, in percent. */
  milestone?: number
  /** Only the creator sees it. */
  preview?: true
}

/** Two clocks never agree, and nobody celebrates what is long past. */
export const FRESH_FOR = 10_000

export function isFresh(at: unknown, now: number): boolean {
  return typeof at === 'number' && Math.abs(now - at) <= FRESH_FOR
}

/** Whose switch turns a reaction off. */
export function featureOf(kind: string): 'charity' | 'giveaways' | 'alerts' {
  if (['donation', 'milestone', 'community'].includes(kind)) return 'charity'
  return kind === 'winner' ? 'giveaways' : 'alerts'
}
