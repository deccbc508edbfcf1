import { request } from '../../base/core/bridge-table.ts'

export const countdownBridge = {
  /**
   * Lets the open project count down from now, in both of its formats. `offBroadcast`: the creator's own broadcast is on air,
   * and was prepared without a place for it.
   */
  startOverlayCountdown: request<[minutes: number], { offBroadcast: boolean }>('overlay-studio:start-countdown'),
  /** How it stands with countdowns that begin by themselves, in a sentence. */
  countdownSceneStatus: request<[], string>('overlay-studio:countdown-scene-status'),
}
