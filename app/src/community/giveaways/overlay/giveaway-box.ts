import './giveaway-box.css'
import { element } from '@qiv/events/element'
import { studioAssetAddress } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../../../stream/overlay-projects/widget-placement.ts'
import { drawBorder, wearOwnStyle } from '../../../stream/overlay-widgets/overlay/project-look.ts'
import { areaIn } from '../../../stream/overlay-widgets/overlay/shared-room.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { besidePayers } from './beside-payers.ts'
import { createWheelDial, type WheelDial } from './wheel-dial.ts'
import { wheelRoom } from './wheel-room.ts'
import { createWinnerCard, type WinnerCard } from './winner-card.ts'

/** How much of the picture's height and width a wheel may take. */
const LARGEST = 0.96
/** The box is so many letters wide. */
const LETTERS_ACROSS = 29
/** In pixels of the canvas; a tall stream is watched on a telephone. */
const SMALLEST_LETTERS: Readonly<Record<OverlayStudioCanvasFormat, number>> = { landscape: 26, portrait: 32 }

type Place = Pick<OverlayStudioWidgetPlacement, 'xPercent' | 'yPercent' | 'widthPercent'>

/** The wheel's square in pixels of the canvas: where the project has it, and wholly within the picture. */
export function wheelSquare(
  { width, height }: Pick<Stage, 'width' | 'height'>,
  { xPercent, yPercent, widthPercent }: Place,
): { x: number; y: number; size: number } {
  const size = Math.min((width * widthPercent) / 100, LARGEST * width, LARGEST * height)
  const inside = (percent: number, room: number) =>
    Math.min(Math.max((room * percent) / 100, size / 2), room - size / 2)
  return { x: inside(xPercent, width), y: inside(yPercent, height), size }
}

/**
 * A vote is over, and a player's turn has come, before a giveaway has all its entries. Both lie over their wheel, which only
 * turns by itself.
 */
const CANNOT_WAIT = ['poll', 'queue']

/** The names that have entered, on their wheel, or how the winner is found. An elimination has a wheel of its own. */
export type GiveawayPicture = 'open wheel' | 'wheel' | 'elimination' | 'panel'

/** Where a project shows its giveaways: the wheel, and whatever else names a winner. */
export interface GiveawayBox {
  readonly root: HTMLElement
  readonly dial: WheelDial
  /** Where a reveal is drawn. */
  readonly host: HTMLElement
  readonly card: WinnerCard
  /** Where the claim's time is counted. */
  readonly claim: HTMLElement
  /** The picture in the middle of the wheel. */
  readonly centre: string
  wear(state: StudioState): void
  /** Clears the stream of what the picture would leave torn edges of, until nothing is shown. */
  show(picture?: GiveawayPicture): void
}

export function createGiveawayBox(stage: Stage): GiveawayBox {
  const dial = createWheelDial()
  dial.root.id = 'wheelDial'
  dial.rotor.id = 'wheel'
  const topImage = element('img', { id: 'wheelTopImage', class: 'wheelTopImage', alt: '' })
  const wheel = element('div', { class: 'wheelStage', hidden: true }, topImage, dial.root)
  const host = element('div', { class: 'revealHost' })
  const card = createWinnerCard()
  const claim = element('p', { class: 'claimPlate panel', hidden: true, text: '\u00a0' })
  const words = element('div', { class: 'giveawayWords' }, card.root, host, claim)
  const root = element('div', { class: 'giveawayPlace', hidden: true }, wheel, words)
  stage.canvas.append(root)
  const takeRoom = wheelRoom.create(stage)
  const places = { 'open wheel': dial.root, wheel: dial.root, elimination: root, panel: host }
  let shown: GiveawayPicture | undefined
  let centre = ''
  let top = ''
  let worn: StudioState | undefined

  function takePlace(): void {
    if (!worn) return
    const { widgets } = shown === 'open wheel' && !stage.preview ? besidePayers(worn) : worn
    const placement = widgets.find(({ id }) => id === 'wheel') ?? defaultOverlayWidgetPlacement('wheel', stage.format)
    const { x, y, size } = wheelSquare(stage, placement)
    Object.assign(root.style, {
      left: `${x - size / 2}px`,
      top: `${y - size / 2}px`,
      width: `${size}px`,
      height: `${size}px`,
      fontSize: `${Math.max(size / LETTERS_ACROSS, SMALLEST_LETTERS[stage.format])}px`,
    })
  }

  function applyWheelArt({ wheelTopImageAssetId, wheelCenterImageAssetId }: StudioState): void {
    const next = wheelTopImageAssetId && studioAssetAddress(wheelTopImageAssetId)
    if (next !== top) {
      if (next) topImage.src = next
      else topImage.removeAttribute('src')
    }
    top = next
    topImage.classList.toggle('show', top !== '')
    centre = wheelCenterImageAssetId && studioAssetAddress(wheelCenterImageAssetId)
    dial.showCentre(centre)
  }

  return {
    root,
    dial,
    host,
    card,
    claim,
    get centre() {
      return centre
    },
    wear(state) {
      const placement =
        state.widgets.find(({ id }) => id === 'wheel') ?? defaultOverlayWidgetPlacement('wheel', stage.format)
      root.dataset.widget = 'wheel'
      root.style.opacity = String(placement.opacity)
      worn = state
      takePlace()
      wearOwnStyle(root, placement, state)
      drawBorder(dial.root, placement, state.accentColor)
      card.wear(state)
      applyWheelArt(state)
    },
    show(picture) {
      if (picture === shown) return
      shown = picture
      takePlace()
      const place = picture && places[picture]
      wheel.hidden = place !== dial.root
      takeRoom(place && (() => areaIn(stage.canvas, place)), picture === 'open wheel' ? CANNOT_WAIT : [])
    },
  }
}
