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

/** `start` and `end`: of its turn, in parts of the round. */
function turnFrames(opacity: number, start: number, end: number, fade: number): Keyframe[] {
  return [
    { opacity: 0, offset: 0 },
    { opacity: 0, offset: start },
    { opacity, offset: start + fade },
    { opacity, offset: end - fade },
    { opacity: 0, offset: end },
    { opacity: 0, offset: 1 },
  ]
}

/**
 * Shows a member of the community panel while it has its turn. The animation runs by itself and in step with the clock, so
 * nothing is drawn for it and every page changes at the same moment.
 */
export function applyStreamCommunityVisibility(
  box: HTMLElement,
  id: CommunityMember,
  policy: StreamPanelPolicy,
  preview = false,
): void {
  const { enabled, rotating, rotationSeconds, candidates, selected, communityPlacement } = policy
  const opacity = communityPlacement?.opacity ?? 1
  const place = candidates.indexOf(id)
  const running = turns.get(box)
  const takesTurns = enabled && !preview && rotating && selected !== '' && place >= 0 && candidates.length > 1
  const still = wantsLessMotion()
  const key = JSON.stringify([candidates, place, rotationSeconds, opacity, still])
  if (takesTurns && running?.key === key) return
  running?.animation.cancel()
  turns.delete(box)
  if (!takesTurns || !box.animate) {
    if (enabled) box.style.opacity = String(id === selected ? opacity : 0)
    return
  }
  const round = rotationSeconds * 1000 * candidates.length
  const fade = still ? 0 : Math.min(FADE, LONGEST_FADE / round)
  const frames = turnFrames(opacity, place / candidates.length, (place + 1) / candidates.length, fade)
  const animation = box.animate(frames, { duration: round, iterations: Infinity })
  animation.currentTime = Date.now() % round
  turns.set(box, { key, animation })
}
