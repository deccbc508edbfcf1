/*
 * Plays made-up evenings through ScreenTime, SponsorCounts and SponsorLedgerStore, and compares
 * the saved ledger with what viewers saw. Two times run side by side: clock is the time of day
 * that decides whose turn it is, and now is the steady time by which seconds are measured. Sources
 * ask at their own pace while writes sometimes fail, so the two sums may differ a little, but only
 * within a fixed margin. The last test asks ScreenTime alone, and pins how long a silence still
 * counts.
 */
import { expect, test } from 'vitest'
import { dice } from '../../../base/core/fake-dice.ts'
import { MemoryFiles } from '../../../base/core/main/fake-core.ts'
import { normalizeOverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { sponsorTurn } from '../sponsor-turn.ts'
import { ScreenTime } from './screen-time.ts'
import { SponsorCounts } from './sponsor-counts.ts'
import { SponsorLedgerStore } from './sponsor-ledger-store.ts'

const sponsors = [20, 35, 5].map((durationSeconds, index) => {
  const id = `0000000000000000000${index}`
  return normalizeOverlayStudioAsset({
    id,
    fileName: `${id}.png`,
    mimeType: 'image/png',
    sponsor: true,
    sponsorBanner: { durationSeconds },
  })!
})
/**
 * One step in milliseconds. The gaps between questions are multiples of it, so each question falls
 * on a step.
 */
const TICK = 100

/** As they took turns when the broadcast was prepared. */
const before = [1, 0, 2].map((index, zIndex) => ({ ...sponsors[index]!, zIndex }))

interface Source {
  project: string
  run: string
  format: OverlayStudioCanvasFormat
  open: boolean
  /**
   * Measured by the steady now, not by clock. It starts at 0, so every source asks in the first
   * step.
   */
  asksAt: number
}

/** Sources that come and go: two of one page, one of another project beside them, a tall one, and a broadcast's own. */
const sources = (): Source[] =>
  [
    ['live', 'landscape'],
    ['live', 'landscape'],
    ['break', 'landscape'],
    ['live', 'portrait'],
    ['live', 'portrait', 'own broadcast'],
  ].map(([project, format, run = '']) => ({
    project: project!,
    run,
    format: format as OverlayStudioCanvasFormat,
    open: true,
    asksAt: 0,
  }))

/** Plays an evening and answers what the ledger holds beside what viewers saw, in seconds. */
async function evening(seed: number, calm: boolean) {
  const random = dice(seed)
  const files = new MemoryFiles()
  const store = new SponsorLedgerStore(files, () => '/ledger.json')
  const stream = { creatorId: 'ann', id: 'tonight', startedAt: '2026-12-31T20:00:00.000Z' }
  const counts = new SponsorCounts({ store, now: () => 0, failed() {} })
  const all = sources()
  const seen: Record<string, number> = {}
  const shown: Record<string, number> = {}
  let onScreen = new Set<string>()
  let clock = Date.UTC(2026, 11, 31, 20)
  for (let now = 0; now < 40 * 60_000; now += TICK) {
    clock += TICK
    // The computer sleeps, somebody sets its clock, and scenes change.
    if (random() < 0.0002) now += 3_600_000
    // Up to half an hour either way: a dice of 0.75 gives 250 times 3,600 ms, which is 15 minutes
    // ahead. Only clock moves, so turns jump while no time is spent.
    if (!calm && random() < 0.0002) clock += Math.round((random() - 0.5) * 1000) * 3_600
    const changing = all[Math.floor(random() * all.length)]!
    if (!calm && random() < 0.002) changing.open = !changing.open
    const turnOf = ({ run, format }: Source) => sponsorTurn(run ? before : sponsors, format, clock)!
    // The key leaves out project and run. Two sources of one format that show the same sponsor are
    // one entry in the set, and their second counts once.
    const visible = all.filter(({ open }) => open).map((source) => `${source.format} ${turnOf(source).sponsor.id}`)
    const together = new Set(visible)
    for (const key of together) {
      seen[key] = (seen[key] ?? 0) + TICK / 1000
      // A sponsor appears anew only if no open source of that format showed it one step earlier.
      if (!onScreen.has(key)) shown[key] = (shown[key] ?? 0) + 1
    }
    onScreen = together
    for (const source of all.filter(({ asksAt }) => asksAt <= now)) {
      const { sponsor, endsAt } = turnOf(source)
      source.asksAt = now + 300 + Math.floor(random() * 3) * TICK
      // What is left of a turn comes from clock, as the turn does, but the question itself is
      // timed by now.
      if (source.open) counts.see(stream, source, { sponsor: sponsor.id, left: endsAt - clock }, now)
      else counts.hide(stream, source, now)
    }
    if (random() < 0.005) {
      // A full disk loses nothing.
      if (random() < 0.3) files.broken.add('/ledger.json')
      // This doesn't reject when the write fails: SponsorCounts keeps the batch, and a later flush
      // writes it.
      await counts.flush()
      files.broken.clear()
    }
  }
  // The last flush rounds the fractions that earlier ones held back. Stopping then clears a timer
  // that counting may have left.
  await counts.flush(true)
  counts.stop()
  const [written] = (await store.get('ann')).streams
  return { seen, shown, written: written!.sponsors }
}

test.each([
  // A source that comes or goes is noticed with its next question.
  { calm: false, within: 8 },
  { calm: true, within: 4 },
])(
  'every second on screen counts once, whatever pages, broadcasts, clocks and disks do (calm: $calm)',
  async ({ calm, within }) => {
    for (let seed = 1; seed <= 10; seed += 1) {
      const { seen, shown, written } = await evening(seed, calm)
      for (const [key, seconds] of Object.entries(seen)) {
        const [format, id] = key.split(' ') as [OverlayStudioCanvasFormat, string]
        const { seconds: counted, shown: appearances } = written[id]![format]
        expect(Math.abs(counted - seconds), `evening ${seed}, ${key}: ${counted} of ${seconds}`).toBeLessThan(within)
        // Brief changes between two questions can go unnoticed, so up to three appearances may
        // differ.
        expect(Math.abs(appearances - shown[key]!), `evening ${seed}, ${key}: ${appearances} times`).toBeLessThan(4)
      }
    }
  },
)

test('a page that was silent for half a minute showed its sponsor all the time, and after more nobody knows', () => {
  const page = { project: 'live', format: 'landscape', run: '' } as const
  const afterSilence = (silence: number) => {
    const screen = new ScreenTime()
    screen.see(page, { sponsor: 'tea', left: 60_000 }, 0)
    // The turn ends at 60,000 in both questions, so the silence alone makes the difference.
    return screen.see(page, { sponsor: 'tea', left: 60_000 - silence }, silence)
  }
  expect(afterSilence(30_000)).toEqual({ spent: [{ sponsor: 'tea', ms: 30_000 }] })
  expect(afterSilence(30_001)).toEqual({ spent: [], appeared: 'tea' })
})
