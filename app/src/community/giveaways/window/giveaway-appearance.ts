/*
 * Builds the settings for the look of a creator's wheel and winner card, and writes what is
 * changed there into the shared `editing` configuration. Removing a picture, the two fields and
 * the colour list go through `changeAll`; taking the creator picture waits for `saveChange`, and
 * artwork is left to `chooseReservedGiveawayArt`. No setting is kept here: `update()` draws the
 * controls from `editing.config` again, so the owner has to call it after a change. The status
 * notes are apart from that and keep their last words until an action says something else.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createChoiceField,
  createStatusLine,
  createToggleField,
  element,
  onceAtATime,
  type StatusLine,
  setAttribute,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge } from '../../../stream/overlay-projects/bridge.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { GiveawayLook } from '../../../stream/overlay-projects/giveaway-look.ts'
import { studioAssetAddress } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { createEditingForm } from '../../../stream/overlay-projects/window/index.ts'
import type { CreatorBrand } from '../../../stream/overlay-studio/window/index.ts'
import type { WidgetInspector } from '../../../stream/overlay-widgets/window/index.ts'
import { readWheelColours } from '../wheel-colour-list.ts'
import { type ArtChoice, chooseReservedGiveawayArt } from './giveaway-art.ts'

export interface GiveawayAppearanceOptions {
  editing: Editing
  bridge: Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'>
  brand: CreatorBrand
  overlayOrigin: string
  openReveal(): void
}

const texts = {
  centre: 'Pictures save automatically after selection.',
  card: 'Without artwork, winners show the usual reveal only.',
  colours: 'Up to 12 colours, written like #00b4d8. Leave empty for accent colours.',
  noPicture: 'Choose a creator profile picture first under Account & Settings.',
  usesPicture: '✓ The wheel now uses your creator picture.',
  pictureFailed: 'The wheel could not take your creator picture. Its picture is unchanged.',
  cardRemoved: 'The winner card is off. Winners show the usual reveal only.',
  topRemoved: 'Nothing shows above the wheel now.',
  name: {
    top: 'The winner’s name stands at the top of the card.',
    middle: 'The winner’s name stands in the middle of the card.',
    bottom: 'The winner’s name stands at the bottom of the card.',
  },
  claimLine: 'The card asks a winner who has to claim for a word in chat.',
  noClaimLine: 'The card shows the winner’s name alone.',
} as const

/**
 * Joins each artwork to its configuration field and its sentences. The keys match those of
 * `previews`, `notes` and `remove`, so one key such as `card` finds the field, the note and the
 * button together. `satisfies` checks the field names yet keeps them as literals, which lets
 * `config[arts[art].field]` be typed.
 */
const arts = {
  card: {
    field: 'winnerCardImageAssetId',
    chosen: '✓ Winner card saved. The next winner’s name appears on it.',
    failed: 'The winner card could not be saved. It is unchanged.',
  },
  top: {
    field: 'wheelTopImageAssetId',
    chosen: '✓ Wheel top art saved. It shows above the wheel.',
    failed: 'The wheel top art could not be saved. It is unchanged.',
  },
} as const satisfies Record<string, Omit<ArtChoice, 'status'>>

interface Block {
  title: string
  help: string
  preview: HTMLImageElement
  status: StatusLine
}

/**
 * The controls stand between the heading and the status line, in the order in which they are
 * passed. The title is also the section's accessible name.
 */
function createBlock({ title, help, preview, status }: Block, ...controls: HTMLElement[]): HTMLElement {
  const words = element('div', {}, element('strong', { text: title }), element('p', { class: 'help', text: help }))
  const head = element('div', { class: 'giveawayArt' }, preview, words)
  return element('section', { class: 'giveawayBlock', 'aria-label': title }, head, ...controls, status.root)
}

/**
 * Starts hidden, because no picture is known until the first `update()`.
 */
function createThumbnail(id: string, alt: string): HTMLImageElement {
  return element('img', { id, class: 'giveawayThumbnail', alt, hidden: true })
}

function createNote(id: string, words: string): StatusLine {
  const status = createStatusLine(id)
  status.say(words)
  return status
}

/** How the creator's giveaways look in all of their projects. It stands beside the wheel's place on the canvas. */
export function createGiveawayAppearance(options: GiveawayAppearanceOptions): WidgetInspector {
  const { editing, bridge, brand, overlayOrigin, openReveal } = options
  const previews = {
    centre: createThumbnail('studioWheelImagePreview', 'Giveaway wheel center picture preview'),
    card: createThumbnail('studioWinnerCardPreview', 'Winner card artwork preview'),
    top: createThumbnail('studioWheelTopPreview', 'Wheel top art preview'),
  }
  const notes = {
    centre: createNote('giveawayAppearanceStatus', texts.centre),
    card: createNote('winnerCardStatus', texts.card),
    top: createNote('wheelArtStatus', texts.colours),
  }

  function createChoose(label: string, id: string, choose: () => Promise<void>): HTMLButtonElement {
    // The type is written out because the button is used inside its own initializer, where
    // TypeScript can't infer it. `onceAtATime` gets the button along with the task, so that a
    // second click doesn't start the choice again while one is running.
    const button: HTMLButtonElement = createButton(label, 'secondary', () => onceAtATime(button, choose), { id })
    return button
  }
  const chooseCentre = () => brand.chooseCreatorBrandImage('wheel', notes.centre)
  // Answers a function, so nothing is chosen until the button is clicked. `chooseArt('card')`
  // joins the card's field and sentences with the card's note.
  const chooseArt = (art: keyof typeof arts) => () =>
    chooseReservedGiveawayArt(editing, bridge, { ...arts[art], status: notes[art] })
  function createRemove(art: keyof typeof arts, id: string, words: string): HTMLButtonElement {
    const remove = () => {
      // The words are said just when `changeAll` has accepted the edit. The picture itself stays
      // among the assets; what is cleared is the field that names it.
      if (editing.changeAll(() => ({ [arts[art].field]: '' }))) notes[art].say(words)
    }
    return createButton('Remove', 'quiet', remove, { id })
  }

  async function takeCreatorPicture(): Promise<void> {
    const { creatorImageAssetId } = editing.config
    // Without a creator picture there is nothing to point the wheel at, so the configuration is
    // left alone and the note tells where to choose one.
    if (!creatorImageAssetId) return notes.centre.say(texts.noPicture, 'waiting')
    try {
      // The wheel gets the id of the existing asset, not a copy of the picture. The good news
      // waits for the save, and a failed one ends in the `catch` with the reason.
      await editing.saveChange(() => ({ wheelCenterImageAssetId: creatorImageAssetId }))
      notes.centre.say(texts.usesPicture, 'good')
    } catch (error) {
      notes.centre.say(friendlyBridgeError(error, texts.pictureFailed), 'bad')
    }
  }

  const fields = {
    winnerCardNamePosition: createChoiceField<GiveawayLook['winnerCardNamePosition']>(
      'Name position',
      [
        { value: 'top', label: 'Top' },
        { value: 'middle', label: 'Middle' },
        { value: 'bottom', label: 'Bottom' },
      ],
      { id: 'winnerCardNamePosition' },
    ),
    winnerCardClaimLine: createToggleField('Add “Say anything in chat to claim” when a claim is needed', {
      id: 'winnerCardClaimLine',
    }),
  }
  // Binds both fields to the configuration in one go: `read` supplies what they show, and `edit`
  // receives what the creator changed. The function it answers is called in `update()`.
  const updateFields = createEditingForm<Pick<GiveawayLook, keyof typeof fields>>(editing, {
    fields,
    read: () => editing.config,
    edit(edits, gesture) {
      // `gesture` is passed on as it came, so that the editing can tell which edits belong
      // together. A refused edit leaves the note as it was.
      if (!editing.changeAll(() => edits, undefined, gesture)) return
      const { winnerCardNamePosition: name, winnerCardClaimLine: claims } = edits
      // A name position goes first, then the claim line. `{ winnerCardNamePosition: 'top' }` says
      // that the name stands at the top; `{ winnerCardClaimLine: false }` has no position and
      // falls through to `noClaimLine`.
      notes.card.say(name ? texts.name[name] : claims ? texts.claimLine : texts.noClaimLine)
    },
  })

  // Hidden from screen readers, since the text field beside it holds the same colours in words.
  const swatches = element('div', { id: 'wheelColorSwatches', class: 'wheelSwatches', 'aria-hidden': 'true' })
  const colours = element('input', {
    id: 'wheelColorList',
    type: 'text',
    maxLength: 120,
    placeholder: '#00b4d8, #ff006e, #ffd166',
    autocomplete: 'off',
  })
  // A text field fires `change` when the creator has finished with it, not at each key, so a
  // half-written colour isn't read.
  colours.addEventListener('change', () => {
    const read = readWheelColours(colours.value)
    // Writes back what was understood, so the creator sees what is kept: `#00B4D8 and #ff006e`
    // becomes `#00b4d8, #ff006e`. This has to happen here, because `update()` passes over the
    // field while it has the focus.
    colours.value = read.colours.join(', ')
    // The wheel art's note serves the colours as well, so these words replace whatever was said
    // about the top art.
    if (editing.changeAll(() => ({ wheelColors: read.colours }))) notes.top.say(read.words)
  })

  const remove = {
    card: createRemove('card', 'clearWinnerCardImage', texts.cardRemoved),
    top: createRemove('top', 'clearWheelTopImage', texts.topRemoved),
  }
  const actions = (...buttons: HTMLElement[]) => element('div', { class: 'actions' }, ...buttons)
  const useCreator = createChoose('Use creator picture', 'useCreatorWheelImage', takeCreatorPicture)
  const root = element(
    'div',
    { id: 'giveawayAppearanceBar', class: 'giveawayAppearance' },
    element('h4', { text: 'Giveaway appearance' }),
    createBlock(
      {
        title: 'Wheel center picture',
        help: 'Your creator picture or artwork just for giveaways, in the middle of the wheel.',
        preview: previews.centre,
        status: notes.centre,
      },
      actions(createChoose('Choose picture', 'chooseWheelImage', chooseCentre), useCreator),
    ),
    createBlock(
      {
        title: 'Winner card',
        help: "Your own artwork. After the reveal, the winner's name appears on it in your Alerts & Giveaways source.",
        preview: previews.card,
        status: notes.card,
      },
      actions(createChoose('Choose artwork', 'chooseWinnerCardImage', chooseArt('card')), remove.card),
      fields.winnerCardNamePosition.root,
      fields.winnerCardClaimLine.root,
    ),
    createBlock(
      {
        title: 'Wheel art',
        help: 'Your logo above the wheel while it spins, and optional slice colours. Empty colours use your accent colour.',
        preview: previews.top,
        status: notes.top,
      },
      actions(createChoose('Choose top art', 'chooseWheelTopImage', chooseArt('top')), remove.top),
      element('div', { class: 'field' }, element('label', { htmlFor: colours.id, text: 'Slice colours' }), colours),
      swatches,
    ),
    createButton('Choose giveaway reveal', 'secondary', openReveal),
  )

  return {
    root,
    update() {
      const { config, ready } = editing
      // `as const` keeps each pair a tuple; otherwise the loop would get a mix of image and id for
      // both names.
      const shown = [
        [previews.centre, config.wheelCenterImageAssetId],
        [previews.card, config.winnerCardImageAssetId],
        [previews.top, config.wheelTopImageAssetId],
      ] as const
      for (const [preview, id] of shown) {
        // The address comes from the id alone, so a newly chosen asset changes it and the browser
        // loads the new picture.
        setAttribute(preview, 'src', id ? overlayOrigin + studioAssetAddress(id) : undefined)
        show(preview, id !== '')
      }
      // There is nothing to remove without a picture, so the button goes away with it.
      for (const art of ['card', 'top'] as const) show(remove[art], config[arts[art].field] !== '')
      updateFields()
      // Until the editing is ready, a typed list would have no loaded configuration to go into.
      setFlag(colours, 'disabled', !ready)
      // `update()` runs after changes made elsewhere too, and would otherwise overwrite a list
      // that is still being typed.
      if (document.activeElement !== colours) colours.value = config.wheelColors.join(', ')
      // The swatches are built anew at each update: two colours give two elements, and an empty
      // list leaves the box empty.
      swatches.replaceChildren(
        ...config.wheelColors.map((colour) => {
          const swatch = element('i')
          // Set through the style property, where a browser ignores a value that isn't a valid
          // background.
          swatch.style.background = colour
          return swatch
        }),
      )
    },
  }
}
