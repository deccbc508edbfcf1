import { shared, sizeOf } from './area.ts'
import { eveningPlacement, makeRoom, type Place, place } from './evening-places.ts'
import {
  aboveLowerEdge,
  areaOf,
  crowdGround,
  designRoom,
  freePlace,
  insidePicture,
  isFree,
  lowerEdge,
  type Neighbours,
} from './free-place.ts'
import type { ProjectLayout } from './layout-record.ts'
import { firstWordsOf } from './overlay-project.ts'
import { arrangedPlacement } from './portrait-presets.ts'
import {
  apart,
  boxIn,
  guides,
  isSwitchedOn,
  type LayoutWithMedia,
  lastingWidgets,
  passing,
  showsWidget,
  sponsorsIn,
  widgetsBefore,
} from './present-widgets.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

type BreakPlaces = Partial<Record<OverlayStudioWidgetId, Place>>

/**
 * Between games, the creator's words are all that there is to see, and beneath them how long it takes. On a wide picture chat
 * and supporters stand at both sides of that; the lower half of a tall one belongs to what its platform writes there.
 */
const breakPlaces: Readonly<Record<OverlayStudioCanvasFormat, BreakPlaces>> = {
  landscape: {
    creator: place(50, 34, 44),
    countdown: place(50, 53, 24),
    chat: { ...place(18.5, 72, 27), heightPercent: 28 },
    events: place(81.5, 74, 27),
  },
  portrait: {
    creator: place(50, 9, 90),
    countdown: place(50, 21.5, 62),
    // As high as two messages of two lines each.
    chat: { ...place(25.5, 37.9, 43), heightPercent: 14.8 },
    events: { ...place(74.5, 37.9, 43), heightPercent: 14.8 },
  },
}

/** The same for files from before places were saved with a project: whoever comes back finds theirs as it was. */
export function earlierBreakPlaces(layout: ProjectLayout): BreakPlaces {
  if (layout.canvasFormat === 'portrait') return { creator: place(50, 29, 90), countdown: place(50, 41.5, 62) }
  const isDressed = designRoom(layout).y > 0
  return {
    creator: place(50, 42, 44),
    countdown: place(50, 59, 24),
    ...(isDressed && { chat: { ...place(18, 67, 28), heightPercent: 25 } }),
  }
}

/** Of a canvas of 100 × 100: a camera that takes more has room beside the face. */
const LARGE_CAMERA = 4000

/** What others may stand before: a large camera, and on a tall picture the crowd, which has no edge to itself. */
function groundIn(layout: ProjectLayout): OverlayStudioWidgetPlacement[] {
  const { canvasFormat } = layout
  const cameras = boxIn(layout, 'camera').filter((box) => sizeOf(areaOf(box, canvasFormat)) > LARGE_CAMERA)
  return canvasFormat === 'portrait' ? [...cameras, ...boxIn(layout, 'tavrins')] : cameras
}

/** How high an alert with a picture and a message comes out, in percent of a wide canvas. */
const ALERT_HEIGHT = 40

/** On a wide picture there is room beside alerts, which would hide for seconds what stands there. */
function alertIn(layout: ProjectLayout): OverlayStudioWidgetPlacement[] {
  if (layout.canvasFormat !== 'landscape') return []
  return boxIn(layout, 'alert').map((alert) => ({ ...alert, heightPercent: ALERT_HEIGHT }))
}

/** What else it keeps clear of, or had better not meet. */
type Beside = Partial<Pick<Neighbours, 'taken' | 'avoided'>>

/** Where a box hides nothing that the layout shows, nor the camera. */
function clearPlace(
  layout: LayoutWithMedia,
  usual: OverlayStudioWidgetPlacement,
  { taken: more = [], avoided: worse = [] }: Beside = {},
): OverlayStudioWidgetPlacement {
  const { id } = usual
  const atEdge = id === 'ticker' || id === 'sponsor'
  const box = atEdge ? usual : aboveLowerEdge(layout, usual)
  const strips = atEdge ? [] : lowerEdge(layout.canvasFormat)
  const ground = groundIn(layout)
  const camera = boxIn(layout, 'camera').filter((other) => !ground.includes(other))
  const taken = [...lastingWidgets(layout), ...sponsorsIn(layout), ...camera, ...more, ...strips]
  const avoided = [...boxIn(layout, 'gameplay'), ...worse, ...alertIn(layout)]
  const clear = { taken: [...taken, ...ground], avoided }
  const ways: Neighbours[] = [clear]
  // A crowd walks on the camera's edge, also where a queue leaves it only half of that, rather than in the sky.
  if (id === 'tavrins') ways.unshift({ ...clear, level: true })
  // It rather stands before that ground than on others' words. Only what comes for a while hides the crowd of a tall picture,
  // and is rather cut than hides those words.
  const before = { taken, avoided: [...avoided, ...ground] }
  const passes = passing.includes(id)
  if (passes || layout.canvasFormat === 'landscape') ways.push(before)
  if (passes) ways.push({ ...before, cut: true })
  let found = { placement: box, hides: true }
  for (const way of ways) if (found.hides) found = freePlace(layout, box, way)
  // Donors' names rather take two lines than lie on a sponsor's.
  const inTwoLines = { ...box, widthPercent: box.widthPercent * 0.7 }
  return found.hides && id === 'donor-scroller' ? freePlace(layout, inTwoLines, clear).placement : found.placement
}

/** On a wide picture, chat ends above the invitation to a giveaway, which grows with its prize. */
const chatAboveInvitation = { yPercent: 66, heightPercent: 28 }

/** In less, in percent of the canvas, a crowd treads on its own feet. */
const NARROWEST_GROUND = 35

/** The longest part of the crowd's ground on which nothing stands: starters have the creator's banner there. */
function crowdPlace(layout: ProjectLayout, usual: OverlayStudioWidgetPlacement): OverlayStudioWidgetPlacement {
  const ground = { ...usual, ...crowdGround }
  const area = areaOf(ground, 'landscape')
  const standing = lastingWidgets(layout)
    .filter(({ id }) => id !== 'ticker')
    .map((box) => areaOf(box, 'landscape'))
    .filter((other) => shared(other, area) > 0)
    .toSorted((one, other) => one.left - other.left)
  let free = { from: 0, width: 0 }
  let from = area.left
  for (const { left, right } of [...standing, { left: area.right, right: area.right }]) {
    if (left - from > free.width) free = { from, width: left - from }
    from = Math.max(from, right)
  }
  if (free.width < NARROWEST_GROUND) return ground
  return { ...ground, xPercent: free.from + free.width / 2, widthPercent: free.width }
}

function placeOf(
  layout: LayoutWithMedia,
  id: OverlayStudioWidgetId,
  beside?: Beside,
  places = breakPlaces[layout.canvasFormat],
): OverlayStudioWidgetPlacement {
  const usual = defaultOverlayWidgetPlacement(id, layout.canvasFormat)
  if (id === 'tavrins' && layout.canvasFormat === 'landscape') {
    return crowdPlace(layout, usual)
  }
  const between = firstWordsOf(layout.id) && places[id]
  if (between) {
    const wanted = { ...usual, ...between }
    return id === 'creator' ? wanted : clearPlace(layout, wanted, beside)
  }
  if (id === 'entry') {
    return makeRoom([usual], lastingWidgets(layout), layout.canvasFormat)[0]!
  }
  if (apart.includes(id) && id !== 'tavrins') return usual
  const isWideChat = id === 'chat' && layout.canvasFormat === 'landscape'
  const invites = isWideChat && boxIn(layout, 'entry').length > 0
  const evening = {
    ...eveningPlacement(id, layout.canvasFormat),
    ...(invites && chatAboveInvitation),
  }
  return clearPlace(layout, evening, beside)
}

/**
 * What a giveaway shows for minutes, while it takes entries. Its invitation stands above the crowd, a ticker and sponsors
 * beneath it.
 */
function openGiveaway(layout: LayoutWithMedia): Required<Beside> {
  const invitations = boxIn(layout, 'entry').map((box) => {
    const area = areaOf(box, layout.canvasFormat)
    const beneath = sponsorsIn(layout).filter(
      (sponsor) => sponsor.yPercent > box.yPercent && shared(areaOf(sponsor, layout.canvasFormat), area) > 0,
    )
    return aboveLowerEdge(layout, box, beneath)
  })
  return { taken: invitations, avoided: boxIn(layout, 'wheel') }
}

/** Sponsors who come last leave others their places as well. */
function sponsorPlace(
  layout: LayoutWithMedia,
  usual: OverlayStudioWidgetPlacement,
  beside: Beside,
): OverlayStudioWidgetPlacement {
  if (widgetsBefore(layout, usual).length === 0) return usual
  // On a tall picture, this is what a queue, whose place they share, leaves free above the camera.
  const whole = { ...eveningPlacement('sponsor', layout.canvasFormat), heightPercent: 20 }
  const { heightPercent: _, ...placement } = clearPlace(layout, whole, beside)
  return placement
}

/**
 * Where a newcomer stands: in its usual place, unless something that viewers see is there already. The layout has a box for
 * everything else.
 */
export function firstPlacement(layout: LayoutWithMedia, id: OverlayStudioWidgetId): OverlayStudioWidgetPlacement {
  const usual = defaultOverlayWidgetPlacement(id, layout.canvasFormat)
  const giveaway = openGiveaway(layout)
  if (id === 'sponsor') return sponsorPlace(layout, usual, giveaway)
  const seen = [
    ...lastingWidgets(layout),
    ...sponsorsIn(layout),
    ...boxIn(layout, 'camera'),
    ...boxIn(layout, 'tavrins'),
  ]
  if (isFree(layout, usual, [...seen, ...giveaway.taken])) return usual
  const shown = layout.widgets.filter((widget) => showsWidget(layout, widget.id))
  const arranged = arrangedPlacement(layout, shown, usual)
  if (arranged && isFree(layout, arranged, seen)) return arranged
  return placeOf(layout, id, giveaway)
}

/**
 * A widget's box once it wants another width: on the picture, and where it hides nothing. Without room for a wider one it
 * stays as it is.
 */
export function resizedPlacement(
  layout: LayoutWithMedia,
  box: OverlayStudioWidgetPlacement,
  widthPercent: number,
): OverlayStudioWidgetPlacement {
  const others = { ...layout, widgets: layout.widgets.filter(({ id }) => id !== box.id) }
  const wanted = { ...box, widthPercent, xPercent: insidePicture(box.xPercent, widthPercent) }
  const placement = clearPlace(others, wanted, openGiveaway(others))
  return placement.widthPercent < Math.min(box.widthPercent, widthPercent) ? box : placement
}

/** Every project has the guides from the start. */
function unplaced(layout: ProjectLayout): OverlayStudioWidgetId[] {
  const shown = [...guides, ...overlayWidgetIds.filter((id) => isSwitchedOn(layout, id))]
  return shown.filter((id) => layout.widgets.every((widget) => widget.id !== id))
}

/**
 * The layout with a box for all that it shows without one, as a project does that nobody has arranged. Only for what is
 * read or made anew: from then on these boxes are saved, and stay.
 */
export function withAllPlaced<Layout extends LayoutWithMedia>(layout: Layout, places?: BreakPlaces): Layout {
  const placements: OverlayStudioWidgetPlacement[] = []
  for (const id of unplaced(layout)) {
    placements.push(placeOf({ ...layout, widgets: [...layout.widgets, ...placements] }, id, undefined, places))
  }
  if (placements.length === 0) return layout
  return { ...layout, widgets: [...makeRoom(layout.widgets, placements, layout.canvasFormat), ...placements] }
}

/** The layout with a box for whatever a change has just switched on. Everything else stands as it did. */
export function withNewcomersPlaced<Layout extends LayoutWithMedia>(layout: Layout): Layout {
  let placed = layout
  for (const id of unplaced(layout)) placed = { ...placed, widgets: [...placed.widgets, firstPlacement(placed, id)] }
  return placed
}
