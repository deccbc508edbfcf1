import './break-wall-widget.css'
import { element } from '@qiv/events/element'
import { isLight } from '@qiv/events/stream-looks/paint'
import { isBetweenGames } from '../../overlay-projects/overlay-project.ts'
import { wearLook } from '../../overlay-widgets/overlay/project-look.ts'
import type { WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import { widgetDesign } from '../../stream-design/widget-design.ts'

/**
 * Between games nothing is played behind the creator's words: there is a wall of what the look is made of, or of a plain
 * look a stage before its show. Whoever hangs up a picture of their own sees that alone.
 */
export const breakWallWidget: WidgetEntry = {
  create({ canvas }) {
    const beams = ['left', 'middle', 'right'].map((side) => element('i', { 'data-beam': side }))
    const wall = element('div', { class: 'breakWall' }, element('div', { class: 'panel' }), ...beams)
    return {
      update(state) {
        const hasPicture = state.assets.some(({ plane }) => plane === 'backdrop')
        if (!isBetweenGames(state.activeScene, state) || hasPicture) {
          wall.remove()
          return
        }
        wearLook(wall, state)
        const words = wall.style.getPropertyValue('--design-words')
        wall.toggleAttribute('data-bright', widgetDesign(state) !== undefined && !isLight(words))
        if (!wall.isConnected) canvas.prepend(wall)
      },
      show() {},
      lost() {},
      dispose: () => wall.remove(),
    }
  },
}
