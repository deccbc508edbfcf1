/*
 * Feeds the draw feed a fixed list of server answers and writes the addresses it asks for and the
 * calls it makes into one list, so that their order is checked too.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createDrawFeed } from './draw-feed.ts'

afterEach(() => vi.unstubAllGlobals())

/** What a page asks and hears that gets these answers. */
async function hear(...answers: object[]): Promise<string[]> {
  const said: string[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    said.push(address)
    return new Response(JSON.stringify(answers.shift()))
  })
  const feed = createDrawFeed({
    renamed: () => false,
    drawn: (events) => said.push(`drawn ${events.map(({ id }) => id)}`),
    hidden: (through) => said.push(`hidden ${through}`),
    forgotten: () => said.push('forgotten'),
  })
  // One `read` may use up two answers, since a restarted app is asked again at once; so the loop
  // counts answers, not reads.
  while (answers.length > 0) await feed.read()
  return said
}

// The second answer's `nextAfter` of 1 is below the last draw, 7, which tells of a restart: the
// same read starts over from 0.
test('a page that outlives the app hears of the first draw after it', async () => {
  const said = await hear(
    { events: [{ id: 7 }], nextAfter: 7, hiddenThrough: 3 },
    { events: [], nextAfter: 1, hiddenThrough: 0 },
    { events: [{ id: 1 }], nextAfter: 1, hiddenThrough: 0 },
  )
  expect(said).toEqual([
    ...['/wheel-events?after=0', 'hidden 3', 'drawn 7'],
    ...['/wheel-events?after=7', 'forgotten', '/wheel-events?after=0', 'hidden 0', 'drawn 1'],
  ])
})

// An answer without `nextAfter` sets the address back to 0 but keeps 7 as the last draw, so 7 is
// left out when it comes again.
test('a page that comes back on air gets what is going on, and nothing that another scene has revealed', async () => {
  const said = await hear(
    { events: [{ id: 7 }], nextAfter: 7, hiddenThrough: 0 },
    { events: [], providerRead: false },
    { events: [{ id: 7 }, { id: 9 }], nextAfter: 9, hiddenThrough: 0 },
  )
  expect(said).toEqual([
    ...['/wheel-events?after=0', 'hidden 0', 'drawn 7'],
    '/wheel-events?after=7',
    ...['/wheel-events?after=0', 'hidden 0', 'drawn 9'],
  ])
})
