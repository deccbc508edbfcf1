import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { outputBridge } from '../../output/bridge.ts'
import { atStage } from './start-stage.ts'
import type { StudioState } from './studio-state.ts'

export type PreparationBridge = Pick<
  BridgeOf<typeof outputBridge>,
  'prepareBroadcast' | 'prepareBroadcastGraphics' | 'releaseBroadcastGraphics'
>

/** Makes scenes ready to go on air: for a preview, a recording or a stream. No camera or sound is opened by it. */
export class Preparation {
  readonly #studio: StudioState
  readonly #bridge: PreparationBridge
  /** What was prepared last. It takes the place of the next one until it is released. */
  #run = ''

  constructor(studio: StudioState, bridge: PreparationBridge) {
    this.#studio = studio
    this.#bridge = bridge
  }

  /** Answers the plan's id; nothing when it was no longer wanted. */
  async prepare(sceneIds: string[], isWanted: () => boolean): Promise<string | undefined> {
    const { mode } = this.#studio.now
    const audioIds = [...this.#studio.sound.selectedIds]
    await this.#release()
    const prepared = atStage('prepare-scenes', this.#bridge.prepareBroadcast({ mode, sceneIds }))
    const { preparedPlanId: planId } = await prepared
    if (!isWanted()) return undefined
    this.#studio.set({ preparedSceneIds: sceneIds })
    const run = await atStage('prepare-graphics', this.#bridge.prepareBroadcastGraphics({ planId, audioIds }))
    this.#run = run.id
    const { scenes, audio } = run.composition
    const pictures = scenes.flatMap(({ canvases }) => canvases.flatMap(({ inputs }) => inputs))
    this.#studio.set({ preparedInputs: [...audio, ...pictures.map(({ device }) => device)] })
    if (!isWanted()) {
      await this.#release()
      return undefined
    }
    return planId
  }

  async #release(): Promise<void> {
    const run = this.#run
    this.#run = ''
    if (run) await this.#bridge.releaseBroadcastGraphics(run).catch(() => {})
  }
}
