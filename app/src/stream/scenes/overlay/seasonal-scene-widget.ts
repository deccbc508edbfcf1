/*
 * Puts the moving scene of a seasonal design on the canvas and keeps it in step with the project.
 * Each state is reduced to the scene's options, and the scene is installed again only when those
 * differ from the last ones. Stream moments and the alert's position reach the running scene
 * through the handle on its host, without a new installation.
 */
import { element } from '@qiv/events/element'
import { installSeasonalScene, type SeasonalHost, type SeasonalSceneOptions } from '@qiv/events/seasonal-scene'
import { onStreamMoment } from '@qiv/events/stream-moment'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../../overlay-projects/widget-placement.ts'
import type { WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import type { StudioState } from '../../overlay-widgets/studio-state.ts'
import { normalizeStreamDesign } from '../../stream-design/stream-design.ts'
import { seasonalSceneForFormat } from '../seasonal-for-format.ts'

/** Nothing where the project's design has no scene, or none in this format. */
function sceneOf({ design: saved }: StudioState, format: OverlayStudioCanvasFormat): SeasonalSceneOptions | undefined {
  const design = normalizeStreamDesign(saved)
  if (!design?.seasonalScene) return undefined
  const { shown, controls } = seasonalSceneForFormat(design, format)
  if (!shown) return undefined
  const { collection, seasonalLevel = 'balanced', motion, primary, secondary, seasonalTwinkle: twinkle } = design
  // The twinkle key is left out when the design sets none, so the scene gets no explicit
  // undefined.
  return { collection, level: seasonalLevel, motion, primary, secondary, controls, ...(twinkle && { twinkle }) }
}

/** The moving scene of the project's design, behind all widgets. */
export const seasonalSceneWidget: WidgetEntry = {
  create(stage) {
    const host: HTMLElement & SeasonalHost = element('div', { class: 'seasonalHost' })
    Object.assign(host.style, { position: 'absolute', inset: '0' })
    stage.canvas.append(host)
    // The handle is looked up on the host at each moment, so a pulse reaches whichever scene is
    // installed by then, and nothing happens while there is none.
    const stopHearing = onStreamMoment((kind, size) => host.qivSeasonal?.pulse(kind, size))
    let shown = ''
    return {
      update(state) {
        const options = sceneOf(state, stage.format)
        const next = JSON.stringify(options ?? '')
        if (next !== shown) {
          installSeasonalScene(host, options ?? { collection: '', level: 'light', motion: false, controls: {} })
          const { dataset } = document.documentElement
          // The mark sits on the document's root element, outside this host, and is taken off as
          // soon as a state brings no scene.
          if (options) dataset.qivSeasonalScene = 'on'
          else delete dataset.qivSeasonalScene
        }
        shown = next
        // What happened is said by the alert, so its light comes from there.
        const alert =
          state.widgets.find(({ id }) => id === 'alert') ?? defaultOverlayWidgetPlacement('alert', stage.format)
        const { xPercent, yPercent, widthPercent } = alert
        // This runs on every update, because the alert can be moved while the scene's options stay
        // equal. Percentages become shares of the canvas, so an x of 50 is passed as 0.5.
        host.qivSeasonal?.setOrigin({ x: xPercent / 100, y: yPercent / 100, w: widthPercent / 100 })
      },
      show() {},
      lost() {},
      dispose() {
        // Moments stop first, so none can pulse a scene that is being taken down.
        stopHearing()
        host.qivSeasonal?.destroy()
        host.remove()
      },
    }
  },
}
