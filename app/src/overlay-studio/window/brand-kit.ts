/*
 * Lets creators choose or remove their picture and set the accent colour. Choosing goes through
 * `brand`, the other edits through `editing`. The stored configuration comes back by way of the
 * change listener, which fills the form and decides which controls are usable.
 */
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import {
  createButton,
  createColourField,
  createSettingsForm,
  createToggleField,
  element,
} from '../../page-tools/window/index.ts'
import { withAutomaticColours, withoutCreatorPicture } from '../creator-brand.ts'
import type { Editing } from '../editing.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'
import type { CreatorBrand } from './creator-brand.ts'

/** The creator's picture and colours, as one row of controls. */
export function createBrandKit(brand: CreatorBrand, editing: Editing): HTMLElement {
  // `applyCreatorBrand` finds this image by its id and sets or removes its `src`, so a different
  // id here would leave the preview empty.
  const preview = element('img', {
    id: 'studioCreatorImagePreview',
    class: 'brandPicture',
    alt: 'Your creator picture',
  })
  const choose = createButton('Choose picture', 'secondary', () => void choosePicture(), { id: 'chooseCreatorImage' })
  const remove = createButton('Remove picture', 'quiet', () => void removePicture())
  const fields = {
    autoAccentColor: createToggleField('Match colors to my picture', { id: 'studioAutoAccent' }),
    accentColor: createColourField('Accent color', { id: 'studioOverlayAccent' }),
  }
  const form = createSettingsForm<Pick<OverlayStudioConfig, keyof typeof fields>>({
    fields,
    statusId: 'creatorAppearanceStatus',
    texts: {
      loading: '',
      // An undefined `autoAccentColor` means that the edit touched just the accent colour, so the
      // message is chosen from the edit and not from the resulting settings.
      saved(_settings, { autoAccentColor }) {
        if (autoAccentColor === undefined) return '✓ Accent color saved.'
        return autoAccentColor
          ? '✓ Automatic creator colors are active.'
          : '✓ Automatic creator colors are off. Your project controls the accent color.'
      },
      notSaved: 'The creator color setting could not be saved.',
    },
    async save(_settings, _creator, { autoAccentColor, accentColor }) {
      // The edit is a function because switching the automatic colours is worked out from the
      // configuration handed to it; a plain accent edit needs nothing but its own value.
      await editing.saveChange((config) =>
        autoAccentColor === undefined ? { accentColor } : withAutomaticColours(config, autoAccentColor),
      )
    },
  })

  /** The system's file window is open: a second one would only confuse. */
  async function choosePicture(): Promise<void> {
    choose.disabled = true
    // A cancelled or failed choice is reported on the form and not thrown, so the button is
    // enabled again in those cases too.
    await brand.chooseCreatorBrandImage('creator', form)
    choose.disabled = false
  }

  async function removePicture(): Promise<void> {
    try {
      await editing.saveChange(withoutCreatorPicture)
      form.say('✓ Creator picture removed from your local profile.', 'good')
    } catch (error) {
      form.say(friendlyBridgeError(error, 'The creator picture could not be removed. It is unchanged.'), 'bad')
    }
  }

  editing.onChange(() => {
    // Before the configuration is ready there is nothing to fill in, and the controls stay as they
    // are.
    if (!editing.ready) return
    const { config, creator } = editing
    const { autoAccentColor, accentColor } = config
    // While the accent follows the picture its field is locked, because a colour picked by hand
    // would contradict the automatic one.
    form.update({
      creator,
      settings: { autoAccentColor, accentColor },
      locked: autoAccentColor ? ['accentColor'] : [],
    })
    // The normalizer turns an id without a matching asset into an empty string, so this also
    // covers a picture whose asset is gone.
    remove.disabled = config.creatorImageAssetId === ''
  })

  return element(
    'div',
    { class: 'brandKit' },
    preview,
    element('div', { class: 'brandKitActions' }, choose, remove),
    element('div', { class: 'brandKitColours' }, fields.autoAccentColor.root, fields.accentColor.root),
    form.foot,
  )
}
