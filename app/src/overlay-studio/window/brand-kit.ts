import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { createButton, createField, createStatusLine, createSwitch, element } from '../../page-tools/window/index.ts'
import { withAutomaticColours, withoutCreatorPicture } from '../creator-brand.ts'
import { type CreatorBrand, paintAccent } from './creator-brand.ts'
import type { OpenProject, ProjectEdit } from './open-project.ts'

/** The creator's picture and colours, as one row of controls. */
export function createBrandKit(brand: CreatorBrand, project: OpenProject): HTMLElement {
  const status = createStatusLine('creatorAppearanceStatus')
  const preview = element('img', {
    id: 'studioCreatorImagePreview',
    class: 'brandPicture',
    alt: 'Your creator picture',
  })
  const accent = element('input', { type: 'color', id: 'studioOverlayAccent', onchange: () => void chooseAccent() })

  async function change(edit: ProjectEdit, saved: string, fallback: string): Promise<void> {
    try {
      await project.save(edit)
      status.say(saved, 'good')
    } catch (error) {
      status.say(friendlyBridgeError(error, fallback), 'bad')
    }
  }

  const choose = createButton('Choose picture', 'secondary', () => void choosePicture(), { id: 'chooseCreatorImage' })
  const remove = createButton('Remove picture', 'quiet', () => void removePicture())
  const automatic = createSwitch('Match colors to my picture', (on) => void followPicture(on))
  automatic.input.id = 'studioAutoAccent'

  /** The system's file window is open: a second one would only confuse. */
  async function choosePicture(): Promise<void> {
    choose.disabled = true
    await brand.chooseCreatorBrandImage('creator', status)
    choose.disabled = false
  }

  async function removePicture(): Promise<void> {
    const saved = '✓ Creator picture removed from your local profile.'
    await change(withoutCreatorPicture, saved, 'The creator picture could not be removed. It is unchanged.')
  }

  async function followPicture(on: boolean): Promise<void> {
    accent.disabled = on
    if (project.config) paintAccent(withAutomaticColours(project.config, on).accentColor ?? accent.value)
    const saved = on
      ? '✓ Automatic creator colors are active.'
      : '✓ Automatic creator colors are off. Your project controls the accent color.'
    await change((config) => withAutomaticColours(config, on), saved, 'The creator color setting could not be saved.')
  }

  async function chooseAccent(): Promise<void> {
    await change({ accentColor: accent.value }, '✓ Accent color saved.', 'The accent color could not be saved.')
  }

  project.onChange(() => {
    const { config } = project
    if (!config) return
    accent.value = config.accentColor
    accent.disabled = config.autoAccentColor
    automatic.input.checked = config.autoAccentColor
    remove.disabled = config.creatorImageAssetId === ''
  })

  return element(
    'div',
    { class: 'brandKit' },
    preview,
    element('div', { class: 'brandKitActions' }, choose, remove),
    element('div', { class: 'brandKitColours' }, automatic.root, createField('Accent color', accent)),
    status.root,
  )
}
