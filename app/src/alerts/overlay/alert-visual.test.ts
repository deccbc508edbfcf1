/*
 * Makes two visuals for one GIF alert and expects the second to have an address of its own that
 * still contains /asset/party.
 */
import { expect, test, vi } from 'vitest'
import { createAlertVisual } from './alert-visual.ts'
import { normalizePageAlert } from './page-alert.ts'

test('a moving picture begins anew on the next card', async () => {
  // loadImage awaits decode(), so it is answered here without a real picture.
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockResolvedValue()
  const alert = normalizePageAlert({ visualUrl: '/asset/party', visualMimeType: 'image/gif' })!
  const pictures = await Promise.all([alert, alert].map((shown) => createAlertVisual(shown).loaded))
  const [onScreen, next] = pictures.map((picture) => picture!.element.src)
  expect(next).toContain('/asset/party')
  expect(next).not.toBe(onScreen)
})
