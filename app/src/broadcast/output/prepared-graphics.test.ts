/*
 * Checks that checkedPageAddress accepts one exact address for a scene, format and plane, and
 * throws for the variations listed here. Apart from the last entry, each of them alters a single
 * part of the good address.
 */
import { expect, test } from 'vitest'
import { checkedPageAddress, type FrozenGraphics } from './prepared-graphics.ts'

const good = 'http://127.0.0.1:17841/browser/background/my%20scene?format=portrait&embedded=1'

function check(url: string, runId = 'run'): string {
  // The space in the scene's id must appear as `%20` in the address, or the comparison fails.
  const graphics = { sceneId: 'my scene', format: 'portrait', backdrop: { url, runId } } as FrozenGraphics
  return checkedPageAddress(graphics, 'backdrop').href
}

test('only the very page that was prepared is loaded', () => {
  expect(check(good)).toBe(good)
  const others = [
    good.replace('http:', 'https:'),
    good.replace('127.0.0.1', 'example.org'),
    good.replace('127', 'me:pass@127'),
    good.replace('background', 'foreground'),
    good.replace('portrait', 'landscape'),
    good.replace('&embedded=1', ''),
    `${good}&preview=1`,
    'no address',
  ]
  for (const url of others) expect(() => check(url), url).toThrow('Use prepared local Tavrin output graphics.')
  // A page without a run is refused even when its address is right.
  expect(() => check(good, '')).toThrow()
})
