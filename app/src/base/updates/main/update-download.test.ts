/*
 * Exercises the resumable download against a scripted server and a real temporary folder. Each
 * test lists the server's answers in order; the fake `fetch` records the requested ranges and the
 * fake `wait` records pauses without waiting. Comparing ranges, pauses and the partial file shows
 * whether a download was resumed, restarted or dropped.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { downloadUpdateFile, type UpdateDownloadOptions, updateDownloadStatus } from './update-download.ts'

/**
 * Each byte is the digit of its own offset, so a misplaced piece shows in the text.
 */
const whole = Buffer.from('0123456789')
let folder: string
let partial: string
let pauses: number[]
let ranges: (string | null)[]

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-download-'))
  partial = join(folder, 'partial')
  pauses = []
  ranges = []
})
afterEach(() => rm(folder, { recursive: true }))

type Answer = (from: number, signal: AbortSignal) => Response | Promise<Response>

function options(answers: Answer[], more: Partial<UpdateDownloadOptions> = {}): UpdateDownloadOptions {
  return {
    url: 'https://control.test/downloads/setup.exe',
    size: whole.length,
    sha256: 'ab',
    partial,
    progress() {},
    wait: async (pause) => void pauses.push(pause),
    fetch: async (_address, request) => {
      const range = new Headers(request?.headers).get('range')
      ranges.push(range)
      // The last answer is never used up: `[first(4), refusal]` refuses every request after the
      // first.
      const answer = answers.length > 1 ? answers.shift()! : answers[0]!
      return answer(Number(/\d+/.exec(range ?? '')?.[0] ?? 0), request!.signal!)
    },
    ...more,
  }
}

/**
 * `part(4)` is a 206 with `bytes 4-9/10`. `part(0, 4)` is a 200 that ends cleanly after four
 * bytes, which the download must notice by counting.
 */
const part = (from: number, to = whole.length) =>
  new Response(whole.subarray(from, to), {
    status: from ? 206 : 200,
    headers: from ? { 'content-range': `bytes ${from}-9/10` } : {},
  })
const rest: Answer = (from) => part(from)
const first =
  (bytes: number): Answer =>
  () =>
    part(0, bytes)
const page: Answer = () =>
  new Response('<html>Sign in</html>', { headers: { 'content-type': 'text/html; charset=utf-8' } })
const refusal: Answer = () => new Response('', { status: 503 })
/**
 * Settles only when the stall timer aborts the request, hence the short `stallMs` below.
 */
const silence: Answer = (_, signal) =>
  new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason)))

// The last column holds the expected ranges. A part starting at 2 instead of 4 discards the
// partial file, so the next request has no range; a sign-in page leaves it alone, so byte 4 is
// asked for again.
test.each<[string, Answer[], (string | null)[]]>([
  ['is cut', [first(4), rest], [null, 'bytes=4-']],
  ['answers with the whole file again', [first(4), () => part(0)], [null, 'bytes=4-']],
  ['answers with another part than was asked for', [first(4), () => part(2), rest], [null, 'bytes=4-', null]],
  ['sends the sign-in page of a network', [first(4), page, rest], [null, 'bytes=4-', 'bytes=4-']],
  ['is down for a moment', [first(4), refusal, rest], [null, 'bytes=4-', 'bytes=4-']],
  ['goes silent', [first(4), silence, rest], [null, 'bytes=4-', 'bytes=4-']],
])('gets the file whole from a server that %s', async (_, answers, asked) => {
  await downloadUpdateFile(options(answers, { stallMs: 50 }))
  expect(ranges).toEqual(asked)
  expect(await readFile(partial, 'utf8')).toBe('0123456789')
})

test('gives up after a while, and goes on from there the next time', async () => {
  await expect(downloadUpdateFile(options([first(4), refusal]))).rejects.toThrow('so it was paused')
  // Six attempts have five pauses between them. The fifth would be 2000 × 2⁴ = 32,000 and is
  // capped at 30,000.
  expect(pauses).toEqual([2000, 4000, 8000, 16_000, 30_000])
  ranges = []
  await downloadUpdateFile(options([rest]))
  expect(ranges).toEqual(['bytes=4-'])
})

test('never adds to the bytes of another release', async () => {
  await writeFile(partial, 'other')
  // Only the address differs from what `options` asks for, and that alone must prevent resuming.
  await writeFile(`${partial}.json`, '{"url":"https://control.test/other","size":10,"sha256":"AB"}')
  await downloadUpdateFile(options([rest]))
  expect([ranges, await readFile(partial, 'utf8')]).toEqual([[null], '0123456789'])
})

test('refuses a file that is longer than announced', async () => {
  // The ten-byte piece exceeds the announced nine, which is final: no second request, and the
  // partial file is deleted.
  await expect(downloadUpdateFile(options([rest], { size: 9 }))).rejects.toThrow('exceeded its expected size')
  expect(ranges).toHaveLength(1)
  await expect(readFile(partial)).rejects.toThrow('ENOENT')
})

test('leaves a disk alone that has no room for it', async () => {
  // Room is checked before the request, so no range is recorded.
  await expect(downloadUpdateFile(options([rest], { size: 2 ** 50 }))).rejects.toThrow('Free some space')
  expect(ranges).toEqual([])
})

test('stops when its caller wants it to, and keeps what is there', async () => {
  const stop = async () => 'A stream has begun.'
  // One attempt leaves four bytes behind. `stop` is asked before a piece is written, so they stay
  // as they were.
  await downloadUpdateFile(options([first(4)], { attempts: 1 })).catch(() => {})
  await expect(downloadUpdateFile(options([rest], { stop }))).rejects.toThrow('A stream has begun.')
  expect(await readFile(partial, 'utf8')).toBe('0123')
})

test('says how far it is', () => {
  const megabyte = 1024 ** 2
  expect(updateDownloadStatus(140 * megabyte, 280 * megabyte)).toBe('Downloading update… 50% (140 of 280 MB)')
  // The percentage is rounded down (16.67 to 16), while megabytes are rounded to the nearest (0.5
  // to 1).
  expect(updateDownloadStatus(0.5 * megabyte, 3 * megabyte)).toBe('Downloading update… 16% (1 of 3 MB)')
})
