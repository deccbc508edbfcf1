/*
 * Carries the creator's brand from the overlay configuration into the window, and lets the creator
 * replace their profile picture or the giveaway wheel's center picture. A listener on `editing`
 * passes the picture to the preview and the creator mark, and a changed accent to `keepAccent`.
 * Choosing a picture takes the other direction: the file comes through the bridge, the
 * configuration is loaded again, and the picture is saved into it through the same `editing`.
 */
import './creator-brand.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type StatusLine, setAttribute } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import { type BrandPicture, withBrandPicture } from '../../overlay-projects/creator-brand.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import { studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { keepAccent } from './creator-accent.ts'

export interface CreatorBrand {
  chooseCreatorBrandImage(kind: BrandPicture, status: Pick<StatusLine, 'say'>): Promise<void>
}

const texts = {
  creator: {
    choosing: 'Choosing your creator profile picture…',
    saved: '✓ Creator picture saved. Your desktop Tavrin colors were updated.',
  },
  wheel: {
    choosing: 'Choosing the giveaway wheel center picture…',
    saved: '✓ Giveaway wheel center picture saved.',
  },
} as const satisfies Record<BrandPicture, unknown>

function showBrandPictures(config: OverlayStudioConfig, { settings, creatorMark }: Shell): void {
  // No asset id gives an empty address instead of the origin with a path to nothing, so that the
  // callers can test for a missing picture.
  const overlayAssetUrl = (id: string) => (id ? settings.overlayOrigin + studioAssetAddress(id) : '')
  const address = overlayAssetUrl(config.creatorImageAssetId)
  const preview = document.getElementById('studioCreatorImagePreview')
  if (preview) setAttribute(preview, 'src', address || undefined)
  creatorMark.showPicture(address)
}

/** The creator's brand is kept on this computer, with their overlays, and colours the window too. */
export function createCreatorBrand(
  shell: Shell,
  bridge: Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'>,
  editing: Editing,
): CreatorBrand {
  // The accent that was last handed to `keepAccent`. Changes that leave the accent alone stop at
  // the comparison with it.
  let accent = ''
  editing.onChange(() => {
    if (!editing.ready) return
    const { config } = editing
    showBrandPictures(config, shell)
    // Painting has the browser look at the whole window.
    if (accent === config.accentColor) return
    accent = config.accentColor
    keepAccent(accent)
  })
  return {
    async chooseCreatorBrandImage(kind, status) {
      // Noted before the first wait, because the creator can change while the file dialog is open.
      const { creator } = shell.status
      status.say(texts[kind].choosing)
      try {
        const picture = await bridge.chooseOverlayStudioAsset({ imageOnly: true, reserved: true })
        if (!picture) return status.say('No file selected.')
        // The picture was chosen for the creator noted at the start. After a change of account it
        // must not go into the next creator's configuration, so the message is cleared and nothing
        // is saved.
        if (creator !== shell.status.creator) return status.say('')
        // The configuration lists the new picture by now.
        await editing.load()
        await editing.saveChange((config) => withBrandPicture(config, picture, kind))
        status.say(texts[kind].saved, 'good')
      } catch (error) {
        status.say(friendlyBridgeError(error, 'The creator image could not be saved.'), 'bad')
      }
    },
  }
}
