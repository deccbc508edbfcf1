import { wasTakenOff, withWidgetShown } from './layout-items.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioSceneLayer } from './overlay-studio-asset.ts'
import { showsWidget } from './present-widgets.ts'
import { contentOf } from './project-fields.ts'
import { withFields } from './project-layout.ts'
import {
  canvasFormats,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

export function otherFormat(format: OverlayStudioCanvasFormat): OverlayStudioCanvasFormat {
  return format === 'landscape' ? 'portrait' : 'landscape'
}

const showFlag = { landscape: 'showLandscape', portrait: 'showPortrait' } as const satisfies Record<
  OverlayStudioCanvasFormat,
  string
>

/** The project with this format open: that format's layout stands in the record itself. */
export function selectOverlayFormat(scene: OverlayStudioScene, format: OverlayStudioCanvasFormat): OverlayStudioScene {
  const { id, name, formatLayouts } = scene
  return structuredClone({ ...formatLayouts[format], id, name, formatLayouts })
}

/** Puts a new picture or video into the formats that it is meant for. Each gets a layer of its own. */
export function addMediaToOverlayFormats(
  project: OverlayStudioScene,
  layer: OverlayStudioSceneLayer,
): OverlayStudioScene {
  const wanted = canvasFormats.filter((format) => format === project.canvasFormat || layer[showFlag[format]])
  return wanted.reduce((scene, format) => {
    const layers = [...scene.formatLayouts[format].layers, { ...layer }]
    return withFields(scene, format, { layers })
  }, project)
}

function withWidget(
  here: OverlayStudioFormatLayout,
  there: OverlayStudioFormatLayout,
  id: OverlayStudioWidgetId,
): OverlayStudioFormatLayout {
  const shown = { ...here, ...withWidgetShown(here, id, true) }
  const model = there.widgets.find((widget) => widget.id === id)
  const isNew = here.widgets.every((widget) => widget.id !== id)
  // Its look comes along, but each format has its own place and shape.
  const dressed = (box: OverlayStudioWidgetPlacement): OverlayStudioWidgetPlacement => {
    const { xPercent, yPercent, widthPercent, heightPercent, aspectRatioLocked, locked, ...look } = model ?? box
    return { ...box, ...look }
  }
  return {
    ...shown,
    ...contentOf(there, id),
    widgets: shown.widgets.map((widget) => (isNew && widget.id === id ? dressed(widget) : widget)),
  }
}

/**
 * The project with a widget in these formats. Where it shows already, nothing moves, and where its creator took it off, it
 * stays off; unless that leaves none, and it is wanted back.
 */
export function addWidgetToOverlayFormats(
  project: OverlayStudioScene,
  id: OverlayStudioWidgetId,
  formats: readonly OverlayStudioCanvasFormat[],
): OverlayStudioScene {
  const wanted = formats.filter((format) => !wasTakenOff(project.formatLayouts[format], id))
  return (wanted.length > 0 ? wanted : formats).reduce((scene, format) => {
    const { [format]: here, [otherFormat(format)]: there } = scene.formatLayouts
    if (showsWidget(here, id)) return scene
    return withFields(
      scene,
      format,
      showsWidget(there, id) ? withWidget(here, there, id) : withWidgetShown(here, id, true),
    )
  }, project)
}

/** The layers of `here`, with the pictures and videos that only `there` shows added, and the number of these. */
function withMissingMedia(here: OverlayStudioFormatLayout, there: OverlayStudioFormatLayout) {
  const flag = showFlag[here.canvasFormat]
  const shown = there.layers.filter((layer) => layer.visible && layer[showFlag[there.canvasFormat]])
  const missing = shown.filter(({ id }) => !here.layers.some((own) => own.id === id && own.visible && own[flag]))
  const back = here.layers.map((own) =>
    missing.some(({ id }) => id === own.id) ? { ...own, visible: true, [flag]: true } : own,
  )
  const added = missing.filter(({ id }) => here.layers.every((own) => own.id !== id))
  return {
    layers: [...back, ...added.map((layer) => ({ ...layer, [flag]: true, locked: false }))],
    count: missing.length,
  }
}

export interface OtherFormatItems {
  scene: OverlayStudioScene
  /** How many widgets, pictures and videos were added. */
  added: number
  otherFormat: OverlayStudioCanvasFormat
}

/** Adds to the open format whatever only the other one shows. What the open format shows already isn't moved. */
export function addOtherFormatItems(input: OverlayStudioScene): OtherFormatItems {
  const format = input.canvasFormat
  const other = otherFormat(format)
  const there = input.formatLayouts[other]
  let here = input.formatLayouts[format]
  let added = 0
  if (!here.design && there.design) {
    here = { ...here, design: structuredClone(there.design) }
    added += 1
  }
  for (const id of overlayWidgetIds) {
    if (!showsWidget(there, id) || showsWidget(here, id)) continue
    here = withWidget(here, there, id)
    added += 1
  }
  const media = withMissingMedia(here, there)
  const scene = withFields(input, format, { ...here, layers: media.layers })
  return { scene: structuredClone(scene), added: added + media.count, otherFormat: other }
}
