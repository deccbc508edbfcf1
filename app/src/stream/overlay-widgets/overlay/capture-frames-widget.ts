/*
 * Draws the frames around the game and the camera on the overlay's stage. Both boxes are made once
 * and stay on the canvas until `dispose`. Every update looks for their placements among the
 * widgets that the project shows, then hides a box or places, masks and borders it. News from the
 * app and its loss change nothing here, since all that is drawn comes from the state given to
 * `update`.
 */
import './capture-frames-widget.css'
import { element } from '@qiv/events/element'
import { isBetweenGames } from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import { applyStreamDesign } from '../../stream-design/apply-stream-design.ts'
import { frameDesign } from '../capture-frame.ts'
import { gameplayFrameMask } from '../gameplay-frame-mask.ts'
import { projectWidgetShown } from '../widget-visibility.ts'
import { drawBorder } from './project-look.ts'
import { placeBox, type Stage } from './stage.ts'
import type { WidgetEntry } from './widget.ts'

/** The camera lies over the game. */
const captures = [
  { id: 'gameplay', name: 'Game', shape: 16 / 9 },
  { id: 'camera', name: 'Camera', shape: 4 / 3 },
] as const

/** On whole pixels: between them, the parts of a drawn edge show their seams. */
function placeFrame(box: HTMLElement, placement: OverlayStudioWidgetPlacement, shape: number, stage: Stage): void {
  const { xPercent, yPercent, widthPercent, heightPercent } = placement
  // The percentages name the centre. On 1920 pixels, a 4:3 box with a width of 25 and no height of
  // its own becomes 480 × 360, and centred at 50 its left edge is 960 - 240 = 720.
  const width = Math.round((stage.width * widthPercent) / 100)
  const height = Math.round(heightPercent === undefined ? width / shape : (stage.height * heightPercent) / 100)
  const left = Math.round((stage.width * xPercent) / 100 - width / 2)
  const top = Math.round((stage.height * yPercent) / 100 - height / 2)
  placeBox(box, placement)
  // Half the size is already taken off `left` and `top`, so a transform would move the box a
  // second time.
  box.style.transform = 'none'
  for (const [name, pixels] of Object.entries({ left, top, width, height })) {
    box.style.setProperty(name, `${pixels}px`)
  }
}

/**
 * The borders around the game and the camera. A preview shows their places too, unless it stands for a broadcast, where
 * the pictures themselves are to be seen.
 */
export const captureFramesWidget: WidgetEntry = {
  create(stage) {
    const frames = captures.map((capture) => ({
      ...capture,
      box: element('div', { class: 'captureFrame', 'data-stream-frame': capture.id }),
    }))
    stage.canvas.append(...frames.map(({ box }) => box))
    return {
      update(state) {
        const guided = stage.preview && state.hideCaptureGuides !== true
        const between = isBetweenGames(state.activeScene, state)
        const shown = state.widgets.filter(({ id }) => projectWidgetShown(state, id))
        for (const { id, name, shape, box } of frames) {
          const placement = shown.find((widget) => widget.id === id)
          const worn = placement && frameDesign(placement, state)
          // Between games the game's box loses its guide, but keeps a border or design.
          const guides = guided && !(between && id === 'gameplay')
          // With its border off and no design worn, a box only stays for its guide.
          box.hidden = !placement || (placement.borderStyle === 'off' && !worn && !guides)
          applyStreamDesign(box, worn)
          if (!placement) continue
          placeFrame(box, placement, shape, stage)
          box.style.clipPath = id === 'gameplay' ? gameplayFrameMask(shown, stage.height / stage.width) : ''
          if (guides) box.dataset.guide = name
          else delete box.dataset.guide
          drawBorder(box, placement, state.accentColor)
        }
      },
      show() {},
      lost() {},
      dispose() {
        for (const { box } of frames) box.remove()
      },
    }
  },
}
