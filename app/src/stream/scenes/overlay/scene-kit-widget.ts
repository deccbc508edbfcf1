/*
 * Draws the project's kit into a layer that covers the canvas and lets pointer events through. A
 * new state is normalized, cut to its level and compared with the last drawing before the
 * controller is touched. Live data takes a shorter way and only changes the words that texts end
 * in. Stream moments go straight to the controller.
 */
import { element } from '@qiv/events/element'
import { installSceneKit, type SceneKitController } from '@qiv/events/scene-kit'
import { onStreamMoment } from '@qiv/events/stream-moment'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { hearPreview } from '../../overlay-widgets/overlay/hear-preview.ts'
import type { WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import type { StudioState } from '../../overlay-widgets/studio-state.ts'
import { drawnKit } from '../drawn-kit.ts'
import { sceneLevelOf } from '../left-out-pieces.ts'
import { normalizeSceneKit } from '../scene-kit.ts'

/** What a text can end in, such as the goal's count. It comes from other features. */
export interface SceneDetails {
  live: readonly string[]
  read(state: StudioState, live: UnknownRecord, preview: boolean): Readonly<Record<string, string>>
  /** Milliseconds until one of them changes by itself; nothing when none does. */
  changesIn(state: StudioState): number | undefined
}

/** The lights, words, frames and things that a creator has placed on the project. */
export const sceneKitWidget = (details: SceneDetails): WidgetEntry => ({
  live: details.live,
  create(stage) {
    const host = element('div')
    Object.assign(host.style, { position: 'absolute', inset: '0', pointerEvents: 'none' })
    stage.canvas.append(host)
    let kit: SceneKitController | undefined
    let state: StudioState | undefined
    let drawn = ''
    let live: UnknownRecord = {}
    let tick: ReturnType<typeof setTimeout> | undefined

    const stopHearing = onStreamMoment((moment, size) => kit?.react(moment, size))
    if (stage.preview) {
      // A preview can try a moment on one piece, with size 1 and that piece's id, while a real
      // moment names no piece.
      hearPreview('qiv-scene-kit-test', ({ pieceId, moment }) => kit?.react(String(moment), 1, String(pieceId)))
    }

    function tellDetails(): void {
      // New state, live data and the timer itself all lead here. Clearing first keeps a single
      // timer pending.
      clearTimeout(tick)
      if (!kit || !state || !drawn.includes('"detail"')) return
      for (const [name, words] of Object.entries(details.read(state, live, stage.preview))) kit.tell(name, words)
      const pause = details.changesIn(state)
      if (pause !== undefined) tick = setTimeout(tellDetails, pause)
    }

    return {
      update(next) {
        state = next
        const saved = normalizeSceneKit(next.sceneKit)
        const pieces = saved && drawnKit(saved, stage.format, sceneLevelOf(next.design))
        const looks = JSON.stringify(pieces ?? '')
        // The JSON text stands for the whole drawing, so a state change that leaves it equal
        // doesn't disturb running motion.
        if (looks !== drawn) {
          if (kit && pieces?.pieces.length) kit.update(pieces)
          else {
            // With no pieces left, or no controller yet, the old one is removed before another is
            // installed in the same host.
            kit?.destroy()
            kit = installSceneKit(host, pieces)
          }
        }
        // This has to come before the details are told, because they look in this text for a piece
        // that wants one.
        drawn = looks
        tellDetails()
      },
      show(parts) {
        live = parts
        tellDetails()
      },
      lost() {},
      dispose() {
        // The timer and the listener both call the controller, so they end before it does.
        clearTimeout(tick)
        stopHearing()
        kit?.destroy()
        host.remove()
      },
    }
  },
})
