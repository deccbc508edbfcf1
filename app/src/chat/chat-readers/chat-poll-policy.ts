/** Milliseconds between two polls, unless the service names more. It collects the chat, so asking often costs little. */
const USUAL_DELAY = 650
const SHORTEST_ADVERTISED_DELAY = 1000
/** The longest delay that a timer takes; a longer one would fire at once. */
export const LONGEST_TIMER_DELAY = 2 ** 31 - 1

/** How many ids a reader remembers, and so how many lines of one page it may read without showing any twice. */
export const REPLAY_WINDOW = 200

/** Milliseconds from a successful poll to the next one. */
export function activeChatPollDelay(advertisedMillis?: unknown): number {
  if (typeof advertisedMillis !== 'number' || !Number.isFinite(advertisedMillis) || advertisedMillis <= 0) {
    return USUAL_DELAY
  }
  return Math.min(LONGEST_TIMER_DELAY, Math.max(SHORTEST_ADVERTISED_DELAY, advertisedMillis))
}

interface Identified {
  readonly id: string
}

/** The lines that were not delivered yet. One without an id always counts as new, since it can't be recognised. */
export function unseenChatMessages<Line extends Identified>(
  messages: readonly Line[],
  acknowledged: readonly string[] = [],
): Line[] {
  const seen = new Set(acknowledged)
  return messages.filter(({ id }) => {
    if (!id) return true
    if (seen.has(id)) return false
    seen.add(id)
    return true
  })
}

/** The ids to remember after these lines: the newest ones, in the order in which each was first seen. */
export function retainChatAcknowledgements(
  previous: readonly string[] = [],
  messages: readonly Identified[] = [],
): string[] {
  const ids = [...previous, ...messages.map(({ id }) => id)].filter(Boolean)
  return [...new Set(ids)].slice(-REPLAY_WINDOW)
}
