import './break-wall-widget.css'
import { element } from '@qiv/events/element'
import { isLight } from '@qiv/events/stream-looks/paint'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { isBetweenGames } from '../../overlay-projects/overlay-project.ts'
import { wearLook } from '../../overlay-widgets/overlay/project-look.ts'
import type { WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import { sceneBannerVisible } from '../../overlay-widgets/scene-banner.ts'
import { LIVE_MODULES, type StudioState } from '../../overlay-widgets/studio-state.ts'
import { projectWidgetShown } from '../../overlay-widgets/widget-visibility.ts'
import { widgetDesign } from '../../stream-design/widget-design.ts'

/**
 * Between games nothing is played behind the creator's words: there is a wall of what the look is made of, or of a plain
 * look a stage before its show. Whoever hangs up a picture of their own sees that alone, and without those words the page
 * leaves free what the streaming software shows beneath it.
 */
export const breakWallWidget: WidgetEntry = {
  live: [LIVE_MODULES],
  create({ canvas, preview }) {
    const beams = ['left', 'middle', 'right'].map((side) => element('i', { 'data-beam': side }))
    const wall = element('div', { class: 'breakWall' }, element('div', { class: 'panel' }), ...beams)
    let state: StudioState | undefined
    let banner: WidgetModulePreference | undefined

    function draw(): void {
      const greets = state && projectWidgetShown(state, 'creator') && sceneBannerVisible(state, banner, preview)
      const hasPicture = state?.assets.some(({ plane }) => plane === 'backdrop')
      if (!greets || hasPicture || !isBetweenGames(state!.activeScene, state!)) {
        wall.remove()
        return
      }
      wearLook(wall, state!)
      const words = wall.style.getPropertyValue('--design-words')
      wall.toggleAttribute('data-bright', widgetDesign(state!) !== undefined && !isLight(words))
      if (!wall.isConnected) canvas.prepend(wall)
    }

    return {
      update(next) {
        state = next
        draw()
      },
      show(parts) {
        const modules = (parts[LIVE_MODULES] ?? []) as WidgetModulePreference[]
        banner = modules.find(({ id }) => id === 'banner')
        draw()
      },
      lost() {},
      dispose: () => wall.remove(),
    }
  },
}
