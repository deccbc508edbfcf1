/*
 * Runs `CounterRecord` against real JSON files in a temporary folder that each test gets anew.
 * `open` builds a counter with nothing in memory, so a second `open` within a test acts as a
 * restart: it sees just what reached the disk. The tests change the state through one counter,
 * then compare the answer, the bytes of its file, the names beside it and what a reopened counter
 * reads.
 */
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { JsonFiles } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { CountedGift } from '../counted-gifts.ts'
import { CounterRecord } from './counter-record.ts'

interface Tally {
  total: number
  directReceipts: CountedGift[]
}

let folder = ''
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-counter-'))
})
afterEach(() => rm(folder, { recursive: true }))

/** Files of an app that is killed before its nth write, or halfway through it. */
class MortalFiles extends JsonFiles {
  writesLeft = Number.POSITIVE_INFINITY
  readonly #end = Promise.withResolvers<void>()
  readonly killed = this.#end.promise

  override write(path: string, value: unknown, check?: () => void): Promise<void> {
    // A write after the end stays pending instead of rejecting. A rejection would run the cleanup
    // in `ReceiptJournal.save`, which a killed process can't do.
    return this.#alive() ? super.write(path, value, check) : new Promise(() => {})
  }

  override writeCompact(path: string, value: unknown): Promise<void> {
    return this.#alive() ? super.writeCompact(path, value) : new Promise(() => {})
  }

  #alive(): boolean {
    // With `writesLeft` at 1, the first write brings it to 0 and goes through; the next brings it
    // to -1, settles `killed` and never ends.
    this.writesLeft -= 1
    if (this.writesLeft < 0) this.#end.resolve()
    return this.writesLeft >= 0
  }
}

async function open(files: JsonFiles = new JsonFiles()) {
  const { account, settings, profile } = await createFakeCore({ saved: { creatorId: 'ada' } })
  const counter = new CounterRecord<Tally>(
    { account, files, profile: { ...profile, userData: folder } },
    {
      file: 'goal.json',
      journal: 'goal-receipts',
      // The default serves a creator without a file. `directReceipts` needs its own, because an
      // empty list is saved without a journal and comes back missing.
      read(stored = { total: 0, directReceipts: [] }) {
        const { total, directReceipts = [] } = record(stored)
        if (typeof total !== 'number') throw new Error('This is no total.')
        return { total, directReceipts: directReceipts as CountedGift[] }
      },
      unreadable: 'Your total could not be read, and was left unchanged.',
      creatorChanged: 'Your account changed.',
    },
  )
  return { counter, settings, names: async () => (await readdir(dirname(counter.file()))).sort() }
}

/**
 * `take` numbers each receipt by the total before it, so a total of 3 must come with the receipts
 * 0, 1 and 2. A lost or doubled one shows up at once.
 */
const gift = (number: number): CountedGift => ({ key: String(number).padStart(64, '0'), at: number })
const take = ({ total, directReceipts }: Tally): Tally => ({
  total: total + 1,
  directReceipts: [...directReceipts, gift(total)],
})

test('a total and its receipts are saved together, whichever write the app is killed at', async () => {
  for (let writes = 0; writes <= 6; writes += 1) {
    const files = new MortalFiles()
    const { counter } = await open(files)
    // The folder is kept between rounds, so the total goes on from what the last round left.
    const { total: before } = await counter.get()
    files.writesLeft = writes
    let done = 0
    const changes = [1, 2, 3].map(() => counter.change(take).then(() => (done += 1)))
    // A change that was cut off never settles, so `Promise.all` alone would wait forever.
    await Promise.race([Promise.all(changes), files.killed])

    const again = await open()
    const { total, directReceipts } = await again.counter.get()
    expect(total).toBe(before + done)
    expect(directReceipts).toEqual(Array.from({ length: total }, (_, number) => gift(number)))
    // Whatever is saved next, no receipts of a save that was cut off stay behind.
    await again.counter.change((state) => ({ ...state, seen: writes }))
    const journals = (await again.names()).filter((name) => name !== 'goal.json')
    expect(journals).toEqual(total > 0 ? [expect.stringMatching(/^goal-receipts\.[0-9a-f-]{36}\.json$/)] : [])
  }
})

test('the file stays small, and a change of the total alone leaves the receipts alone', async () => {
  const { counter, names } = await open()
  // The keys alone take 900 × 64 = 57,600 characters, far over the limit below, so the receipts
  // must lie elsewhere.
  const directReceipts = Array.from({ length: 900 }, (_, number) => gift(number))
  await counter.change((state) => ({ ...state, directReceipts }))
  const before = await names()
  await counter.change((state) => ({ ...state, total: 5 }))
  // Each new journal gets a random id in its name, so equal names mean that the old one was kept.
  expect(await names()).toEqual(before)
  expect((await stat(counter.file())).size).toBeLessThan(8192)
  await counter.change((state) => ({ ...state, directReceipts: [] }))
  expect(await names()).toEqual(['goal.json'])
})

test('a refused change leaves file and state as they were, and holds up no other', async () => {
  const { counter, settings } = await open()
  await counter.change(take)
  const body = await readFile(counter.file(), 'utf8')
  let checks = 0
  const late = counter.change(take, undefined, () => {
    checks += 1
    // The first two checks come before and after `edit`; the third comes from the write of the
    // counter's file, when the new journal already exists.
    if (checks === 3) throw new Error('Just before the file is replaced.')
  })
  await expect(late).rejects.toThrow('Just before')
  expect(await readFile(counter.file(), 'utf8')).toBe(body)
  expect((await counter.change(take)).total).toBe(2)
  const foreign = counter.change(async (state) => {
    // The change belongs to the creator at the time of the call, so the check after `edit` refuses
    // it.
    await settings.change({ creatorId: 'ben' })
    return take(state)
  })
  await expect(foreign).rejects.toThrow('Your account changed.')
  expect((await counter.snapshot('ada')).total).toBe(2)
})

test('a change that could never be read again is refused, and leaves what was there', async () => {
  const { counter } = await open()
  await counter.change(take)
  // JSON turns `NaN` into `null`, which `read` refuses before anything is written.
  await expect(counter.change((state) => ({ ...state, total: Number.NaN }))).rejects.toThrow('This is no total.')
  expect(await (await open()).counter.get()).toMatchObject({ total: 1 })
  expect((await counter.change(take)).total).toBe(2)
})

test('a damaged file is never replaced', async () => {
  const { counter } = await open()
  await counter.change(take)
  await writeFile(counter.file(), '{bad')
  // The first counter would go on from memory and never notice the damage.
  const again = await open()
  await expect(again.counter.change(take)).rejects.toThrow('left unchanged')
  expect(await readFile(counter.file(), 'utf8')).toBe('{bad')
})

test('what could not be saved holds all the same, and is written with the next change', async () => {
  const { counter } = await open()
  await counter.change(take)
  counter.hold('ada', { total: 40, directReceipts: [] })
  expect(await counter.get()).toMatchObject({ total: 40 })
  // An edit that changes nothing normally skips the write, but a held state still counts as
  // unsaved.
  await counter.change((state) => state)
  expect(await (await open()).counter.get()).toMatchObject({ total: 40 })
})
