import './credits-frame-widget.css'
import { element } from '@qiv/events/element'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { isSwitchedOff } from '../../../base/feature-switches/widget-modules.ts'
import { CREDITS_PAGE } from '../../../stream/overlay-widgets/browser-source.ts'
import { placeBox } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { LIVE_MODULES, type StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { projectWidgetShown } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { CREDITS_ROLLING, SOURCE_VISIBLE, waitsForPlay } from '../credits-roll.ts'
import { normalizeCredits } from '../credits-settings.ts'
import { createCreditsRoom } from './credits-room.ts'

/** The credits lay themselves out at this width, whatever the size of their box. */
const WIDTH = 1920
const LOWEST = 120

/**
 * Whether a preview shows sample names. They hide everything else, so the scene that is edited all evening has them only
 * while they are what is edited.
 */
function isSampled({ activeScene, still, panelPreviewItem: edited, credits }: StudioState): boolean {
  return still === true || (edited ? edited === 'credits' : !waitsForPlay(activeScene, normalizeCredits(credits)))
}

/** The place of the ending credits. They are a page of their own, so that a roll goes on while their box is moved. */
export const creditsFrameWidget: WidgetEntry = {
  live: [LIVE_MODULES],
  create({ canvas, format, width, height, preview }) {
    const box = element('div', { id: 'library-output-credits', class: 'creditsFrame' })
    const frame = element('iframe', { title: 'Ending credits', tabIndex: -1 })
    box.append(frame)
    let state: StudioState | undefined
    let switchedOff = false
    let rolls = false
    frame.addEventListener(CREDITS_ROLLING, (event) => {
      rolls = (event as CustomEvent<boolean>).detail
      makeRoom()
    })

    // Of a broadcast's scenes, only this page knows whether they are on air.
    const tellSeen = () =>
      frame.contentWindow?.dispatchEvent(new CustomEvent(SOURCE_VISIBLE, { detail: { visible: !document.hidden } }))
    frame.addEventListener('load', () => document.hidden && tellSeen())
    document.addEventListener('visibilitychange', tellSeen)

    const room = createCreditsRoom(canvas, box, preview)
    const makeRoom = () => room(rolls)

    function draw(): void {
      const placement = state?.widgets.find(({ id }) => id === 'credits')
      const wanted =
        state &&
        projectWidgetShown(state, 'credits') &&
        (preview ? isSampled(state) : normalizeCredits(state.credits).enabled)
      if (!state || !placement || !wanted || switchedOff) {
        box.remove()
        rolls = false
        makeRoom()
        return
      }
      const across = (width * placement.widthPercent) / 100
      const own = placement.aspectRatioLocked === false ? placement.heightPercent : undefined
      const high = own === undefined ? (across * 9) / 16 : (height * own) / 100
      placeBox(box, placement)
      box.style.height = `${high}px`
      frame.style.height = `${Math.max(LOWEST, Math.round((WIDTH * high) / across))}px`
      frame.style.transform = `scale(${across / WIDTH})`
      const query = new URLSearchParams({
        format,
        ...(preview && { preview: '1' }),
        ...(state.still === true && { still: '1' }),
      })
      const address = `${CREDITS_PAGE}${encodeURIComponent(state.activeScene)}?${query}`
      if (frame.getAttribute('src') !== address) frame.src = address
      if (!box.isConnected) canvas.append(box)
      makeRoom()
    }

    return {
      update(next) {
        state = next
        draw()
      },
      show(parts) {
        const modules = (parts[LIVE_MODULES] ?? []) as WidgetModulePreference[]
        switchedOff = isSwitchedOff(modules, 'credits')
        draw()
      },
      lost() {},
      dispose() {
        document.removeEventListener('visibilitychange', tellSeen)
        box.remove()
        room(false)
      },
    }
  },
}
