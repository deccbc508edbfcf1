import './capture-frames-widget.css'
import { element } from '@qiv/events/element'
import { applyStreamDesign } from '../../stream-design/apply-stream-design.ts'
import { normalizeStreamDesign } from '../../stream-design/stream-design.ts'
import { gameplayFrameMask } from '../gameplay-frame-mask.ts'
import { projectWidgetShown } from '../widget-visibility.ts'
import { drawBorder } from './project-look.ts'
import { placeBox } from './stage.ts'
import type { WidgetEntry } from './widget.ts'

/** A frame around the whole picture would only lie over the game. */
const WHOLE = 99

/** The camera lies over the game. */
const captures = [
  { id: 'gameplay', name: 'Game', shape: '16 / 9' },
  { id: 'camera', name: 'Camera', shape: '4 / 3' },
] as const

/**
 * The borders around the game and the camera. A preview shows their places too, unless it stands for a broadcast, where
 * the pictures themselves are to be seen.
 */
export const captureFramesWidget: WidgetEntry = {
  create(stage) {
    const frames = captures.map((capture) => ({ ...capture, box: element('div', { class: 'captureFrame' }) }))
    stage.canvas.append(...frames.map(({ box }) => box))
    return {
      update(state) {
        const guides = stage.preview && state.hideCaptureGuides !== true
        const design = normalizeStreamDesign(state.design)
        const shown = state.widgets.filter(({ id }) => projectWidgetShown(state, id))
        for (const { id, name, shape, box } of frames) {
          const placement = shown.find((widget) => widget.id === id)
          const worn = placement && placement.widthPercent < WHOLE && design?.parts !== 'widgets' ? design : undefined
          box.hidden = !placement || (placement.borderStyle === 'off' && !worn && !guides)
          applyStreamDesign(box, worn, false)
          if (!placement) continue
          const { heightPercent } = placement
          placeBox(box, placement)
          box.style.height = heightPercent === undefined ? '' : `${heightPercent}%`
          box.style.aspectRatio = heightPercent === undefined ? shape : ''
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
