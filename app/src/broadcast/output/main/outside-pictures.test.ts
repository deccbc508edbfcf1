/*
 * Calls the handler that `serveOutsidePictures` registers, without a server, and checks which
 * addresses and bodies it passes on. `ask` stubs `fetch`, looks the route up in a fresh router and
 * boils the answer down to one value: the media type on success, the status otherwise. The stub is
 * global, so it is taken back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type OverlayRequest, OverlayRouter } from '../../../base/core/main/index.ts'
import { OUTSIDE_PICTURE } from '../graphics-messages.ts'
import { serveOutsidePictures } from './outside-pictures.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * Only the PNG signature and the big-endian width and height at bytes 16 and 20 are filled in.
 * `png(9000)` is thus 64 bytes long and far below the byte limit: what gets it refused is the size
 * it declares.
 */
function png(side: number): Uint8Array<ArrayBuffer> {
  const data = Buffer.alloc(64)
  data.write('\x89PNG\r\n\x1a\n', 'latin1')
  data.writeUInt32BE(side, 16)
  data.writeUInt32BE(side, 20)
  return data
}

const emote = 'https://static-cdn.jtvnw.net/emoticons/v2/25/default/dark/1.0'
const gift = 'https://p16-webcast.tiktokcdn.com/img/rose.png~tplv-obj.webp?x=1'

async function ask(
  address: string,
  held: Uint8Array<ArrayBuffer> | string | undefined,
  run = 'run',
): Promise<string | number> {
  vi.stubGlobal('fetch', async (asked: string) => {
    // Fails as an unreachable host would, also when the handler fetches another address than the
    // one it was asked for.
    if (asked !== address || held === undefined) throw new TypeError('fetch failed')
    return new Response(held)
  })
  const router = new OverlayRouter()
  serveOutsidePictures(router)
  const found = router.find('GET', OUTSIDE_PICTURE)
  if (!found || 'allow' in found) throw new Error('There is no such route.')
  const query = new URLSearchParams({ address })
  // A picture is answered without a status, which counts as 200 here.
  const { status = 200, type = '' } = await found.route.handler({ query, source: { run } } as unknown as OverlayRequest)
  return status === 200 ? type : status
}

test.each<[string, string, Uint8Array<ArrayBuffer> | string | undefined, string | number]>([
  ['an emote', emote, png(28), 'image/png'],
  ['a gift', gift, png(100), 'image/png'],
  [
    'a picture from anywhere else',
    'https://static-cdn.jtvnw.net.example/emoticons/v2/25/default/dark/1.0',
    png(28),
    404,
  ],
  ['an address of this computer', 'http://127.0.0.1/', png(28), 404],
  ['a page in the place of a picture', emote, '<script>', 404],
  ['a picture that is huge once it is drawn', gift, png(9000), 404],
  ['a platform that doesn’t answer', emote, undefined, 404],
])('%s is answered as it should be', async (_, address, held, answer) => {
  expect(await ask(address, held)).toBe(answer)
})

test('only a broadcast’s own pages get pictures from elsewhere', async () => {
  // The same emote succeeds above with a run, so the empty run alone makes this a 404.
  expect(await ask(emote, png(28), '')).toBe(404)
})
