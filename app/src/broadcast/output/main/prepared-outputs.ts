import type { Core } from '../../../base/core/main/index.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { BroadcastPlan } from '../../devices/broadcast-plan.ts'
import { type BroadcastCompositionInput, prepareBroadcastCompositionInput } from '../../devices/composition-input.ts'
import type { BroadcastDevices, BroadcastPlans } from '../../devices/main/index.ts'
import { assertBroadcastSoundBindings, type BroadcastCaptureBinding } from '../../devices/sound-rules.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import type { PreparedBroadcastGraphics } from '../bridge.ts'
import type { FrozenBroadcastGraphics } from './frozen-graphics.ts'
import type { OutputToOpen } from './open-output.ts'
import { alertMedia } from './scene-files.ts'

export interface PreparedOutputsParts {
  core: Core
  broadcaster: Broadcaster
  projects: OverlayProjectStore
  alerts: Pick<Alerts, 'graphics'>
  devices: BroadcastDevices
  frozen: FrozenBroadcastGraphics
  plans: BroadcastPlans
}

/** Opens the window of a prepared output. `closed` is called once, whenever that ends. */
export type OpenOutput = (
  output: OutputToOpen,
  use: { signal: AbortSignal; closed(): void },
) => Promise<BroadcastCanvasSource>

/** What stands ready to go on air. */
export class PreparedOutputs {
  readonly #parts: PreparedOutputsParts
  readonly #outputs = new Map<string, OutputToOpen>()
  /** Runs on which an output is open, and whether they are to be released after it. */
  readonly #inUse = new Map<string, { released: boolean; planId: string; output: OutputToOpen }>()

  constructor(parts: PreparedOutputsParts) {
    this.#parts = parts
    parts.broadcaster.owner.changed.add(() => {
      this.#outputs.clear()
      return parts.frozen.clearInactive()
    })
  }

  async prepare(planId: string, audioIds: readonly string[]): Promise<PreparedBroadcastGraphics> {
    const { core, projects, alerts, devices, frozen, plans } = this.#parts
    const plan = plans.get(planId)
    const inventory = await devices.catalog.refresh()
    const graphics = await alerts.graphics()
    const input = prepareBroadcastCompositionInput(plan, inventory, audioIds, alertMedia(graphics.config))
    await frozen.clearInactive()
    this.#forgetReleased()
    const { id } = await frozen.create(plan, graphics, projects.folder(plan.creatorId).assets)
    try {
      const pages = frozen.graphics(id, core.overlayOrigin)
      const bindings = this.#bindings(input)
      assertBroadcastSoundBindings(bindings)
      const before = this.#outputs.get(planId)
      if (before) await this.release(before.runId)
      this.#outputs.set(planId, { runId: id, configuration: { input, graphics: pages, bindings } })
      return { id, planId, composition: input, graphics: pages }
    } catch (error) {
      await frozen.release(id)
      throw error
    }
  }

  /** Gives a run back: at once, or when the output that shows it has closed. */
  async release(runId: string): Promise<void> {
    for (const [planId, output] of this.#outputs) if (output.runId === runId) this.#outputs.delete(planId)
    const use = this.#inUse.get(runId)
    if (use) use.released = true
    else await this.#parts.frozen.release(runId)
  }

  /** Whoever prepared these has forgotten them: the window was loaded anew. */
  async releaseAll(): Promise<void> {
    for (const { runId } of [...this.#outputs.values()]) await this.release(runId)
  }

  /** Also while it is on air for a window that was loaded anew since: its other canvas can still join. */
  planOf(planId: string): Pick<BroadcastPlan, 'mode' | 'snapshot'> {
    const onAir = [...this.#inUse.values()].find((use) => use.planId === planId)
    const { runId } = onAir?.output ?? this.#output(planId)
    return this.#parts.frozen.plan(runId)
  }

  async open(planId: string, signal: AbortSignal, open: OpenOutput): Promise<BroadcastCanvasSource> {
    const output = this.#output(planId)
    const { runId } = output
    if (this.#inUse.has(runId)) throw new Error('This output is open already.')
    const use = { released: false, planId, output }
    this.#inUse.set(runId, use)
    const closed = () => {
      if (this.#inUse.get(runId) !== use) return
      this.#inUse.delete(runId)
      // What can't be deleted now goes at the next start of the app.
      if (use.released) this.#parts.frozen.release(runId).catch(() => {})
    }
    try {
      return await open(output, { signal, closed })
    } catch (error) {
      closed()
      throw error
    }
  }

  #output(planId: string): OutputToOpen {
    const output = this.#outputs.get(planId)
    if (!output) throw new Error('Prepare the saved output scenes first.')
    this.#parts.frozen.info(output.runId)
    return output
  }

  #forgetReleased(): void {
    for (const [planId, { runId }] of this.#outputs) {
      try {
        this.#parts.frozen.info(runId)
      } catch {
        this.#outputs.delete(planId)
      }
    }
  }

  /** Every device that the output opens, by the system's own name. */
  #bindings({ scenes, audio }: BroadcastCompositionInput): BroadcastCaptureBinding[] {
    const inputs = scenes.flatMap(({ canvases }) => canvases.flatMap((canvas) => canvas.inputs))
    const devices = new Map([...inputs.map(({ device }) => device), ...audio].map((device) => [device.id, device]))
    return Array.from(devices.values(), ({ id, kind }) => {
      const { key } = this.#parts.devices.catalog.resolve(id, kind)
      return { id, kind, key }
    })
  }
}
