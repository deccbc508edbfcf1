import { wantsLessMotion } from '@qiv/events/less-motion'
import type { CommunityMember, StreamPanelPolicy } from '../stream-panels.ts'

const LONGEST_FADE = 180
/** Of the whole round, so that a short one isn't all fading. */
const FADE = 0.01

interface Turn {
  key: string
  animation: Animation
}

const turns = new WeakMap<HTMLElement, Turn>()

/** A stretch of the round in which each has its turn, in parts of it. */
type Stretch = readonly [start: number, end: number]

/** Turns that follow one another are one. */
function stretchesOf(places: readonly number[], count: number): Stretch[] {
  return places
    .filter((place) => !places.includes(place - 1))
    .map((start) => {
      let end = start + 1
      while (places.includes(end)) end += 1
      return [start / count, end / count]
    })
}

function turnFrames(opacity: number, stretches: readonly Stretch[], fade: number): Keyframe[] {
  const seen = stretches.flatMap(([start, end]) => [
    { opacity: 0, offset: start },
    { opacity, offset: start + fade },
    { opacity, offset: end - fade },
    { opacity: 0, offset: end },
  ])
  return [{ opacity: 0, offset: 0 }, ...seen, { opacity: 0, offset: 1 }]
}

/**
 * Shows a member of the community panel while it has its turn. The animation runs by itself and in step with the clock, so
 * nothing is drawn for it and every page changes at the same moment. Those who are lent to it have nothing to show.
 */
export function applyStreamCommunityVisibility(
  box: HTMLElement,
  id: CommunityMember,
  policy: StreamPanelPolicy,
  preview = false,
  lent: readonly CommunityMember[] = [],
): void {
  const { enabled, rotating, rotationSeconds, candidates, selected, communityPlacement } = policy
  const opacity = communityPlacement?.opacity ?? 1
  const own = candidates.flatMap((member, place) => (member === id || lent.includes(member) ? [place] : []))
  const running = turns.get(box)
  const takesPart = candidates.includes(id) && own.length < candidates.length
  const takesTurns = enabled && !preview && rotating && selected !== '' && takesPart
  const still = wantsLessMotion()
  const key = JSON.stringify([candidates, own, rotationSeconds, opacity, still])
  if (takesTurns && running?.key === key) return
  running?.animation.cancel()
  turns.delete(box)
  if (!takesTurns || !box.animate) {
    const isSeen = selected !== '' && (id === selected || lent.includes(selected))
    if (enabled) box.style.opacity = String(isSeen ? opacity : 0)
    return
  }
  const round = rotationSeconds * 1000 * candidates.length
  const fade = still ? 0 : Math.min(FADE, LONGEST_FADE / round)
  const frames = turnFrames(opacity, stretchesOf(own, candidates.length), fade)
  const animation = box.animate(frames, { duration: round, iterations: Infinity })
  animation.currentTime = Date.now() % round
  turns.set(box, { key, animation })
}
