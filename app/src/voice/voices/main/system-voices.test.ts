/*
 * Checks the reading of the voice list with a runner that returns prepared output, and the sharing
 * of that list with a clock that the test sets by hand. No program is started and no time has to
 * pass.
 */
import { expect, test, vi } from 'vitest'
import { createSystemVoiceCatalog, readWindowsVoiceCatalog } from './system-voices.ts'

const answering = (output: string) => ({ run: vi.fn(async () => output) })

test('lists the names that the program prints, each once', async () => {
  const names = ['Microsoft David Desktop', 'Voice with 日本語', 'Microsoft David Desktop']
  // The byte order mark and the line end surround the JSON here, and both must be gone before it
  // is parsed.
  const programs = answering(`\uFEFF${JSON.stringify(names)}\r\n`)
  expect(await readWindowsVoiceCatalog(programs, 'voices.exe')).toEqual([
    { id: 'native:Microsoft David Desktop', name: 'Microsoft David Desktop (Windows)' },
    { id: 'native:Voice with 日本語', name: 'Voice with 日本語 (Windows)' },
  ])
  expect(programs.run).toHaveBeenCalledWith('voices.exe', ['voices'], { limit: 5000, most: 65_536 })
})

// The last two cases lie one past their limits of 256 characters and 128 names.
test.each([
  ['null', null],
  ['an empty and a wrong name', ['', 3]],
  ['a blank name', [' ']],
  ['an endless name', ['x'.repeat(257)]],
  ['too many names', Array.from({ length: 129 }, (_, index) => `Voice ${index}`)],
])('refuses %s', async (_case, names) => {
  const reading = readWindowsVoiceCatalog(answering(JSON.stringify(names)), 'voices.exe')
  await expect(reading).rejects.toThrow('Windows voice discovery returned an invalid list.')
})

test('shares one reading for a minute, but never its failure', async () => {
  const voices = () => [{ id: 'native:Zira', name: 'Zira (Windows)' }]
  // Only the first call rejects; later ones return a fresh list.
  const load = vi.fn(async () => voices()).mockRejectedValueOnce(new Error('Blocked.'))
  let now = 0
  const read = createSystemVoiceCatalog(load, () => now)
  const failures = await Promise.allSettled([read(), read()])
  expect(failures.map(({ status }) => status)).toEqual(['rejected', 'rejected'])

  const [mine, yours] = await Promise.all([read(), read()])
  // Spoils one caller's list to show that the other caller and the kept list have their own
  // copies.
  mine![0]!.name = 'Changed'
  mine!.length = 0
  expect(yours).toEqual(voices())
  now = 59_999
  expect(await read()).toEqual(voices())
  expect(load).toHaveBeenCalledTimes(2)
  // The list was read at 0, so it still holds at 59,999 and has expired at exactly 60,000.
  now = 60_000
  await read()
  expect(load).toHaveBeenCalledTimes(3)
})
