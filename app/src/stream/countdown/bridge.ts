import { request } from '../../base/core/bridge-table.ts'

export const countdownBridge = {
  /** Lets the open project count down from now, in both of its formats. */
  startOverlayCountdown: request<[minutes: number], void>('overlay-studio:start-countdown'),
  /** How it stands with countdowns that begin by themselves, in a sentence. */
  countdownSceneStatus: request<[], string>('overlay-studio:countdown-scene-status'),
}
