import './seasonal/seasonal-scene.css'
import { lessMotion } from './less-motion.ts'
import { createNewYear } from './seasonal/new-year.ts'
import {
  ACROSS,
  type Scene,
  type SceneOrigin,
  type SceneStage,
  type SeasonalSceneOptions,
  type Sheet,
  seasonalLevelSettings,
} from './seasonal/scene.ts'
import { createWinterLights } from './seasonal/winter-lights.ts'
import { momentProfile } from './stream-moment.ts'

export type { SceneControls, SceneOrigin, SeasonalLevel, SeasonalSceneOptions } from './seasonal/scene.ts'

export interface SeasonalSceneController {
  /** Answers a moment of the stream, such as "gift", with a size from 1 to 3. */
  pulse(kind: string, size?: number): void
  /** Where nothing may move: shows how a moment looks in its midst. */
  picture(kind: string): void
  /** Where the bursts of moments come from. */
  setOrigin(origin: SceneOrigin): void
  destroy(): void
}

/** An element holds the scene that runs in it. */
export interface SeasonalHost {
  qivSeasonal?: SeasonalSceneController
}

const scenes: Readonly<Record<string, (stage: SceneStage) => Scene>> = {
  'winter-lights': createWinterLights,
  'new-year': createNewYear,
}

/** The scene never goes on by more than this at once, in seconds, however long the page rested. */
const LONGEST_STEP = 0.066

/** When a moment is at its fullest, and how finely it is played until then, in seconds. */
const FULLEST = 1.7
const FINE_STEP = 1 / 30

interface GrowingSheet extends Sheet {
  grow(width: number, height: number, res: number, pixels: number): void
}

function createSheet(tall?: number): GrowingSheet {
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d')!
  let drawn = false
  canvas.hidden = true
  return {
    canvas,
    context,
    begin(draws) {
      if (drawn) context.clearRect(0, 0, ACROSS, ACROSS * 4)
      drawn = draws
      if (canvas.hidden === draws) canvas.hidden = !draws
    },
    grow(width, height, res, pixels) {
      const high = tall === undefined ? height : Math.min(height, (tall * pixels) / res)
      canvas.width = Math.max(1, Math.round(width * res))
      canvas.height = Math.max(1, Math.round(high * res))
      Object.assign(canvas.style, { width: `${width}px`, height: `${high}px` })
      context.setTransform(pixels, 0, 0, pixels, 0, 0)
      drawn = false
    },
  }
}

/**
 * Runs the moving scene of a seasonal design in an element, in place of the one that was there. Nothing for a design
 * without a scene.
 */
export function installSeasonalScene(
  host: HTMLElement & SeasonalHost,
  options: SeasonalSceneOptions,
): SeasonalSceneController | null {
  host.qivSeasonal?.destroy()
  const create = Object.hasOwn(scenes, options.collection) ? scenes[options.collection] : undefined
  if (!create || options.enabled === false) return null

  const level = seasonalLevelSettings[options.level]
  const calm = lessMotion()
  const layer = document.createElement('div')
  layer.className = 'qivSeasonal'
  layer.setAttribute('aria-hidden', 'true')
  const still = document.createElement('canvas')
  still.className = 'qivStill'
  layer.append(still)
  host.append(layer)

  const sheets: GrowingSheet[] = []
  const origin = { x: 0.5, y: 0.5, w: 0.35 }
  let width = 0
  let height = 0
  let time = 0
  let last: number | undefined
  let pending = 0
  const stage = {
    ...{ options, level, origin, height: 0, unit: 1, pixels: 1, moving: false },
    addSheet(tall?: number) {
      const sheet = createSheet(tall)
      sheets.push(sheet)
      layer.append(sheet.canvas)
      return sheet
    },
    addPiece: (piece: HTMLElement) => layer.append(piece),
  }
  const scene = create(stage)

  function layout(): void {
    const wide = host.clientWidth || innerWidth || ACROSS
    const high = host.clientHeight || innerHeight || 1080
    if (wide === width && high === height) return
    width = wide
    height = high
    stage.unit = width / ACROSS
    stage.height = Math.round(height / stage.unit)
    stage.pixels = level.res * stage.unit
    for (const sheet of sheets) sheet.grow(width, height, level.res, stage.pixels)
    scene.layout()
    still.width = Math.round(width * level.res)
    still.height = Math.round(height * level.res)
    const context = still.getContext('2d')!
    context.scale(stage.pixels, stage.pixels)
    scene.drawStill(context)
    if (!stage.moving) scene.frame(time, 0)
  }

  function tick(now: number): void {
    const step = last === undefined ? 0 : (now - last) / 1000
    if (last === undefined || step >= level.frame) {
      last = now
      const forward = Math.min(LONGEST_STEP, step)
      time += forward
      scene.frame(time, forward)
    }
    pending = requestAnimationFrame(tick)
  }

  function sync(): void {
    stage.moving = options.motion && !calm.matches
    layer.dataset.motion = stage.moving ? 'on' : 'off'
    cancelAnimationFrame(pending)
    last = undefined
    if (document.hidden) return
    if (stage.moving) pending = requestAnimationFrame(tick)
    else scene.frame(time, 0)
  }

  layout()
  sync()
  const observer = new ResizeObserver(layout)
  observer.observe(host)
  document.addEventListener('visibilitychange', sync)
  calm.addEventListener('change', sync)

  const controller: SeasonalSceneController = {
    pulse(kind, size = 1) {
      const profile = momentProfile(kind)
      // Nobody would see it now, and all of them at once later.
      if (profile && stage.moving && !document.hidden) scene.react(time, profile, size)
    },
    picture(kind) {
      const profile = momentProfile(kind)
      if (!profile || stage.moving) return
      scene.react(time, profile, 1)
      for (const end = time + FULLEST; time < end; time += FINE_STEP) scene.frame(time, FINE_STEP)
    },
    setOrigin: (next) => Object.assign(origin, next),
    destroy() {
      cancelAnimationFrame(pending)
      observer.disconnect()
      document.removeEventListener('visibilitychange', sync)
      calm.removeEventListener('change', sync)
      layer.remove()
      delete host.qivSeasonal
    },
  }
  host.qivSeasonal = controller
  return controller
}
