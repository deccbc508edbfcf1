import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createArcadeCrowdArt } from './arcade-crowd-art.ts'
import { createCrowdStage } from './crowd-stage.ts'
import { CrowdWalk } from './crowd-walk.ts'
import { readableNames } from './readable-names.ts'
import { type CrowdMember, type CrowdView, tavrinAccessories, tavrinCharacters } from './tavrin-looks.ts'

// `void` keeps the hook from returning anything, since Vitest takes a function returned here for a
// cleanup.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const WIDTH = 1300
const SIZE = 72

const player = (slot: number, more: Partial<CrowdMember> = {}): CrowdMember => ({
  slot,
  name: `viewer ${slot}`,
  character: 'fox',
  growthStage: 3,
  reaction: 'idle',
  reactionAt: 0,
  ...more,
})
const view = (...players: CrowdMember[]): CrowdView => ({ names: true, movement: 'roam', players })

/**
 * The stub has to be in place before the stage is made. `box` passes over elements with
 * `data-phase` and gives null when no other has that slot.
 */
function openStage() {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  const host = document.createElement('div')
  document.body.append(host)
  const stage = createCrowdStage(host)
  const box = (slot: number) => host.querySelector<HTMLElement>(`[data-slot="${slot}"]:not([data-phase]) .vt-body`)
  return { host, stage, box }
}

test('each design is drawn in every pose, and each looks different', () => {
  const art = createArcadeCrowdArt()
  const pictures = new Set<string>()
  for (const character of tavrinCharacters) {
    for (const pose of ['idle', 'walk', 'wave', 'bow', 'dance', 'cheer', 'sit', 'sleep'] as const) {
      for (const accessory of tavrinAccessories) {
        const frames = art.frames({ character, accessory, growthStage: 3, pose })
        expect(frames.join('')).not.toMatch(/NaN|undefined|Infinity/)
        pictures.add(frames[1]!)
      }
    }
  }
  // Equal pictures fall together in the set, so one repeated look makes it too small. The 8 is the
  // number of poses listed above and has to change with them.
  expect(pictures.size).toBe(tavrinCharacters.length * 8 * tavrinAccessories.length)
})

test('a dozen walk for an hour and never leave the stage', () => {
  // Runs on real chance, so the limits below must hold for any numbers drawn. Places are kept 0.6
  // × 72 = 43.2 from the edges, and the test asks for more than 36.
  const walk = new CrowdWalk()
  walk.setRoom(WIDTH, SIZE)
  for (let slot = 1; slot <= 12; slot += 1) walk.enter(slot, 0)
  let walks = 0
  for (let now = 500; now < 3_600_000; now += 500) {
    for (let slot = 1; slot <= 12; slot += 1) {
      if (walk.next(slot, now)) walks += 1
      const x = walk.at(slot, now)
      expect(x).toBeGreaterThan(SIZE / 2)
      expect(x).toBeLessThan(WIDTH - SIZE / 2)
    }
  }
  // The longest walk takes 24 beats and the longest rest under 8 seconds, so a round lasts at most
  // 20 seconds. That makes about 179 walks for each of the twelve, some 2100 in all.
  expect(walks).toBeGreaterThan(1000)
})

test('names never cover each other, and every name has its turn', () => {
  const tags = Array.from({ length: 30 }, (_, slot) => ({
    slot,
    x: slot * 40,
    width: 130,
    news: false,
    shown: false,
    since: 0,
  }))
  const seen = new Set<number>()
  for (let now = 10_000; now < 200_000; now += 500) {
    const shown = readableNames(tags, now)
    const places = tags.filter(({ slot }) => shown.has(slot)).map(({ x }) => x)
    // Two names 130 wide are apart once their middles are more than 130 apart. The -999 lets the
    // first one pass.
    for (const [index, x] of places.entries()) expect(x - (places[index - 1] ?? -999)).toBeGreaterThan(130)
    for (const tag of tags) {
      // `since` changes only when the name appears or goes, so this must compare before `shown` is
      // overwritten. Without it no name would ever have its turn.
      if (tag.shown !== shown.has(tag.slot)) tag.since = now
      tag.shown = shown.has(tag.slot)
      if (tag.shown) seen.add(tag.slot)
    }
  }
  expect(seen.size).toBe(30)
  // These two are 40 apart, so one must yield: news ranks before a name already standing.
  expect(
    readableNames(
      [
        { ...tags[1]!, news: true },
        { ...tags[0]!, shown: true },
      ],
      0,
    ),
  ).toEqual(new Set([1]))
})

test('a picture is made anew only for another look, and confetti flies once for each moment', () => {
  const { host, stage, box } = openStage()
  const name = '<img src=x onerror=alert(1)>'
  stage.update(view(player(1, { name }), player(2)), SIZE)
  expect(host.querySelector('.vt-name img')).toBeNull()
  expect(host.querySelector('.vt-name')!.textContent).toBe(name)
  // Looked up anew at each call, so that `toBe` tells a kept element from a replaced one.
  const strip = () => box(1)!.querySelector('.vt-art-strip')
  const first = strip()
  stage.update(view(player(1, { name }), player(2)), SIZE)
  expect(strip()).toBe(first)

  const party = player(1, { reaction: 'celebrate', reactionAt: 7 })
  stage.update(view(party, player(2)), SIZE)
  stage.update(view(party, player(2)), SIZE)
  expect(strip()).not.toBe(first)
  expect(host.querySelectorAll('.vt-confetti i')).toHaveLength(14)
  vi.advanceTimersByTime(2000)
  expect(host.querySelectorAll('.vt-confetti')).toHaveLength(0)
  stage.update(view(player(2)), SIZE)
  expect(box(1)).toBeNull()

  stage.update(view(...Array.from({ length: 60 }, (_, index) => player(index + 10))), SIZE)
  vi.advanceTimersByTime(1000)
  // Of 60 members 50 get a place. The selector counts leaving elements too, hence the second that
  // passes first.
  expect(host.querySelectorAll('.vt-member')).toHaveLength(50)
  stage.dispose()
  expect(host.childElementCount).toBe(0)
})

test('whoever takes the first place of a new crowd stands under their own name', () => {
  const { host, stage } = openStage()
  stage.update(view(player(1, { name: 'Ada' }), player(2)), SIZE)
  stage.update(view(player(1, { name: 'Ben' })), SIZE)
  const names = host.querySelectorAll('.vt-member:not([data-phase]) .vt-name')
  expect(Array.from(names, ({ textContent }) => textContent)).toEqual(['Ben'])
  stage.dispose()
})
