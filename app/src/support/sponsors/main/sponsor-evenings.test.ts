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
const formats: readonly OverlayStudioCanvasFormat[] = ['landscape', 'portrait']
const TICK = 100

interface Source {
  project: string
  format: OverlayStudioCanvasFormat
  open: boolean
  asksAt: number
}

/** Four sources that come and go: two of one page, one of another project beside them, and a tall one. */
const sources = (): Source[] =>
  [
    ['live', 'landscape'],
    ['live', 'landscape'],
    ['break', 'landscape'],
    ['live', 'portrait'],
  ].map(([project, format]) => ({
    project: project!,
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
  let clock = Date.UTC(2026, 11, 31, 20)
  for (let now = 0; now < 40 * 60_000; now += TICK) {
    clock += TICK
    // The computer sleeps, somebody sets its clock, and scenes change.
    if (random() < 0.0002) now += 3_600_000
    if (!calm && random() < 0.0002) clock += Math.round((random() - 0.5) * 1000) * 3_600
    const changing = all[Math.floor(random() * all.length)]!
    if (!calm && random() < 0.002) changing.open = !changing.open
    for (const format of formats) {
      const { sponsor, endsAt } = sponsorTurn(sponsors, format, clock)!
      const open = all.filter((source) => source.format === format && source.open)
      if (open.length > 0) seen[`${format} ${sponsor.id}`] = (seen[`${format} ${sponsor.id}`] ?? 0) + TICK / 1000
      for (const source of all.filter((one) => one.format === format && one.asksAt <= now)) {
        source.asksAt = now + 300 + Math.floor(random() * 3) * TICK
        if (source.open) counts.see(stream, source, { sponsor: sponsor.id, left: endsAt - clock }, now)
        else counts.hide(stream, source, now)
      }
    }
    if (random() < 0.005) {
      // A full disk loses nothing.
      if (random() < 0.3) files.broken.add('/ledger.json')
      await counts.flush()
      files.broken.clear()
    }
  }
  await counts.flush(true)
  counts.stop()
  const [written] = (await store.get('ann')).streams
  return { seen, written: written!.sponsors }
}

test.each([
  // A source that comes or goes is noticed with its next question.
  { calm: false, within: 8 },
  { calm: true, within: 1.5 },
])(
  'every second on screen counts once, whatever pages, clocks and disks do (calm: $calm)',
  async ({ calm, within }) => {
    for (let seed = 1; seed <= 10; seed += 1) {
      const { seen, written } = await evening(seed, calm)
      for (const [key, seconds] of Object.entries(seen)) {
        const [format, id] = key.split(' ') as [OverlayStudioCanvasFormat, string]
        const counted = written[id]![format].seconds
        expect(Math.abs(counted - seconds), `evening ${seed}, ${key}: ${counted} of ${seconds}`).toBeLessThan(within)
      }
    }
  },
)

test('a page that was silent for half a minute showed its sponsor all the time, and after more nobody knows', () => {
  const page = { project: 'live', format: 'landscape' } as const
  const afterSilence = (silence: number) => {
    const screen = new ScreenTime()
    screen.see(page, { sponsor: 'tea', left: 60_000 }, 0)
    return screen.see(page, { sponsor: 'tea', left: 60_000 - silence }, silence)
  }
  expect(afterSilence(30_000)).toEqual({ spent: [{ sponsor: 'tea', ms: 30_000 }] })
  expect(afterSilence(30_001)).toEqual({ spent: [], appeared: 'tea' })
})
