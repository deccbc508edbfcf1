/*
 * Plays a whole evening with one deck key against a fake core: no key yet, a first key, a renewed
 * one, a loading window, a double press and an account that is no longer paired. Each press looks
 * up the POST route and calls its handler, so a refusal arrives as a status. All steps share one
 * core, one account and one list of pushes, so their order counts.
 */
import { expect, test } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { OverlayRequest } from '../../../base/core/main/index.ts'
import { controlDeckBridge } from '../bridge.ts'
import { startControlDeck } from './index.ts'

test('only the key in force opens the deck’s actions, and nobody reads it in the file', async () => {
  const core = await createFakeCore({ saved: { creatorId: 'ada' } })
  const copied: string[] = []
  Object.assign(core.desktop, { clipboard: { writeText: (text: string) => void copied.push(text) } })
  // Turning the text round stands in for encryption: what is saved differs from the key and can
  // still be turned back.
  core.desktop.safeStorage.encryptString = (secret) => Buffer.from([...secret].reverse().join(''))
  core.desktop.safeStorage.decryptString = (bytes) => [...bytes.toString()].reverse().join('')
  const account = { paired: true }
  startControlDeck(core, account)
  const key = async (renew = false) => {
    await core.ask(controlDeckBridge.copyControlDeckKey, renew)
    return copied.at(-1)!
  }
  async function press(action: string, token?: string): Promise<number> {
    const found = core.server.find('POST', `/control-deck/${action}`)
    if (!found || 'allow' in found) throw new Error('Nobody answers.')
    const request = { rest: found.rest, headers: { 'x-qiv-local-token': token } } as unknown as OverlayRequest
    try {
      return (await found.route.handler(request)).status ?? 200
    } catch (error) {
      // The handler throws its refusals, so their status is taken from the error.
      return (error as { status: number }).status
    }
  }
  expect([await press('test-alert'), await press('test-alert', '')]).toEqual([403, 403])
  const first = await key()
  expect(await key()).toBe(first)
  // The key is checked before the action, so an unknown action gives 404 only to a sender with the
  // right key.
  expect([await press('test-alert', first), await press('anything', first)]).toEqual([200, 404])
  const second = await key(true)
  expect([await press('test-alert', first), await press('test-alert', second)]).toEqual([403, 200])
  expect(core.valuesOf(controlDeckBridge.onStreamDeckAction)).toEqual(['test-alert', 'test-alert'])
  expect([...core.files.texts.values()].join()).not.toContain(second)

  // A page that is being loaded would do it later, when nobody expects it any more.
  core.bridge.pageLoads()
  expect(await press('test-alert', second)).toBe(409)
  core.bridge.featuresListen()

  // Whoever isn't sure whether the key has worked presses it again.
  const pressed = ['toggle-stream-assistant', 'toggle-stream-assistant', 'toggle-chat-reading']
  for (const action of pressed) expect(await press(action, second)).toBe(200)
  // The first two pushes are the test alerts from above. Of the two toggles within a second only
  // one is passed on, though both were answered with 200.
  expect(core.valuesOf(controlDeckBridge.onStreamDeckAction).slice(2)).toEqual(pressed.slice(1))

  // The handler looks at `paired` on every press, so changing the shared object is enough.
  account.paired = false
  expect(await press('toggle-chat-reading', second)).toBe(409)
})
