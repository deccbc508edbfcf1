import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { StreamPanelPolicy } from '../stream-panels.ts'
import { applyStreamCommunityVisibility } from './community-turns.ts'

const policy = {
  enabled: true,
  rotating: true,
  rotationSeconds: 8,
  candidates: ['chat', 'events'],
  selected: 'chat',
  communityPlacement: { opacity: 0.8 },
} as unknown as StreamPanelPolicy

beforeEach(() => {
  vi.useFakeTimers({ now: 20_000 })
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function box() {
  const animations: { frames: Keyframe[]; duration: number; currentTime?: number; cancel: () => void }[] = []
  const animate = (frames: Keyframe[], { duration }: { duration: number }) => {
    animations.push({ frames, duration, cancel: vi.fn() })
    // Hands out the recorded object itself, so the `currentTime` that is set on it afterwards can
    // be read in `animations`.
    return animations.at(-1)
  }
  return { animations, root: Object.assign(document.createElement('div'), { animate }) as unknown as HTMLElement }
}

test('a turn fits the clock, and is not begun anew while nothing changes', () => {
  const { animations, root } = box()
  applyStreamCommunityVisibility(root, 'events', policy)
  // `selected` isn't part of the key that marks a running turn, so this call leaves the animation
  // alone.
  applyStreamCommunityVisibility(root, 'events', { ...policy, selected: 'events' })
  expect(animations).toHaveLength(1)
  // Two members × 8 seconds make a round of 16,000 ms, and 20,000 % 16,000 = 4000. The events come
  // second, from 0.5 to 1, with a fade of 0.01.
  expect(animations[0]).toMatchObject({ duration: 16_000, currentTime: 4000 })
  expect(animations[0]!.frames.map(({ offset, opacity }) => [offset, opacity])).toEqual([
    [0, 0],
    [0.5, 0],
    [0.51, 0.8],
    [0.99, 0.8],
    [1, 0],
    [1, 0],
  ])
  // In a round of 120,000 ms a fade of 0.01 would last 1200 ms, so the limit of 180 ms applies
  // instead.
  applyStreamCommunityVisibility(root, 'events', { ...policy, rotationSeconds: 60 })
  expect(animations[0]!.cancel).toHaveBeenCalled()
  expect(animations[1]!.frames[2]!.offset).toBe(0.5 + 180 / 120_000)
})

test('without turns, the one that is chosen stays', () => {
  const { animations, root } = box()
  applyStreamCommunityVisibility(root, 'chat', policy, true)
  expect(root.style.opacity).toBe('0.8')
  applyStreamCommunityVisibility(root, 'chat', { ...policy, selected: 'events', rotating: false })
  expect(root.style.opacity).toBe('0')
  // A panel that is off must leave the opacity as it finds it.
  root.style.opacity = '0.5'
  applyStreamCommunityVisibility(root, 'chat', { ...policy, enabled: false })
  expect([root.style.opacity, animations.length]).toEqual(['0.5', 0])
})
