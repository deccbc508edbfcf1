/*
 * Builds the studio card for donation alerts: a switch, media pickers, timing and a preview.
 * Fields change the project through createCharityForm(), imported files through changeCharity()
 * directly. update() draws everything from the open layout and also runs when the desk's book of
 * media changes, so it has to cope with a book that has not loaded. The preview plays the current
 * settings with a sample donation and is taken down once the card is out of sight.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createSliderField,
  createStatusLine,
  createToggleField,
  element,
  setText,
  show,
  whenUnseen,
} from '../../../base/page-tools/window/index.ts'
import type { StudioCard, StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import { normalizeLocalAlertConfig } from '../../alerts/local-alert-config.ts'
import {
  type AlertDesk,
  createAlertPreview,
  createMediaField,
  createSoundSample,
  createVisualSample,
} from '../../alerts/window/index.ts'
import { isExtraLife } from '../../fundraiser/charity-goal.ts'
import { ownLabel } from '../../fundraiser/entered-fundraiser.ts'
import { CHARITY_LOGO } from '../charity-alert-event.ts'
import { charitySettings, openGoal } from '../charity-settings.ts'
import { shownFundraiser } from '../charity-state.ts'
import { sampleDonation, sampleThanks } from '../sample-donation.ts'
import { changeCharity, createCharityForm } from './charity-form.ts'

const texts = {
  notLoaded: 'Could not load alert media. Saved selections are retained.',
  notImported: 'Could not import alert media.',
  sample: 'Private visual sample · muted · no broadcast event or chat post sent.',
} as const

/** How each donation is celebrated on stream. */
export function createCharityAlertsCard(
  { editing, shell, onStream }: StudioTools,
  desk: AlertDesk,
  { health, confirm }: { health: HTMLElement; confirm: StudioCard },
): StudioCard {
  const { overlayOrigin } = shell.settings
  const { book } = desk
  const status = createStatusLine()
  const media = createStatusLine()
  const held = element('p', { class: 'help', role: 'status' })

  async function addFile(kind: 'visual' | 'sound'): Promise<void> {
    try {
      const asset = await book.addFile(kind)
      // An imported file is selected at once, in the setting that fits its kind. Without an asset
      // the present selection stays.
      if (asset) changeCharity(editing, kind === 'sound' ? { alertSound: asset.id } : { alertImage: asset.id }, 'media')
    } catch (error) {
      status.say(friendlyBridgeError(error, texts.notImported), 'bad')
    }
  }
  const image = createMediaField({
    kind: 'visual',
    label: 'Picture or video',
    add: () => void addFile('visual'),
    sample: createVisualSample(overlayOrigin),
  })
  const sound = createMediaField({
    kind: 'sound',
    label: 'Sound',
    add: () => void addFile('sound'),
    sample: createSoundSample(overlayOrigin, () => 0.8),
  })
  // The keys are names of charity settings: the form reads and writes each field by its key, so
  // renaming one here cuts it off from its setting.
  const fields = {
    celebrates: createToggleField('Thank each donor on stream', {
      help: 'Your stream’s report and ending credits then name them too.',
    }),
    alertImage: image,
    alertSound: sound,
    alertSeconds: createSliderField('Seconds on screen', { least: 3, most: 60, step: 1, unit: 's' }),
    alertVideoSound: createToggleField('Play the video’s own sound'),
  } as const
  const drawFields = createCharityForm(editing, 'automation', fields)

  const preview = createAlertPreview(overlayOrigin, editing)
  const stage = element('div', { hidden: true }, preview.root)
  function play(): void {
    const settings = charitySettings(editing.layout)
    // Nothing is found while the book is not loaded or when the selected file is no longer in it;
    // the picture then falls back to the logo.
    const asset = book.config?.assets.find(({ id }) => id === settings.alertImage)
    const clip = asset?.extraLifeMediaId
    // The fallback for Extra Life only. Elsewhere the empty object adds no picture, and the alert
    // is text alone.
    const logo = isExtraLife(settings) ? { visualUrl: CHARITY_LOGO, visualMimeType: 'image/svg+xml' } : {}
    const picture = asset ? { visualUrl: `/asset/${asset.id}`, visualMimeType: asset.mimeType } : logo
    show(stage, true)
    // The message follows the artwork: a file with an Extra Life media id gets the words about the
    // hospital, all else the fundraiser's label. Without a label it reads “Thank you for
    // supporting our fundraiser!”.
    preview.play({
      alert: {
        platform: isExtraLife(settings) ? 'Extra Life' : 'Charity',
        charityModuleRevision: '',
        ...sampleDonation,
        message: clip
          ? sampleThanks(settings.hospitalName)
          : `Thank you for supporting ${ownLabel(editing.layout) || 'our fundraiser'}!`,
        durationSeconds: settings.alertSeconds,
        ...picture,
        ...(clip && { extraLifeMediaId: clip }),
      },
    })
    status.say(texts.sample)
  }
  const more = element(
    'div',
    { class: 'charityFields' },
    element('div', { class: 'fieldRow' }, image.root, sound.root),
    media.root,
    fields.alertSeconds.root,
    fields.alertVideoSound.root,
    element('div', { class: 'actions' }, createButton('Preview the alert', 'secondary', play)),
    stage,
    status.root,
    confirm.root,
  )

  function update(): void {
    const { celebrates, alertImage } = charitySettings(editing.layout)
    // Until the book has a config, one normalized from nothing stands in, so that the pickers can
    // be drawn with their fallback choices.
    const config = book.config ?? normalizeLocalAlertConfig({})
    const extraLife = isExtraLife(openGoal(editing.layout))
    image.offer(config, extraLife ? 'Extra Life logo' : 'Text only (or upload charity artwork)')
    sound.offer(config, 'Silent')
    media.say(book.failed ? texts.notLoaded : '', 'bad')
    drawFields()
    // Undefined when no asset matches the selection, which is why the next line asks for exactly
    // true.
    const video = config.assets.find(({ id }) => id === alertImage)?.mimeType.startsWith('video/')
    show(fields.alertVideoSound.root, video === true)
    show(more, celebrates)
    // The function tells held() which part of a layout matters here, the alert automation. An
    // empty answer hides the line below.
    setText(
      held,
      onStream.held(editing.layout, (layout) => shownFundraiser(layout)?.automation.alert),
    )
    show(held, held.textContent !== '')
    confirm.update()
  }
  // Added before loading starts, so that no change made while loading is missed. The load is not
  // awaited: the card can be drawn without it.
  book.changed.add(update)
  void book.load()
  const root = createCard({ id: 'charityAlerts', title: 'Donation alerts' }, fields.celebrates.root, held, health, more)
  // Leaves early when no preview is open, so that a message about a failed import is not wiped
  // just because the card went out of sight.
  whenUnseen(root, () => {
    if (stage.hidden) return
    show(stage, false)
    preview.clear()
    status.say('')
  })
  return { root, update }
}
