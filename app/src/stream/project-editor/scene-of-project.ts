/*
 * Turns the open layout of a project into the rows of a scene list and says what can be done with
 * each row. buildSceneListEntries joins four runs in a fixed order: widgets, media by height,
 * theme pieces and last the two guides. The piece run comes from pieceEntries, which needs only
 * the scene kit and the format. sceneEntryActions later reads nothing but the kind of a row and
 * its locked and notShown flags, so these have to be right when the row is built.
 */
import { featureLibrary } from '../../guide/feature-library/feature-library.ts'
import { canvasBoxOf } from '../../guide/feature-library/library-item.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import type { OverlayStudioCanvasFormat, OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'
import { formatNames } from '../overlay-widgets/browser-source.ts'
import { frameDesign } from '../overlay-widgets/capture-frame.ts'
import { normalizeSceneKit, type SceneKitPiece, sceneKitPieceLabel, sceneKitPieceShown } from '../scenes/scene-kit.ts'
import { idOf } from './canvas-item.ts'
import { canvasItems } from './canvas-items.ts'
import type { SceneGroup, SceneListEntry } from './scene-entries.ts'

export interface SceneOfProject {
  config: OverlayStudioConfig
  /** The widgets whose features are on. */
  offered: readonly OverlayStudioWidgetId[]
  nameOf(widget: OverlayStudioWidgetId): string
}

const guides = [
  ['gameplay', 'Gameplay'],
  ['camera', 'Camera'],
] as const

/**
 * A widget belongs to the alerts when the feature library has an item of kind 'Widgets' with this
 * canvas box and 'alerts' as its shared source. An id that the library doesn't know falls back to
 * the foreground.
 */
function groupOfWidget(id: string): SceneGroup {
  const withAlerts = featureLibrary.some((item) => {
    return canvasBoxOf(item) === id && item.kind === 'Widgets' && item.sharedSource === 'alerts'
  })
  return withAlerts ? 'alerts' : 'foreground'
}

/**
 * Where the piece shows goes before its lock: a locked piece that only landscape shows reads
 * 'landscape only'. 'locked' appears only for one that shows in both formats.
 */
function pieceMeta(piece: SceneKitPiece): string {
  const landscape = sceneKitPieceShown(piece, 'landscape')
  const portrait = sceneKitPieceShown(piece, 'portrait')
  if (!landscape && !portrait) return 'hidden in both'
  if (!portrait) return 'landscape only'
  if (!landscape) return 'portrait only'
  return piece.locked ? 'locked' : 'piece'
}

/** The project's theme pieces, front-most first. */
export function pieceEntries({
  sceneKit,
  canvasFormat,
}: {
  sceneKit?: unknown
  canvasFormat: OverlayStudioCanvasFormat
}): SceneListEntry[] {
  // A kit that normalizes to nothing gives an empty list.
  const pieces = normalizeSceneKit(sceneKit)?.pieces ?? []
  // toReversed makes a copy, so sceneKitPieceLabel still gets the whole kit in its stored order.
  return pieces.toReversed().map((piece) => ({
    key: `kit:${piece.id}`,
    label: sceneKitPieceLabel(piece, pieces),
    kind: 'piece',
    group: 'foreground',
    run: 'pieces',
    meta: pieceMeta(piece),
    notShown: !sceneKitPieceShown(piece, canvasFormat),
    locked: piece.locked === true,
  }))
}

/** Everything that the open layout shows, and the places that it keeps free. */
export function buildSceneListEntries({ config, offered, nameOf }: SceneOfProject): SceneListEntry[] {
  const items = canvasItems(config, offered)
  const widgets = items.filter(({ kind }) => kind === 'widget')
  const media = items.filter(({ kind }) => kind === 'asset' || kind === 'layer')
  // The guides below look here for whether their box is on the canvas.
  const placed = new Set(items.map(({ key }) => key))
  return [
    ...widgets.map(({ key, box }): SceneListEntry => {
      const id = idOf(key) as OverlayStudioWidgetId
      // The lock goes first, so a locked sponsor widget reads 'locked' and not 'sponsors'.
      const meta = box.locked ? 'locked' : id === 'sponsor' ? 'sponsors' : 'widget'
      return { key, label: nameOf(id), kind: 'widget', group: groupOfWidget(id), meta, locked: box.locked }
    }),
    // Of two at the same height, the stream draws the later one over the other.
    ...media
      .toReversed()
      .toSorted((one, other) => other.order - one.order)
      .map(({ key, kind, name, box }): SceneListEntry => {
        const entry = {
          key,
          label: name,
          kind: 'media',
          meta: box.locked ? 'locked' : 'media',
          locked: box.locked,
        } as const
        if (kind === 'layer') return { ...entry, group: 'scene' }
        // An asset that isn't in the config, or has a plane other than 'backdrop', counts as
        // foreground.
        const behind = config.assets.find(({ id }) => id === idOf(key))?.plane === 'backdrop'
        return behind
          ? { ...entry, group: 'background', run: 'media-background' }
          : { ...entry, group: 'foreground', run: 'media-foreground' }
      }),
    ...pieceEntries(config),
    ...guides
      .filter(([id]) => offered.includes(id))
      .map(([id, label]): SceneListEntry => {
        const key = `widget:${id}` as const
        const notShown = !placed.has(key)
        const box = config.widgets.find((widget) => widget.id === id)
        // A guide is framed only while it is placed. A placed camera with the border style 'off'
        // still counts when frameDesign has an answer for it; without one its row reads just
        // 'guide'.
        const framed = box && !notShown && (box.borderStyle !== 'off' || frameDesign(box, config) !== undefined)
        if (framed) return { key, label, kind: 'guide', group: 'scene', meta: 'frame on stream' }
        return { key, label, kind: 'guide', meta: notShown ? 'guide · not shown' : 'guide', notShown }
      }),
  ]
}

export interface SceneEntryAction {
  id: 'hide' | 'lock' | 'remove'
  label: string
  disabled?: boolean
}

/** What can be done with an entry where it stands in the list. */
export function sceneEntryActions(entry: SceneListEntry, format: OverlayStudioCanvasFormat): SceneEntryAction[] {
  const { kind, locked = false, notShown = false } = entry
  const word = formatNames[format]
  const lock: SceneEntryAction = { id: 'lock', label: locked ? 'Unlock' : 'Lock' }
  if (kind === 'guide') return []
  if (kind === 'effect') return [{ id: 'remove', label: 'Remove from scene' }]
  // Widgets and media get here. Lock itself is never disabled, or a locked item could not be
  // unlocked from its row.
  if (kind !== 'piece') return [lock, { id: 'remove', label: `Remove from ${word}`, disabled: locked }]
  return [
    { id: 'hide', label: `${notShown ? 'Show' : 'Hide'} in ${word}`, disabled: locked },
    lock,
    { id: 'remove', label: 'Remove', disabled: locked },
  ]
}
