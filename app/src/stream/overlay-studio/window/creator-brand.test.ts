/*
 * Drives the creator's picture and accent color in a fake window, against a bridge that keeps one
 * configuration in memory. The tests mount the controls, act on them as a person would, wait for
 * pending promises and then read the document. The accent sits on the document's root element
 * rather than in the controls, which is why it is read from there.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { createEditing } from '../../overlay-projects/window/index.ts'
import { restoreAccent } from './creator-accent.ts'
import { mountCreatorBrand } from './index.ts'

const ID = '6f0c1c8e-0000-4000-8000-000000000001'
const ADDRESS = `http://127.0.0.1:17843/studio-asset/${ID}`
const picture = { id: ID, fileName: `${ID}.png`, mimeType: 'image/png', suggestedAccentColor: '#ffd166' }

/**
 * Gives the promises started by a click or a mount time to finish before anything is checked.
 */
const settled = () => wait(0)
const root = document.documentElement
const avatar = () => document.querySelector<HTMLElement>('.sidebarAvatar')!
const find = <Wanted extends HTMLElement>(id: string) => document.getElementById(id) as Wanted
const status = () => find('creatorAppearanceStatus').textContent

/** The window beside a main process that keeps one configuration. */
async function mounted(fields: Partial<OverlayStudioConfig> = {}) {
  let saved = normalizeOverlayStudioConfig({ assets: [picture], ...fields })
  const bridge = {
    overlayStudioConfig: vi.fn(async () => saved),
    saveOverlayStudio: vi.fn(async (edit: Partial<OverlayStudioConfig>, _creatorId?: string) => {
      // An edit is laid over the saved configuration and normalized, so later reads see it in
      // full.
      saved = normalizeOverlayStudioConfig({ ...saved, ...edit })
      return saved
    }),
    chooseOverlayStudioAsset: vi.fn(async () => saved.assets[0]),
  }
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'ann' })
  const editing = createEditing(shell, bridge)
  const brand = mountCreatorBrand(shell, bridge, {
    editing,
    hostedPages: { provideContextBar: (_, { controls }) => document.body.append(controls) },
  })
  await settled()
  return { brand, bridge, saved: () => saved }
}

test('a chosen picture colours the window', async () => {
  const { bridge, saved } = await mounted()
  expect([root.style.getPropertyValue('--creator-accent'), avatar().textContent]).toEqual(['#a855f7', 'QI'])
  find('chooseCreatorImage').click()
  await settled()
  expect(bridge.chooseOverlayStudioAsset).toHaveBeenCalledWith({ imageOnly: true, reserved: true })
  expect(bridge.saveOverlayStudio.mock.calls[0]?.[1]).toBe('ann')
  expect(saved().creatorImageAssetId).toBe(ID)
  // With no choice of their own, the creator gets the picture's suggested color, and black text
  // for contrast on that light yellow.
  expect(root.style.getPropertyValue('--creator-accent')).toBe('#ffd166')
  expect(root.style.getPropertyValue('--creator-accent-text')).toBe('#000000')
  expect([avatar().textContent, avatar().style.backgroundImage]).toEqual(['', `url("${ADDRESS}")`])
  expect(find('studioCreatorImagePreview').getAttribute('src')).toBe(ADDRESS)
  expect(status()).toBe('✓ Creator picture saved. Your desktop Tavrin colors were updated.')
})

test('the next start has the last colour from its first moment', async () => {
  await mounted({ accentColor: '#00b4d8' })
  // Without this, the color painted by the mount would still be there, and the check would pass
  // even if nothing had been stored.
  root.style.removeProperty('--creator-accent')
  restoreAccent()
  expect(root.style.getPropertyValue('--creator-accent')).toBe('#00b4d8')
})

test('says why a picture was not taken, or that none was chosen', async () => {
  const { bridge } = await mounted()
  bridge.chooseOverlayStudioAsset.mockRejectedValueOnce(new Error('Choose a GIF, PNG, JPG, or WebP image.'))
  find('chooseCreatorImage').click()
  await settled()
  expect(status()).toBe('Choose a GIF, PNG, JPG, or WebP image.')
  // No asset means that nothing was chosen, which is reported but isn't an error.
  bridge.chooseOverlayStudioAsset.mockResolvedValueOnce(undefined)
  find('chooseCreatorImage').click()
  await settled()
  expect(status()).toBe('No file selected.')
  expect(bridge.saveOverlayStudio).not.toHaveBeenCalled()
})

test('a switch that could not be saved goes back', async () => {
  const { bridge } = await mounted({ creatorImageAssetId: ID, autoAccentColor: false, accentColor: '#00b4d8' })
  const automatic = find<HTMLInputElement>('studioAutoAccent')
  // A technical message like this one isn't shown; the form's own sentence appears instead, unlike
  // the readable error in the test above.
  bridge.saveOverlayStudio.mockRejectedValueOnce(new TypeError('x is not a function'))
  automatic.click()
  // Read before anything is awaited: the picture's color is painted at once, and the failed save
  // takes it back to #00b4d8.
  expect(root.style.getPropertyValue('--creator-accent')).toBe('#ffd166')
  await settled()
  expect(status()).toBe('The creator color setting could not be saved.')
  expect([automatic.checked, root.style.getPropertyValue('--creator-accent')]).toEqual([false, '#00b4d8'])
})

test('a wheel picture leaves the creator picture', async () => {
  const { brand, saved } = await mounted()
  const say = vi.fn()
  await brand.chooseCreatorBrandImage('wheel', { say })
  expect(say).toHaveBeenLastCalledWith('✓ Giveaway wheel center picture saved.', 'good')
  // The asset's id goes into the wheel's field alone; the creator's field stays as it was.
  expect([saved().wheelCenterImageAssetId, saved().creatorImageAssetId]).toEqual([ID, ''])
})
