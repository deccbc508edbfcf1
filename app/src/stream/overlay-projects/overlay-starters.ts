/*
 * Turns a fixed starting arrangement into a complete project with a landscape and a portrait
 * layout. A starter's positions become widget boxes, the boxes and the usual settings become one
 * layout, and the project carries that layout at its top level and in a version for each format.
 * Blank starters take their own path, with a box for each widget at zero opacity. Clearing an
 * existing project starts from the same blank layout, so a change to what blank means also changes
 * what clearing does.
 */
import { withCapturedPlaces } from './capture-sources.ts'
import { usualLayout } from './layout-record.ts'
import { selectOverlayFormat } from './overlay-formats.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from './overlay-project.ts'
import { placeFieldsOf } from './project-fields.ts'
import { withFields } from './project-layout.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'
import { homePlacement, withAllPlaced } from './widget-places.ts'

/**
 * Centre and width in percent of the canvas: ['camera', 83, 71, 20] reaches from 73 to 93 across.
 * No height is given.
 */
type Position = readonly [id: OverlayStudioWidgetId, x: number, y: number, width: number]

/** One way to begin a project. */
export interface OverlayStarter {
  id: string
  name: string
  format: OverlayStudioCanvasFormat
  description: string
  advice: string
  /**
   * Also picks the arrangement: 'sidebar' with chat, 'clean-corner' without.
   */
  chatEnabled: boolean
  /**
   * Unless the starter is blank, a widget that isn't listed gets no box in either format.
   */
  positions: readonly Position[]
  /** Nothing shows until the creator adds it. */
  blank?: true
}

/**
 * The flag, not the empty positions, makes a starter blank. Without it the creator banner would be
 * switched on and no widget would have a box.
 */
function blankCanvas(format: OverlayStudioCanvasFormat): OverlayStarter {
  return {
    id: `blank-${format}`,
    name: 'Blank canvas',
    format,
    description: 'Start with no visible items or media. Add only what you need.',
    advice: 'Add Widget or Add Media when you are ready. Your reusable media files are kept.',
    chatEnabled: false,
    positions: [],
    blank: true,
  }
}

/**
 * The numbers in a starter depend on each other. In the sidebar one, gameplay at 37 with width 68
 * ends at 71, and the column at 86 with width 22 begins at 75. Widening either eats into the gap
 * of 4.
 */
export const overlayStarters: readonly OverlayStarter[] = [
  {
    id: 'gameplay-focus',
    name: 'Gameplay Focus',
    format: 'landscape',
    description: 'Large gameplay with a small camera in the lower-right corner.',
    advice:
      'Move the camera to another corner if it covers your minimap, health, inventory, or subtitles. Keep sponsor art in the footer.',
    chatEnabled: false,
    positions: [
      ['gameplay', 50, 45, 90],
      ['camera', 83, 71, 20],
      ['sponsor', 50, 94, 42],
      ['creator', 16, 94, 22],
      ['alert', 50, 22, 36],
      ['wheel', 50, 50, 44],
      ['entry', 50, 81, 40],
    ],
  },
  {
    id: 'gameplay-sidebar',
    name: 'Gameplay + Sidebar',
    format: 'landscape',
    description: 'Gameplay on the left; camera and chat in a dedicated right column.',
    advice:
      'Use this when you want camera and chat outside the game. Put sponsor banners below gameplay, with alerts near its upper edge.',
    chatEnabled: true,
    positions: [
      ['gameplay', 37, 43, 68],
      ['camera', 86, 25, 22],
      ['chat', 86, 64, 22],
      ['sponsor', 37, 86, 48],
      ['creator', 37, 6, 38],
      ['alert', 37, 21, 34],
      ['wheel', 37, 46, 42],
      ['entry', 37, 75, 42],
    ],
  },
  {
    id: 'camera-focus',
    name: 'Camera Focus',
    format: 'landscape',
    description: 'A larger camera for conversations, interviews, and community streams.',
    advice:
      'Keep the camera clear of alerts around your face. The small content area can hold a game, guest, or shared screen; use the footer for sponsors.',
    chatEnabled: true,
    positions: [
      ['camera', 36, 45, 60],
      ['gameplay', 83, 22, 26],
      ['chat', 83, 61, 26],
      ['sponsor', 36, 93, 44],
      ['creator', 36, 7, 36],
      ['alert', 60, 27, 26],
      ['wheel', 36, 50, 44],
      ['entry', 36, 80, 42],
    ],
  },
  {
    id: 'vertical-gaming',
    name: 'Vertical Gaming',
    format: 'portrait',
    description: 'Landscape gameplay above the camera, with a banner between them.',
    advice:
      'Keep key text away from the outer edges and the bottom app controls. Check the actual platform preview: comments and buttons can cover different areas on different devices.',
    chatEnabled: false,
    positions: [
      ['creator', 46, 8, 72],
      ['gameplay', 46, 27, 84],
      ['sponsor', 46, 45, 72],
      ['camera', 46, 65, 68],
      ['alert', 50, 12, 58],
      ['wheel', 46, 61, 78],
      ['entry', 46, 85, 74],
    ],
  },
  blankCanvas('landscape'),
  blankCanvas('portrait'),
]

/**
 * Some widgets have no advice, the goal and the ticker for example, so a lookup can give
 * undefined.
 */
export const overlayPlacementAdvice: Readonly<Partial<Record<OverlayStudioWidgetId, string>>> = {
  gameplay:
    'Make the main content the largest area. Preserve its aspect ratio and check that the camera does not cover important game information.',
  camera:
    'Start in a corner for gameplay, or use a larger camera for conversations. Move it when it covers a minimap, health bar, or subtitles.',
  monthly:
    'Show up to five monthly scores here through Alerts & Giveaways. Enable Show top 5 in Community Points for live scores; this editor uses private samples. Each project orientation keeps its own position.',
  subathon: 'Keep the timer clear of chat and gameplay. Configure supporter triggers in Feature Library.',
  queue:
    'Show waiting players and the called party. Add this item to the project’s Alerts & Giveaways output, or use the separate queue source; avoid showing both at once.',
  credits: 'Place the credits in an ending project. Use the private sample while editing.',
  watermark:
    'Keep the QIV credit near an edge, clear of gameplay and camera. In portrait, try the gap below sponsor banners and above the camera.',
  sponsor:
    'A narrow footer or the gap between gameplay and camera keeps banners visible. Add your banner to the foreground and select Sponsor rotation to use this slot.',
  alert:
    'Try the upper-center area or an open side column. Test both short and long messages so they do not cover your face or key game information.',
  wheel:
    'Center the wheel over an open area for giveaway moments. Leave room below it for the winner and claim message.',
  entry: 'Place the entry prompt near the lower part of the content, above sponsor banners and platform controls.',
  chat: 'A side column works well when you have space. Hide on-stream chat if it crowds gameplay; your broadcaster still has its own chat controls.',
  creator: 'Keep your channel name or stream banner near an edge, with enough space around it to remain readable.',
}

function placementsOf({ blank, format, positions }: OverlayStarter): OverlayStudioWidgetPlacement[] {
  // Boxes at zero opacity rather than none: clearing goes through this list to find the boxes to
  // keep, and a widget missing here would lose its place there.
  if (blank) return overlayWidgetIds.map((id) => ({ ...defaultOverlayWidgetPlacement(id, format), opacity: 0 }))
  // The three numbers follow the default box so that they win; the look comes from the default.
  return positions.map(([id, xPercent, yPercent, widthPercent]) => ({
    ...defaultOverlayWidgetPlacement(id, format),
    xPercent,
    yPercent,
    widthPercent,
  }))
}

/**
 * The usual settings come first so that the fields after them win. The hidden ids are copied, so
 * that changing one layout can't reach the shared list.
 */
function layoutFrom(starter: OverlayStarter, id: string, name: string): OverlayStudioFormatLayout {
  const { blank = false, chatEnabled, format } = starter
  return {
    ...usualLayout,
    id,
    name,
    canvasFormat: format,
    layout: chatEnabled ? 'sidebar' : 'clean-corner',
    theme: 'clean-dark',
    transition: 'instant',
    transitionDurationMs: 0,
    creatorBannerEnabled: !blank,
    creatorLabel: blank ? '' : 'Your stream',
    chatEnabled,
    eventFeedEnabled: false,
    widgets: placementsOf(starter),
    hiddenWidgetIds: blank ? [...overlayWidgetIds] : [],
    layers: [],
  }
}

/** A new project. Its other format has the same things, composed for that picture. */
export function createOverlayStarterProject(starter: OverlayStarter, id: string): OverlayStudioScene {
  // A blank starter must leave here. The code below would swap the zero-opacity boxes of its other
  // format for home placements.
  if (starter.blank) return createBlankOverlayProject(id, starter.name, starter.format)
  const layout = layoutFrom(starter, id, starter.name)
  // Each format gets a deep copy, so that an edit in one can't show up in the other or at the top
  // level. For a landscape starter, portrait has the same widget ids in the same order, each at
  // its portrait home instead of the starter's numbers.
  const composed = (canvasFormat: OverlayStudioCanvasFormat) => ({
    ...structuredClone(layout),
    canvasFormat,
    ...(canvasFormat !== starter.format && {
      widgets: layout.widgets.map((widget) => homePlacement(widget.id, canvasFormat)),
    }),
  })
  return { ...layout, formatLayouts: { landscape: composed('landscape'), portrait: composed('portrait') } }
}

export function createBlankOverlayProject(
  id: string,
  name: string,
  format: OverlayStudioCanvasFormat,
): OverlayStudioScene {
  // The given format decides the top level alone; both formats are blank whichever is chosen.
  // Separate calls keep their boxes and hidden ids apart.
  return {
    ...layoutFrom(blankCanvas(format), id, name),
    formatLayouts: {
      landscape: layoutFrom(blankCanvas('landscape'), id, name),
      portrait: layoutFrom(blankCanvas('portrait'), id, name),
    },
  }
}

/**
 * Hides everything in one format of a project. Boxes stay where they are, so that a widget comes back in its place. What
 * the creator says, counts and collects goes on, and so does the other format.
 */
export function clearOverlayProjectCanvas(
  project: OverlayStudioScene,
  format: OverlayStudioCanvasFormat,
): OverlayStudioScene {
  // Boxes and layers are read after this switch, so that they are those of the format to be
  // cleared, whichever one was open.
  const open = selectOverlayFormat(project, format)
  const own = new Map(open.widgets.map((widget) => [widget.id, widget]))
  // Cut down to the place fields, so that the usual numbers don't overwrite the creator's: a goal
  // at 42 of 80 keeps both figures and is merely switched off.
  const blank = placeFieldsOf(layoutFrom(blankCanvas(format), open.id, open.name))
  // The order of the spreads decides. The blank box fills in for a widget without one, the
  // project's own box overrides it, and opacity comes last because the own value would bring the
  // widget back. A creator box at 22 stays at 22 with opacity 0.
  const widgets = blank.widgets!.map((widget) => ({ ...widget, ...own.get(widget.id), opacity: 0 }))
  return withFields(open, format, {
    ...blank,
    widgets: withCapturedPlaces(widgets, open),
    // Sponsors have no place any more, and are back with it.
    layers: open.layers.map((layer) => (layer.sponsor ? layer : { ...layer, visible: false })),
  })
}

/** The layout with a box for each guide and each widget that is switched on. */
export function completeOverlayWidgets<Layout extends OverlayStudioFormatLayout>(project: Layout): Layout {
  // The deep copy lets a caller move boxes without touching the project that was passed in.
  return structuredClone(withAllPlaced(project))
}
