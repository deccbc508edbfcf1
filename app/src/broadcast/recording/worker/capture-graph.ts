/*
 * Writes the FFmpeg filter graph that turns screen, camera and sounds into the labelled outputs
 * `[v]`, `[vp]` and `[a]`. `avGraph` picks the video part by what it is given: prepared scenes,
 * one scene, or just the screen. Each canvas is composed by the same function, under a prefix that
 * keeps its labels apart from those of other canvases. Where two scenes are prepared, both are
 * composed all the time and a selector passes one of them on.
 */
import {
  canvasesOfSnapshot,
  type NativeDualSceneSnapshot,
  type NativeSceneLayer,
  type NativeSceneSnapshot,
  type RecordingSnapshot,
  validateNativeSnapshot,
  validateRecordingSnapshot,
} from './native-scene.ts'

type LayerType = NativeSceneLayer['type']

export interface PixelLayer {
  type: LayerType
  x: number
  y: number
  w: number
  h: number
}

/** The first screen, with its mouse, copied from the graphics card into memory. */
const DESKTOP = 'ddagrab=output_idx=0:framerate=30:draw_mouse=1:output_fmt=bgra:dup_frames=1,hwdownload,format=bgra,'

/**
 * `DESKTOP` ends in a comma and the camera's label needs none, so a filter can be appended
 * directly to either.
 */
const sourceOf = (type: LayerType, camera: number | null) => (type === 'gameplay' ? DESKTOP : `[${camera}:v]`)

/** The picture as it is, centred in a box on black. */
const fitted = (w: number, h: number) =>
  `scale=${w}:${h}:force_original_aspect_ratio=decrease,pad=${w}:${h}:(ow-iw)/2:(oh-ih)/2,setsar=1`

/** In whole pixels, and never beyond the canvas. */
export function nativePixelLayers({ width, height, layers }: NativeSceneSnapshot): PixelLayer[] {
  return layers.map(({ type, x, y, w, h }) => {
    const left = Math.round((x * width) / 100)
    const top = Math.round((y * height) / 100)
    // Position and size are rounded separately and can overshoot by a pixel. On a height of 1080,
    // a `y` of 31.25 and an `h` of 68.75 give 337.5 and 742.5, rounded to 338 and 743, which is
    // 1081 together. The minimum cuts the height to 742.
    return {
      type,
      x: left,
      y: top,
      w: Math.min(Math.round((w * width) / 100), width - left),
      h: Math.min(Math.round((h * height) / 100), height - top),
    }
  })
}

interface CanvasGraphOptions {
  prefix?: string
  /** Where sources that several canvases share come from. */
  sourceLabels?: Partial<Record<LayerType, string>>
  output?: string
}

/** Composes one canvas: its layers on black, the topmost last. */
export function sceneVideoGraph(snapshot: unknown, camera: number | null, options: CanvasGraphOptions = {}): string {
  const { prefix = '', sourceLabels = {}, output = 'v' } = options
  const scene = validateNativeSnapshot(snapshot)
  const layers = nativePixelLayers(scene)
  // Without this check the graph would ask for an input called `[null:v]`.
  if (camera === null && layers.some(({ type }) => type === 'camera'))
    throw new Error('The applied scene requires an explicitly selected camera.')
  const base = `color=c=black:s=${scene.width}x${scene.height}:r=30[${prefix}base];`
  // Labels are made of the prefix and the layer's type, not its place, so they are distinct only
  // while a canvas holds each type once.
  const sources = layers.map(({ type, w, h }) => {
    const source = sourceLabels[type] ? `[${sourceLabels[type]}]` : sourceOf(type, camera)
    return `${source}setpts=PTS-STARTPTS,${fitted(w, h)}[${prefix}${type}];`
  })
  let below = `${prefix}base`
  // The first layer in the list is the topmost, so they are drawn from the end. For camera over
  // gameplay, gameplay goes onto `base` as `stack0`, then the camera onto `stack0` as `stack1`.
  // `below` carries the latest label from one step to the next. When a source ends, its overlay
  // lets the picture beneath through and doesn't freeze the last frame.
  const stack = layers.toReversed().map(({ type, x, y }, place) => {
    const under = below
    below = `${prefix}stack${place}`
    return `[${under}][${prefix}${type}]overlay=x=${x}:y=${y}:eof_action=pass:repeatlast=0[${below}];`
  })
  return [base, ...sources, ...stack, `[${below}]format=nv12[${output}]`].join('')
}

/** One or two scenes between which a recording can change. */
export function preparedScenes(scenes: unknown): RecordingSnapshot[] {
  if (!Array.isArray(scenes) || scenes.length < 1 || scenes.length > 2) throw new Error('Prepare one or two scenes.')
  const prepared = scenes.map(validateRecordingSnapshot)
  const [first, second] = prepared
  // The selector switches between streams of the same shape, so a dual scene can't be paired with
  // a single canvas.
  if (second && (first!.sceneId === second.sceneId || first!.format !== second.format))
    throw new Error('Prepared scenes must be distinct and use the same canvas format.')
  return prepared
}

/** Opens each source once, and copies it for every canvas that shows it. */
function sharedSources(canvases: readonly NativeSceneSnapshot[], camera: number | null, name: string, missing: string) {
  const pieces = (['camera', 'gameplay'] as const).flatMap((type) => {
    // Only canvases that show the source get a copy, because FFmpeg rejects a graph in which an
    // output of `split` is left unconnected.
    const users = [...canvases.keys()].filter((place) => canvases[place]!.layers.some((layer) => layer.type === type))
    if (users.length === 0) return []
    if (type === 'camera' && camera === null) throw new Error(missing)
    // With a camera at input 0 that canvases 0 and 1 both show, this yields `split=2` and the
    // labels `[cameraInput0][cameraInput1]`. A single user gets the `null` filter, which passes
    // frames on unchanged.
    const copies = users.length > 1 ? `split=${users.length}` : 'null'
    const labels = users.map((place) => `[${type}${name}${place}]`).join('')
    return [`${sourceOf(type, camera)}setpts=PTS-STARTPTS,${copies}${labels};`]
  })
  // Names both sources for every canvas, even one it doesn't show; `sceneVideoGraph` looks up only
  // the types of its own layers.
  const labelsOf = (place: number) => ({ camera: `camera${name}${place}`, gameplay: `gameplay${name}${place}` })
  return { graph: pieces.join(''), labelsOf }
}

export function switchableVideoGraph(scenes: unknown, camera: number | null): string {
  const prepared = preparedScenes(scenes)
  if (prepared[0]!.format === 'dual') return dualVideoGraph(prepared, camera)
  const canvases = prepared.flatMap(canvasesOfSnapshot)
  // A single canvas has nothing to switch to, so it opens its sources directly and needs neither
  // copies nor a selector.
  if (canvases.length === 1) return sceneVideoGraph(canvases[0], camera)
  const missing = 'Select the shared camera required by prepared scenes.'
  const { graph, labelsOf } = sharedSources(canvases, camera, 'Input', missing)
  const composed = canvases.map((canvas, place) => {
    const output = `scene${place}`
    return `${sceneVideoGraph(canvas, camera, { prefix: `s${place}_`, sourceLabels: labelsOf(place), output })};`
  })
  // `map=0` starts with the first scene. The name after the `@` identifies this one filter, so
  // that a command can be addressed to it while FFmpeg runs; the dual graph uses the same name.
  return [graph, ...composed, '[scene0][scene1]streamselect@qivscene=inputs=2:map=0[v]'].join('')
}

/** Both canvases of a scene side by side, so that one switch changes them together, and then apart again. */
export function dualVideoGraph(scenes: unknown, camera: number | null): string {
  const prepared = preparedScenes(scenes)
  if (!prepared.every((scene): scene is NativeDualSceneSnapshot => scene.format === 'dual'))
    throw new Error('Dual scene pairs required.')
  const canvases = prepared.flatMap(canvasesOfSnapshot)
  const missing = 'Select the shared camera required by both canvases.'
  const { graph, labelsOf } = sharedSources(canvases, camera, 'Dual', missing)
  const composed = canvases.map((canvas, place) => {
    const output = `canvas${place}`
    return `${sceneVideoGraph(canvas, camera, { prefix: `d${place}_`, sourceLabels: labelsOf(place), output })};`
  })
  const pairs = prepared.map((_, place) => {
    // Relies on each scene giving its landscape canvas first and its portrait second: scene 0 has
    // canvases 0 and 1, scene 1 has 2 and 3.
    const [landscape, portrait] = [`canvas${place * 2}`, `canvas${place * 2 + 1}`]
    // `hstack` needs inputs of equal height, so the 1080 rows of the landscape are padded to the
    // portrait's 1920. The pair is then 1920 + 1080 = 3000 pixels wide.
    const side = `[${landscape}]pad=1920:1920:0:0[land${place}];`
    return `${side}[land${place}][${portrait}]hstack=inputs=2:shortest=1[pair${place}];`
  })
  const selected =
    prepared.length > 1 ? '[pair0][pair1]streamselect@qivscene=inputs=2:map=0[selected];' : '[pair0]null[selected];'
  // Undoes the pairing: the landscape is cut from the top left, which drops the padding, and the
  // portrait from column 1920 on. These numbers must change together with the padding above.
  const outputs =
    '[selected]split=2[landOutput][portraitOutput];[landOutput]crop=1920:1080:0:0,format=nv12[v];[portraitOutput]crop=1080:1920:1920:0,format=nv12[vp]'
  return [graph, ...composed, ...pairs, selected, outputs].join('')
}

/** The whole first screen, with the camera in its corner. */
function screenGraph(camera: number | null): string {
  const screen = `${DESKTOP}${fitted(1920, 1080)},setpts=PTS-STARTPTS[screen];`
  if (camera === null) return `${screen}[screen]format=nv12[v]`
  // At 384×216 the camera has a fifth of the screen's width and height. The margin of 32 puts its
  // top left corner at 1920 − 384 − 32 = 1504 and 1080 − 216 − 32 = 832.
  const face = `[${camera}:v]setpts=PTS-STARTPTS,${fitted(384, 216)}[cam];`
  return `${screen}${face}[screen][cam]overlay=x=W-w-32:y=H-h-32:eof_action=pass:repeatlast=0,format=nv12[v]`
}

export interface CaptureGraphOptions {
  cameraIndex?: number | null
  audioIndices?: readonly number[]
  scene?: RecordingSnapshot | undefined
  scenes?: readonly RecordingSnapshot[] | undefined
}

function videoGraph({ cameraIndex = null, scene, scenes }: CaptureGraphOptions): string {
  // Must come first, since `avArgs` also passes the first prepared scene as `scene`; the other way
  // round there would be no selector.
  if (scenes) return switchableVideoGraph(scenes, cameraIndex)
  if (!scene) return screenGraph(cameraIndex)
  return scene.format === 'dual' ? dualVideoGraph([scene], cameraIndex) : sceneVideoGraph(scene, cameraIndex)
}

/** Everything that FFmpeg does between the devices and the encoders. */
export function avGraph(options: CaptureGraphOptions): string {
  const { audioIndices = [] } = options
  // Each piece begins with the semicolon that parts it from what stands before, because the video
  // graph ends without one. All sounds are brought to 48 kHz stereo, and `async` lets the
  // resampler stretch or squeeze them to follow their timestamps.
  const sounds = audioIndices.map(
    (input, place) =>
      `;[${input}:a]asetpts=PTS-STARTPTS,aresample=48000:async=1000,aformat=sample_fmts=fltp:channel_layouts=stereo[a${place}]`,
  )
  if (sounds.length === 0) return videoGraph(options)
  const labels = sounds.map((_, place) => `[a${place}]`).join('')
  // `normalize=0` adds the sounds at full level, so two peaks of 0.6 would reach 1.2; the limiter
  // then holds the sum at 0.95. `level=0` keeps it from raising the result again.
  const mix = `amix=inputs=${sounds.length}:normalize=0:duration=longest:dropout_transition=0,alimiter=limit=0.95:level=0:latency=1[a]`
  return [videoGraph(options), ...sounds, `;${labels}${mix}`].join('')
}
