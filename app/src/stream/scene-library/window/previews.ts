import '@qiv/events/offer-decorations'
import { installSceneKit } from '@qiv/events/scene-kit'
import { installSeasonalScene, type SeasonalHost, type SeasonalSceneOptions } from '@qiv/events/seasonal-scene'
import type { SpookyHost } from '@qiv/events/spooky-collection'
import { element } from '../../../base/page-tools/window/index.ts'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import { drawnKit } from '../../scenes/drawn-kit.ts'
import { controlsOf } from '../../scenes/scene-effects.ts'
import { createSceneKitPiece, createSceneKitStarter, sceneKitPieceAspect } from '../../scenes/scene-kit.ts'
import type { SceneKitKind } from '../../scenes/scene-pieces.ts'
import { applyStreamDesign } from '../../stream-design/apply-stream-design.ts'
import type { SeasonalControls } from '../../stream-design/seasonal-scene.ts'
import {
  normalizeStreamDesign,
  type StreamDesignSettings,
  streamDesignForCollection,
} from '../../stream-design/stream-design.ts'
import type { LibraryEffect } from '../library-effects.ts'

/** Draws an entry where it is shown, by what draws it on stream. The answer ends it. */
export type Preview = (host: HTMLElement) => Ended
interface Ended {
  end(): void
  /** Answers a moment of the stream. */
  pulse?(kind: string): void
}

const still: Ended = { end() {} }

export interface LookSample {
  readonly root: HTMLElement
  readonly panel: HTMLElement & SpookyHost
  /** Nothing takes the design off. */
  wear(design: StreamDesignSettings | undefined): void
}

/** A panel as a goal has it, to see a design on. */
export function createLookSample(title: string, line: string, done?: number): LookSample {
  const bar = element('span', { class: 'lookBar' }, element('i'))
  if (done !== undefined) bar.style.setProperty('--done', `${done}%`)
  const panel = element(
    'div',
    { class: 'panel' },
    element('strong', { class: 'cutLetters', text: title }),
    element('span', { text: line }),
    done === undefined ? undefined : bar,
  )
  const root = element('div', { class: 'lookFrame', 'aria-hidden': 'true' }, panel)
  return {
    root,
    panel,
    wear: (design) => applyStreamDesign(root, design),
  }
}

/** The moving scene of a design, as a card can bear it. */
function startScene(
  host: HTMLElement & SeasonalHost,
  { collection, primary, secondary }: StreamDesignSettings,
  controls: SeasonalControls,
  { level = 'light', motion = false }: Partial<Pick<SeasonalSceneOptions, 'level' | 'motion'>> = {},
): Ended {
  const options = { collection, primary, secondary, level, motion, controls }
  const scene = installSeasonalScene(host, options)
  if (!scene) return still
  if (motion) {
    scene.pulse('subscription')
    scene.picture('subscription')
  }
  return { end: scene.destroy, ...(motion && { pulse: scene.pulse }) }
}

/** A panel in the design, before its scene. */
export function designPreview(design: StreamDesignSettings): Preview {
  return (host) => {
    const sample = createLookSample('River Song', 'just subscribed', 62)
    host.append(sample.root)
    sample.wear(normalizeStreamDesign({ ...design, motion: false, seasonalScene: false }))
    const scene = design.seasonalScene ? startScene(host, design, controlsOf(design)) : still
    return {
      end() {
        scene.end()
        sample.wear(undefined)
      },
    }
  }
}

/** The effect alone, in its scene. */
export function effectPreview({ id, design, control, amount, reacts }: LibraryEffect): Preview {
  const start = streamDesignForCollection(design)!
  const off = Object.entries(controlsOf(start)).map(([name, value]) => [name, typeof value === 'number' ? 0 : false])
  const controls: SeasonalControls = { ...Object.fromEntries(off), [control]: amount ? 70 : true }
  // A flurry is seen among flakes that fall.
  if (control === 'burst') controls.snow = 18
  return (host) => {
    const part = element('div', { class: 'effectPart', 'data-effect': id })
    host.append(part)
    // What stands still is painted once.
    return startScene(part, start, controls, { level: reacts ? 'light' : 'full', motion: reacts })
  }
}

const WIDEST = 90
const HIGHEST = 84
/** Of the place that a card has for it. */
const SHAPE = 16 / 9

/** A piece as large as the card lets it be. */
export function piecePreview(kind: SceneKitKind): Preview {
  const piece = createSceneKitPiece(kind)
  const { text } = piece
  const enlarged = text ? { ...piece, text: { ...text, words: 'Your words', size: 150 } } : piece
  const fills = kind === 'border'
  const rise = sceneKitPieceAspect(enlarged) * SHAPE
  const w = fills ? 100 : text ? 70 : Math.min(WIDEST, HIGHEST / rise)
  const place = { x: 50, y: fills ? 0 : text ? 30 : (100 - w * rise) / 2, w }
  const motion = { ...piece.motion, mode: 'steady' } as const
  const shown = { ...enlarged, motion, reactions: {}, layout: { landscape: place, portrait: place } }
  return (host) => {
    const kit = installSceneKit(host, drawnKit({ ...createSceneKitStarter(), pieces: [shown] }, 'landscape', 'full'))
    return { end: () => kit?.destroy() }
  }
}

/** What a widget says, in what the project wears. */
export function widgetPreview(name: string, line: string, design: StreamDesignSettings | undefined): Preview {
  return (host) => {
    const sample = createLookSample(name, line)
    sample.wear(design && normalizeStreamDesign({ ...design, motion: false, seasonalScene: false }))
    host.append(sample.root)
    return {
      end() {
        sample.wear(undefined)
        sample.root.remove()
      },
    }
  }
}

/** A picture, or how a video begins. */
export function mediaPreview(src: string, mediaType: OverlayStudioAsset['mediaType']): Preview {
  return (host) => {
    const film = { src, muted: true, preload: 'metadata' } as const
    host.append(mediaType === 'video' ? element('video', film) : element('img', { src, alt: '' }))
    return still
  }
}

export function wordPreview(name: string): Preview {
  return (host) => {
    host.append(element('strong', { class: 'libraryWord', text: name }))
    return still
  }
}
