/*
 * Checks in which order `Listeners` tells its news, how it reports failures, and what happens when
 * a listener leaves midway.
 */
import { expect, test, vi } from 'vitest'
import { Listeners } from './listeners.ts'

test('whoever needs no time has heard the news when the teller goes on', () => {
  const heard: string[] = []
  const news = new Listeners<string>()
  news.add((word) => heard.push(word))
  news.add((word) => heard.push(word))
  // Not awaited: `tell` runs straight through until a listener answers with a promise, and neither
  // does here.
  void news.tell('now')
  expect(heard).toEqual(['now', 'now'])
})

test('tells everybody in turn, and reports a listener that fails once until it works again', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  const heard: string[] = []
  const news = new Listeners<string>()
  const full = new Error('The disk is full.')
  news.add(async (word) => {
    if (word.startsWith('bad')) throw full
  })
  news.add((word) => heard.push(word))

  const failures: unknown[] = []
  for (const word of ['bad', 'bad again', 'good', 'bad once more']) failures.push(...(await news.tell(word)))
  expect(heard).toEqual(['bad', 'bad again', 'good', 'bad once more'])
  // All three failures are in the answers, but "bad again" is not logged, as the listener was
  // already marked as failing. "good" clears that mark, so "bad once more" is logged again.
  expect([failures, report.mock.calls.map(([, error]) => error)]).toEqual([
    [full, full, full],
    [full, full],
  ])
  report.mockRestore()
})

test('whoever leaves while news are told hears no more of them, and nobody else misses any', () => {
  const heard: string[] = []
  const news = new Listeners<string>()
  const leave = news.add((word) => {
    heard.push(`first ${word}`)
    leave()
  })
  news.add((word) => heard.push(word))
  // Leaving puts a new array in place while the loop goes on over the old one, so the second
  // listener isn't skipped.
  news.tellNow('one')
  news.tellNow('two')
  expect(heard).toEqual(['first one', 'one', 'two'])
})
