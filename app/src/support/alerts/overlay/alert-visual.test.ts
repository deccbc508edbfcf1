/*
 * Checks how a picture is loaded for a card, with `decode` stubbed because loading waits for it.
 */
import { expect, test, vi } from 'vitest'
import { createAlertVisual } from './alert-visual.ts'
import { normalizePageAlert } from './page-alert.ts'

test('a moving picture begins anew on the next card', async () => {
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockResolvedValue()
  const alert = normalizePageAlert({ visualUrl: '/asset/party', visualMimeType: 'image/gif' })!
  // Both are loaded from one alert, so only the turn added to the address can tell them apart.
  const pictures = await Promise.all([alert, alert].map((shown) => createAlertVisual(shown).loaded))
  const [onScreen, next] = pictures.map((picture) => picture!.element.src)
  expect(next).toContain('/asset/party')
  expect(next).not.toBe(onScreen)
})

test.each([
  ['the creator chose', '/asset/party', true],
  ['the viewer has', 'https://pictures.example/ada.png', false],
])('a lost picture that %s: is it a fault?', async (_, visualUrl, failed) => {
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockRejectedValue(new Error('EncodingError'))
  const profileImageUrl = 'https://pictures.example/ada.png'
  // The viewer's picture fails as well, so nothing is left to show in either case. `failed` is
  // settled only once `loaded` has answered.
  const visual = createAlertVisual(normalizePageAlert({ visualUrl, profileImageUrl })!)
  expect(await visual.loaded).toBeUndefined()
  expect(visual.failed).toBe(failed)
})
