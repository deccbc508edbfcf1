/*
 * Turns an edited scene into the small snapshot that is recorded, and checks snapshots that come
 * back from elsewhere. An edited scene is validated, reduced to its visible camera and gameplay
 * layers, and given the size of its canvas. A returning snapshot is dressed up as an edited scene
 * again and sent down the same path, so both ways obey one set of rules. A dual snapshot is a pair
 * of single ones, each checked by itself and then against the other. Whatever breaks a rule throws
 * an error with a sentence for it.
 */
import { isRecord, type UnknownRecord } from '../../../base/core/normalize.ts'
import { type BroadcastCanvas, canvasSizes, isBroadcastCanvas } from '../../shared/canvas.ts'

const AUDIO_POLICY = 'select-native-inputs-at-recording'
const LONGEST_NAME = 80
const LEAST_SIZE = 5
/** Boxes at the very edge are rounded. */
const EDGE = 100.001

const kinds: readonly unknown[] = ['starting', 'live', 'brb', 'ending', 'custom']
/**
 * What may stand between the fixed layers. Custom is allowed while editing but refused by
 * nativeSceneSnapshot when it is visible.
 */
const middle: readonly unknown[] = ['camera', 'gameplay', 'custom']

/** A scene as it is edited, its topmost layer first. */
export interface EditorScene {
  id: string
  name?: string
  kind: 'starting' | 'live' | 'brb' | 'ending' | 'custom'
  layers: EditorLayer[]
}

/**
 * The box is optional here, since validateScene does not look at it. nativeLayer demands it for
 * the layers that are recorded.
 */
interface EditorLayer {
  id: string
  type: string
  visible: boolean
  sourceId: string
  x?: number
  y?: number
  w?: number
  h?: number
}

export interface NativeSceneLayer {
  id: string
  type: 'camera' | 'gameplay'
  sourceId: string
  /** The box, in percent of the canvas, from its top left corner. */
  x: number
  y: number
  w: number
  h: number
}

/** One canvas of a scene, as the worker records it. */
export interface NativeSceneSnapshot {
  version: 1
  kind: 'qiv-native-scene'
  format: BroadcastCanvas
  width: number
  height: number
  sceneId: string
  sceneName: string
  layers: NativeSceneLayer[]
  audioPolicy: typeof AUDIO_POLICY
}

export interface NativeDualSceneSnapshot {
  version: 1
  kind: 'qiv-native-dual-scene'
  format: 'dual'
  sceneId: string
  sceneName: string
  /**
   * The order is fixed: landscape first, then portrait. validateRecordingSnapshot refuses a
   * swapped pair.
   */
  canvases: [landscape: NativeSceneSnapshot, portrait: NativeSceneSnapshot]
}

export type RecordingSnapshot = NativeSceneSnapshot | NativeDualSceneSnapshot

/**
 * A string of nothing but spaces is no name.
 */
const isName = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/** A copy of a scene that can be edited and applied, or the sentence that says what is wrong with it. */
export function validateScene(value: unknown): EditorScene {
  const { id, kind, layers } = isRecord(value) ? value : {}
  // Three is the least because alerts, foreground and background are required. Something that is
  // no object has none of these fields and fails here too.
  if (!isName(id) || !kinds.includes(kind) || !Array.isArray(layers) || layers.length < 3)
    throw new Error('Invalid scene.')
  const types = layers.map((layer) => (isRecord(layer) ? layer.type : undefined))
  const framed = types[0] === 'alerts' && types[1] === 'foreground' && types.at(-1) === 'background'
  // With exactly three layers the middle is empty and passes. A layer that is no object has an
  // undefined type and is stopped here, which is why the loop below may treat each as a record.
  if (!framed || !types.slice(2, -1).every((type) => middle.includes(type)))
    throw new Error('Alerts, foreground and background must keep their fixed stacking order.')
  const known = new Set<unknown>()
  for (const layer of layers as UnknownRecord[]) {
    if (!isName(layer.id) || known.has(layer.id)) throw new Error('Layer identifiers must be unique.')
    if (typeof layer.visible !== 'boolean') throw new Error('Layer visibility is required.')
    if (!isName(layer.sourceId)) throw new Error('Each layer needs a source identity.')
    known.add(layer.id)
  }
  // The copy is deep, so later edits to it leave the given value alone.
  return structuredClone(value) as unknown as EditorScene
}

/**
 * Whatever else the layer carries ends up in box and is dropped, because the result names its
 * fields one by one.
 */
function nativeLayer({ id, type, sourceId, ...box }: EditorLayer): NativeSceneLayer {
  const { x, y, w, h } = box as Pick<NativeSceneLayer, 'x' | 'y' | 'w' | 'h'>
  // isFinite does not convert, so a missing side or a number written as text is refused as well.
  if (![x, y, w, h].every((side) => Number.isFinite(side) && side >= 0 && side <= 100))
    throw new Error('Native layer positions must be valid percentages.')
  // A box at x 50 with w 50 ends at 100 and fits. Thirds rounded up to 33.3334 and 66.6667 add up
  // to 100.0001 and still fit, but 100.002 does not.
  if (w < LEAST_SIZE || h < LEAST_SIZE || x + w > EDGE || y + h > EDGE)
    throw new Error('Keep native layers fully inside the canvas.')
  return { id, type: type as NativeSceneLayer['type'], sourceId, x, y, w, h }
}

/** What the worker can record of a scene: its camera and its screen. */
export function nativeSceneSnapshot(value: unknown, format: unknown = 'landscape'): NativeSceneSnapshot {
  if (!isBroadcastCanvas(format))
    throw new Error('Choose a single landscape or portrait canvas; simultaneous dual output is not implemented.')
  const { id, name, layers } = validateScene(value)
  // Hidden layers are gone before the checks that follow, so a hidden custom layer or a second
  // hidden camera does no harm.
  const visible = layers.filter((layer) => layer.visible)
  if (visible.some(({ type }) => type !== 'camera' && type !== 'gameplay'))
    throw new Error(
      'Native recording currently supports Camera and Gameplay only. Hide sample Alerts, Foreground, Background and custom layers, then Apply before exporting. Shared Tavrin graphics are not connected yet.',
    )
  if (visible.length === 0) throw new Error('Show a Camera or Gameplay layer and Apply before exporting.')
  // Two gameplay layers give a set of one, which is less than two, and are refused. As just two
  // types get this far, a snapshot holds one or two layers.
  if (new Set(visible.map(({ type }) => type)).size < visible.length)
    throw new Error('Use at most one Camera and one Gameplay layer for this native test.')
  // A scene without a name goes by its id, and either is cut to 80 characters. The layers keep
  // their order, topmost first.
  return {
    version: 1,
    kind: 'qiv-native-scene',
    format,
    ...canvasSizes[format],
    sceneId: id,
    sceneName: (typeof name === 'string' ? name : id).slice(0, LONGEST_NAME),
    layers: visible.map(nativeLayer),
    audioPolicy: AUDIO_POLICY,
  }
}

/** A hidden layer that belongs to every scene. */
const frame = (type: string) => ({ id: `native-${type}`, type, sourceId: type, visible: false })

/** The same snapshot, checked as if it were made anew. */
export function validateNativeSnapshot(value: unknown): NativeSceneSnapshot {
  const { version, kind, format, width, height, audioPolicy, layers, sceneId, sceneName } = isRecord(value) ? value : {}
  const size = isBroadcastCanvas(format) ? canvasSizes[format] : undefined
  const whole = version === 1 && kind === 'qiv-native-scene' && audioPolicy === AUDIO_POLICY
  // The size must be the very one of the named canvas, so a snapshot made for another canvas size
  // is turned down instead of scaled.
  const fits = size !== undefined && width === size.width && height === size.height
  if (!whole || !fits || !Array.isArray(layers) || layers.length > 2) throw new Error('Invalid native scene file.')
  // An entry that is no object becomes an empty one, which has no type and fails the next check.
  const own = layers.map((layer) => (isRecord(layer) ? layer : {}))
  if (!own.every(({ type }) => type === 'camera' || type === 'gameplay'))
    throw new Error('Unsupported native scene layer.')
  // A snapshot does not store visibility, as it holds visible layers only. The flag comes after
  // the spread, so a stored one can not hide a layer.
  const shown = own.map((layer) => ({ ...layer, visible: true }))
  // validateScene insists on these fixed layers. Being hidden, they are filtered out again and
  // never reach the result. An empty list of layers gets past the length check above but is
  // refused there for showing nothing.
  const all = [frame('alerts'), frame('foreground'), ...shown, frame('background')]
  return nativeSceneSnapshot({ id: sceneId, name: sceneName, kind: 'custom', layers: all }, format)
}

export function validateRecordingSnapshot(value: unknown): RecordingSnapshot {
  // Everything that does not call itself dual is judged as a single canvas, so a broken value gets
  // that error message.
  if (!isRecord(value) || value.format !== 'dual') return validateNativeSnapshot(value)
  const { version, kind, canvases, sceneId } = value
  if (version !== 1 || kind !== 'qiv-native-dual-scene' || !Array.isArray(canvases) || canvases.length !== 2)
    throw new Error('Prepare both canvas layouts together.')
  // map also hands over the index, which is ignored as long as validateNativeSnapshot takes a
  // single argument.
  const [landscape, portrait] = canvases.map(validateNativeSnapshot) as NativeDualSceneSnapshot['canvases']
  const ordered = landscape.format === 'landscape' && portrait.format === 'portrait'
  // Both canvases have passed with a proper scene id, so being equal to them vouches for the outer
  // id too.
  if (!ordered || landscape.sceneId !== sceneId || portrait.sceneId !== sceneId)
    throw new Error('Both canvases must use the same scene.')
  // The name is taken from the landscape canvas. A different one on the portrait canvas is no
  // error.
  const { sceneName } = landscape
  return {
    version: 1,
    kind: 'qiv-native-dual-scene',
    format: 'dual',
    sceneId,
    sceneName,
    canvases: [landscape, portrait],
  }
}

/**
 * Lets callers treat both kinds alike: a single snapshot becomes a list of one.
 */
export function canvasesOfSnapshot(snapshot: RecordingSnapshot): NativeSceneSnapshot[] {
  return snapshot.format === 'dual' ? snapshot.canvases : [snapshot]
}

/**
 * For a dual snapshot the landscape layers come first, then the portrait ones, so the same source
 * can appear twice.
 */
export function recordingLayers(snapshot: RecordingSnapshot): NativeSceneLayer[] {
  return canvasesOfSnapshot(snapshot).flatMap(({ layers }) => layers)
}
