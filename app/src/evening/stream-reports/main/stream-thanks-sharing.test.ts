/*
 * Runs the sharing function against a fake host whose creator, browser and lookup a test can
 * change. The function is built once and reaches these variables through closures, so a new value
 * counts from the next read. Copies and openings go into one ordered log, which shows both what
 * happened and that a refusal left nothing behind.
 */
import { beforeEach, expect, test } from 'vitest'
import { fakeRecap } from '../fake-recap.ts'
import { createSupporterSharing } from './stream-thanks-sharing.ts'

const credits = [{ category: 'followers', title: 'Bo follows', platform: 'Twitch', reference: '1' } as const]
/**
 * The first report leans on the fake's defaults, which have to agree with the id `evening` and the
 * creator `ada` used below.
 */
const reports = [
  fakeRecap({ credits }),
  fakeRecap({ id: 'quiet' }),
  fakeRecap({ id: 'theirs', credits, creatorId: 'ben' }),
]

let creator: string
let browser: boolean
let onFind: () => void
const done: string[] = []
beforeEach(() => {
  creator = 'ada'
  browser = true
  onFind = () => {}
  // Emptied in place, since the host keeps pushing to this same array.
  done.length = 0
})

const share = createSupporterSharing({
  creator: () => creator,
  async find(recapId) {
    // Runs between the two moments at which sharing reads the creator.
    onFind()
    return reports.find(({ id }) => id === recapId)
  },
  copy: async (text) => void done.push(`copied ${text}`),
  async open(address) {
    if (!browser) throw new Error('No browser.')
    done.push(`opened ${address}`)
  },
})
/**
 * `fields` is spread last, so even an explicit `text: undefined` replaces the default.
 */
const ask = (fields: object) =>
  share({ recapId: 'evening', destination: 'x', action: 'open', text: 'Thanks', ...fields })

test('each way of sharing does what its sentence says, and posts nothing', async () => {
  expect(await ask({ action: 'copy-list', text: undefined })).toEqual({
    detail: 'Recorded supporter list copied. Nothing was posted.',
  })
  expect(await ask({ action: 'copy-message' })).toEqual({
    detail: 'Thank-you draft copied. Review it before publishing.',
  })
  expect(await ask({})).toEqual({ detail: 'X draft opened. Review and publish it there.' })
  await ask({ destination: 'facebook' })
  expect(done).toEqual([
    'copied Bo follows (Twitch)',
    'copied Thanks',
    'opened https://x.com/intent/post?text=Thanks',
    'copied Thanks',
    'opened https://www.facebook.com/',
  ])
  browser = false
  await expect(ask({ destination: 'club' })).rejects.toThrow('The draft was copied, but your browser could not open.')
  // The log ended with an opened address before, so this entry proves a new copy was made ahead of
  // the failure.
  expect(done.at(-1)).toBe('copied Thanks')
  await expect(ask({})).rejects.toThrow('Your browser could not open. Copy the message and open X yourself.')
})

// `toThrow` accepts part of a message, so a row may give only its beginning.
test.each<[object, string]>([
  [{ destination: 'elsewhere' }, 'Choose a saved stream and sharing destination.'],
  [{ action: 'post' }, 'Choose a saved stream and sharing destination.'],
  [{ recapId: 3 }, 'Choose a saved stream and sharing destination.'],
  [{ recapId: 'theirs' }, 'This stream is no longer available for the selected creator.'],
  [{ recapId: 'gone' }, 'This stream is no longer available for the selected creator.'],
  [{ recapId: 'quiet' }, 'No supporter entries were retained for this stream.'],
  [{ text: ' \n' }, 'Enter a message of up to 10,000 characters.'],
  [{ text: 'a'.repeat(281) }, 'Shorten the X draft to 280 estimated characters'],
  [{ destination: 'facebook', text: 'a'.repeat(10_001) }, 'Enter a message of up to 10,000 characters.'],
  [{ destination: 'copy' }, 'Choose X, Facebook or Club to open a destination.'],
])('%j is refused before anything is copied or opened', async (fields, sentence) => {
  await expect(ask(fields)).rejects.toThrow(sentence)
  expect(done).toEqual([])
})

test('a creator who leaves while the report is looked up shares nothing', async () => {
  // The report still belongs to `ada`; only the second look at the creator can refuse here.
  onFind = () => {
    creator = 'ben'
  }
  await expect(ask({})).rejects.toThrow('This stream is no longer available for the selected creator.')
  expect(done).toEqual([])
})
