/*
 * Builds the controls for a creator's picture and accent color on top of the shared editing state.
 * Color changes and the removal of the picture are saved through that state as functions of the
 * configuration, and its change event refreshes the controls. The color form can stand alone or
 * sit in the full row, where the picture buttons report through the same status line.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createColourField,
  createSettingsForm,
  createToggleField,
  element,
  type SettingsForm,
} from '../../../base/page-tools/window/index.ts'
import { withAutomaticColours, withoutCreatorPicture } from '../../overlay-projects/creator-brand.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { designCollection } from '../../stream-design/design-collections.ts'
import { normalizeStreamDesign } from '../../stream-design/stream-design.ts'
import type { CreatorBrand } from './creator-brand.ts'

type BrandColours = Pick<OverlayStudioConfig, 'autoAccentColor' | 'accentColor'>

export interface BrandColoursForm {
  readonly root: HTMLElement
  readonly form: SettingsForm<BrandColours>
}

export interface BrandColoursIds {
  automatic?: string
  accent?: string
  status?: string
}

/** A design has colors of its own. */
function accentSaved({ design }: Editing['layout']): string {
  // A design that covers more than frames brings its own colors, so the message for it also says
  // where those are changed.
  const worn = normalizeStreamDesign(design)
  if (!worn || worn.parts === 'frames') return '✓ Accent color saved.'
  const { name } = designCollection(worn.collection)!
  return `✓ Accent color saved. Your open project wears ${name}, whose colors you change in the Project Editor under More design options.`
}

/** The accent of everything that the creator shows, chosen by them or by their picture. */
export function createBrandColours(editing: Editing, ids: BrandColoursIds = {}): BrandColoursForm {
  // Each id is optional; one that is left out isn't passed on, so the property stays absent rather
  // than undefined.
  const fields = {
    autoAccentColor: createToggleField('Match colors to my picture', { ...(ids.automatic && { id: ids.automatic }) }),
    accentColor: createColourField('Accent color', { ...(ids.accent && { id: ids.accent }) }),
  }
  const form = createSettingsForm<BrandColours>({
    fields,
    ...(ids.status && { statusId: ids.status }),
    texts: {
      loading: '',
      // The second argument holds only what was touched. An undefined switch means that the accent
      // was changed, while false means that the switch was turned off, so the two are told apart
      // before the value is tested.
      saved(_settings, { autoAccentColor }) {
        if (autoAccentColor === undefined) return accentSaved(editing.layout)
        return autoAccentColor
          ? '✓ Automatic creator colors are active.'
          : '✓ Automatic creator colors are off. Your project controls the accent color.'
      },
      notSaved: 'The creator color setting could not be saved.',
    },
    async save(_settings, _creator, { autoAccentColor, accentColor }) {
      // The edit for the switch is worked out from the configuration at hand, while an accent is
      // saved as a single field.
      await editing.saveChange((config) =>
        autoAccentColor === undefined ? { accentColor } : withAutomaticColours(config, autoAccentColor),
      )
    },
  })
  function update(): void {
    if (!editing.ready) return
    const { config, creator } = editing
    const { autoAccentColor, accentColor } = config
    // While colors follow the picture, the accent field is locked, since the creator's own choice
    // isn't in use then.
    form.update({
      creator,
      settings: { autoAccentColor, accentColor },
      locked: autoAccentColor ? ['accentColor'] : [],
    })
  }
  editing.onChange(update)
  // The configuration may already be there, in which case no change would come to fill the form.
  // If it isn't, this call returns at once.
  update()
  const root = element('div', { class: 'brandKitColours' }, fields.autoAccentColor.root, fields.accentColor.root)
  return { root, form }
}

/** The creator's picture and colours, as one row of controls. */
export function createBrandKit(brand: CreatorBrand, editing: Editing): HTMLElement {
  const preview = element('img', {
    id: 'studioCreatorImagePreview',
    class: 'brandPicture',
    alt: 'Your creator picture',
  })
  const choose = createButton('Choose picture', 'secondary', () => void choosePicture(), { id: 'chooseCreatorImage' })
  const remove = createButton('Remove picture', 'quiet', () => void removePicture())
  const { root: colours, form } = createBrandColours(editing, {
    automatic: 'studioAutoAccent',
    accent: 'studioOverlayAccent',
    status: 'creatorAppearanceStatus',
  })

  /** The system's file window is open: a second one would only confuse. */
  async function choosePicture(): Promise<void> {
    choose.disabled = true
    // The form is passed along as the place for messages, so the outcome of the choice appears in
    // the color controls' status line.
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
    if (editing.ready) remove.disabled = editing.config.creatorImageAssetId === ''
  })

  return element(
    'div',
    { class: 'brandKit' },
    preview,
    element('div', { class: 'brandKitActions' }, choose, remove),
    colours,
    form.foot,
  )
}
