import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { QivBridge } from '../app/src/bridge-tables.ts'
import type { BroadcastCanvasMode } from '../app/src/broadcast/devices/broadcast-plan.ts'
import type { BroadcastDeviceInventory } from '../app/src/broadcast/devices/device-inventory.ts'
import type { BroadcastWorkspaceData } from '../app/src/broadcast/output/bridge.ts'
import type { BroadcastOutputStatus } from '../app/src/broadcast/output/output-status.ts'
import { type BroadcastCanvas, broadcastCanvases } from '../app/src/broadcast/shared/canvas.ts'
import type { BroadcastMediaAsset } from '../app/src/stream/overlay-projects/media-layer.ts'
import { selectOverlayFormat } from '../app/src/stream/overlay-projects/overlay-formats.ts'
import type { RunningApp } from './running-app.ts'

/** Chromium's own test camera stands for the camera and for the screen. */
export const testCapture = {
  QIV_CHROMIUM_FLAGS: '--use-fake-device-for-media-stream --use-fake-ui-for-media-stream',
}

/** Where the parts of the test scene stand, in percent: centre and size. The film fills the corner at the bottom right. */
export const scenePlaces = {
  camera: { xPercent: 20, yPercent: 20, widthPercent: 30, heightPercent: 30 },
  screen: { xPercent: 50, yPercent: 50, widthPercent: 100, heightPercent: 100 },
  film: {
    landscape: { xPercent: 80, yPercent: 80, widthPercent: 40, heightPercent: 40 },
    portrait: { xPercent: 80, yPercent: 93.671875, widthPercent: 40, heightPercent: 12.65625 },
  },
}

/** Ten seconds that flash and beep at the start of each. A `restless` one leaves no encoder anything to save. */
export async function makeFilm(folder: string, restless = false): Promise<string> {
  const file = join(folder, 'film.webm')
  const flash = "drawbox=w=iw:h=ih:color=white:t=fill:enable='lt(mod(t,1),0.2)'"
  const picture = restless
    ? 'color=c=gray:s=960x540:r=30:d=10,noise=alls=100:allf=t'
    : `color=c=0x102080:s=160x90:r=30:d=10,${flash}`
  const sound = "aevalsrc='0.5*sin(2*PI*1000*t)*lt(mod(t,1),0.2)':s=48000:d=10"
  const inputs = ['-f', 'lavfi', '-i', picture, '-f', 'lavfi', '-i', sound]
  const words = [
    '-v',
    'error',
    ...inputs,
    '-c:v',
    'libvpx',
    '-deadline',
    'realtime',
    ...(restless ? ['-b:v', '20M'] : []),
    '-c:a',
    'libopus',
    file,
  ]
  await promisify(execFile)('ffmpeg', words)
  return file
}

type Answer<Name extends keyof QivBridge> = QivBridge[Name] extends (...input: never[]) => infer Given
  ? Awaited<Given>
  : never

/** What the studio does, without its page: a full scene in both formats, and the way on air. */
export class FullBroadcast {
  readonly #app: RunningApp

  constructor(app: RunningApp) {
    this.#app = app
  }

  ask<Name extends keyof QivBridge & string>(name: Name, ...input: unknown[]): Promise<Answer<Name>> {
    return this.#app.window.evaluate(`qivBridge.${name}(${input.map((value) => JSON.stringify(value)).join()})`)
  }

  /** Puts a camera, a screen and the film between the overlays of the Live project. */
  async arrange(filmFile: string): Promise<void> {
    const importing = this.ask('importBroadcastMedia', 'video')
    await this.#app.shell.answer({ files: [filmFile] })
    const film = (await importing) as BroadcastMediaAsset
    const { devices } = (await this.ask('listBroadcastDevices')) as BroadcastDeviceInventory
    const deviceOf = (wanted: string) => devices.find(({ kind }) => kind === wanted)!.id
    const shown = { opacity: 1, visible: true, locked: false }
    const playback = { volume: 1, loop: true, restartOnScene: true, muted: false, plane: 'over-capture' }
    const captureLayers = [
      {
        id: 'capture-face',
        name: 'Face',
        kind: 'camera',
        deviceId: deviceOf('camera'),
        ...scenePlaces.camera,
        ...shown,
      },
      {
        id: 'capture-game',
        name: 'Game',
        kind: 'display',
        deviceId: deviceOf('display'),
        ...scenePlaces.screen,
        ...shown,
      },
    ]
    const file = { assetId: film.id, library: film.library, kind: film.kind, name: film.name }
    for (const format of broadcastCanvases) {
      const mediaLayers = [{ id: 'media-film', ...file, ...scenePlaces.film[format], ...shown, ...playback }]
      await this.change(format, { captureLayers, mediaLayers })
    }
  }

  async change(format: BroadcastCanvas, layers: object): Promise<void> {
    const { creatorId, config } = (await this.ask('broadcastWorkspace')) as BroadcastWorkspaceData
    const view = selectOverlayFormat(config.scenes.find(({ id }) => id === 'live')!, format)
    const edit = { creatorId, projectId: 'live', format, expectedScene: JSON.stringify(view) }
    await this.ask('saveBroadcastScene', { ...edit, scene: { ...view, ...layers } })
  }

  /** Makes the scene ready for this server, and puts it on air, through as many outputs for each canvas. */
  async goLive(mode: BroadcastCanvasMode, server: string, outputs = 1): Promise<void> {
    const { preparedPlanId: planId } = await this.ask('prepareBroadcast', { mode, sceneIds: ['live'] })
    await this.ask('prepareBroadcastGraphics', { planId })
    const canvases = mode === 'dual' ? broadcastCanvases : [mode]
    for (const canvas of canvases) {
      for (let number = 1; number <= outputs; number += 1) {
        const id = number === 1 ? canvas : `${canvas}-${number}`
        await this.ask('updateBroadcastRoute', { id, name: id, canvas, enabled: true, server, key: id })
      }
    }
    const { videoSettings } = await this.status()
    await this.ask('configureBroadcastOutput', { encoder: 'auto', settings: videoSettings })
    await this.ask('startBroadcastLive', { planId, consent: true })
    for (const canvas of canvases) await this.#untilLive(canvas, planId)
  }

  status(): Promise<BroadcastOutputStatus> {
    return this.ask('broadcastOutputStatus')
  }

  /** On a computer that has no time for it, an encoder may end. Its creator then starts that canvas again. */
  async #untilLive(canvas: BroadcastCanvas, planId: string): Promise<void> {
    while (true) {
      const { live } = await this.status()
      const outputs = live.outputs.filter((one) => one.canvas === canvas)
      if (outputs.length > 0 && outputs.every((one) => one.live)) return
      const output = outputs.find((one) => !one.live)
      if (live.phase !== 'starting' && (!output || output.phase === 'failed')) {
        console.error(`Starting ${canvas} again after ${JSON.stringify((output ?? live).diagnostic)}`)
        await this.ask('startBroadcastLive', { planId, consent: true, canvas }).catch(console.error)
      }
      await new Promise((later) => setTimeout(later, 250))
    }
  }
}
