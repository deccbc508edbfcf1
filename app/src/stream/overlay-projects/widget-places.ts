import { shared, sizeOf } from './area.ts'
import { eveningPlacement, makeRoom } from './evening-places.ts'
import {
  aboveLowerEdge,
  areaOf,
  crowdGround,
  designRoom,
  freePlace,
  insidePicture,
  lowerEdge,
  type Neighbours,
} from './free-place.ts'
import type { ProjectLayout } from './layout-record.ts'
import { firstWordsOf } from './overlay-project.ts'
import {
  apart,
  boxIn,
  guides,
  isSwitchedOn,
  type LayoutWithMedia,
  lastingWidgets,
  passing,
  sponsorHeights,
  sponsorsIn,
} from './present-widgets.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'

/** Between games, the creator's words are all that there is to see. */
const greetingPlaces = {
  landscape: { xPercent: 50, yPercent: 42, widthPercent: 44 },
  portrait: { xPercent: 50, yPercent: 29, widthPercent: 90 },
} as const

/** Beneath them, how long it takes. */
const waitingPlaces = {
  landscape: { xPercent: 50, yPercent: 59, widthPercent: 24 },
  portrait: { xPercent: 50, yPercent: 41.5, widthPercent: 62 },
} as const

/** On a wide picture, chat stands at the left of both. Here it stays in every design, which draws around all three. */
const dressedChat = { xPercent: 18, yPercent: 67, widthPercent: 28, heightPercent: 25 }

/** Of a canvas of 100 × 100: a camera that takes more has room beside the face. */
const LARGE_CAMERA = 4000

/** What others may stand before for a while: a large camera, and on a tall picture the crowd, which has no edge to itself. */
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
  const box = id === 'ticker' ? usual : aboveLowerEdge(layout, usual)
  const strips = id === 'ticker' ? [] : lowerEdge(layout.canvasFormat)
  const ground = groundIn(layout)
  const camera = boxIn(layout, 'camera').filter((other) => !ground.includes(other))
  const taken = [...lastingWidgets(layout), ...sponsorsIn(layout), ...camera, ...more, ...strips]
  const avoided = [...boxIn(layout, 'gameplay'), ...worse, ...alertIn(layout)]
  const clear = { taken: [...taken, ...ground], avoided }
  const ways: Neighbours[] = [clear]
  // A crowd walks on the camera's edge, also where a queue leaves it only half of that, rather than in the sky.
  if (id === 'tavrins') ways.unshift({ ...clear, level: true })
  // What only comes for a while rather stands before that ground than on others' words, and is rather cut than hides those.
  const before = { taken, avoided: [...avoided, ...ground] }
  if (passing.includes(id)) ways.push(before, { ...before, cut: true })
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

function placeOf(layout: LayoutWithMedia, id: OverlayStudioWidgetId, beside?: Beside): OverlayStudioWidgetPlacement {
  const usual = defaultOverlayWidgetPlacement(id, layout.canvasFormat)
  if (id === 'tavrins' && layout.canvasFormat === 'landscape') {
    return crowdPlace(layout, usual)
  }
  if (id === 'creator' && firstWordsOf(layout.id)) {
    return { ...usual, ...greetingPlaces[layout.canvasFormat] }
  }
  if (id === 'countdown' && firstWordsOf(layout.id)) {
    return clearPlace(layout, { ...usual, ...waitingPlaces[layout.canvasFormat] }, beside)
  }
  if (id === 'entry') {
    return makeRoom([usual], lastingWidgets(layout), layout.canvasFormat)[0]!
  }
  if (apart.includes(id) && id !== 'tavrins') return usual
  const isWideChat = id === 'chat' && layout.canvasFormat === 'landscape'
  const invites = isWideChat && boxIn(layout, 'entry').length > 0
  const greets = isWideChat && firstWordsOf(layout.id) && designRoom(layout).y > 0
  const evening = {
    ...eveningPlacement(id, layout.canvasFormat),
    ...(invites && chatAboveInvitation),
    ...(greets && dressedChat),
  }
  return clearPlace(layout, evening, beside)
}

/** What a giveaway shows for minutes, while it takes entries. Its invitation stands above the crowd and a ticker. */
function openGiveaway(layout: ProjectLayout): Beside {
  return { taken: boxIn(layout, 'entry').map((box) => aboveLowerEdge(layout, box)), avoided: boxIn(layout, 'wheel') }
}

/**
 * Where a newcomer stands first: in its usual place, unless it would hide something there, or the camera. The layout has a
 * box for everything else.
 */
export function firstPlacement(layout: LayoutWithMedia, id: OverlayStudioWidgetId): OverlayStudioWidgetPlacement {
  return placeOf(layout, id, openGiveaway(layout))
}

/** Whether nothing that the layout shows all the time stands before more than a quarter of a box. */
export function isSeen(layout: ProjectLayout, box: OverlayStudioWidgetPlacement): boolean {
  const area = areaOf(box, layout.canvasFormat)
  const over = lastingWidgets(layout).map((other) => shared(areaOf(other, layout.canvasFormat), area))
  return Math.max(0, ...over) <= sizeOf(area) / 4
}

/**
 * Where the first sponsor is seen and hides nothing. They stand behind everything else: on a picture that is full, rather
 * behind what passes than behind what stays all evening.
 */
export function clearSponsorPlace(layout: ProjectLayout, usual: OverlayStudioWidgetPlacement) {
  const { canvasFormat } = layout
  const isResized = usual.widthPercent !== defaultOverlayWidgetPlacement('sponsor', canvasFormat).widthPercent
  const wanted = isResized ? usual : eveningPlacement('sponsor', canvasFormat)
  const box = { ...wanted, heightPercent: sponsorHeights[canvasFormat] }
  const placed = withAllPlaced(layout)
  const { taken, avoided = [] } = openGiveaway(layout)
  let placement = clearPlace(placed, box, { taken, avoided })
  if (!isSeen(placed, placement)) {
    const staying = placed.widgets.filter(({ id }) => !passing.includes(id))
    const behind = passing.flatMap((id) => boxIn(placed, id))
    placement = clearPlace({ ...placed, widgets: staying }, box, { taken, avoided: [...avoided, ...behind] })
  }
  const { xPercent, yPercent, widthPercent } = placement
  return { ...usual, xPercent, yPercent, widthPercent }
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

/** A layout that is drawn over and over is searched for room once. */
const known = new WeakMap<ProjectLayout, readonly OverlayStudioWidgetPlacement[]>()

/** A first box for each guide and each widget that is switched on without having one. */
export function missingPlacements(layout: LayoutWithMedia): readonly OverlayStudioWidgetPlacement[] {
  const held = known.get(layout)
  if (held) return held
  const shown = [...guides, ...overlayWidgetIds.filter((id) => isSwitchedOn(layout, id))]
  const missing = shown.filter((id) => layout.widgets.every((widget) => widget.id !== id))
  const placements: OverlayStudioWidgetPlacement[] = []
  for (const id of missing) {
    placements.push(placeOf({ ...layout, widgets: [...layout.widgets, ...placements] }, id))
  }
  if (Object.isFrozen(layout)) known.set(layout, placements)
  return placements
}

/** The layout with a box for everything that it shows, which then stays there, whatever joins it. */
export function withAllPlaced<Layout extends ProjectLayout>(layout: Layout): Layout {
  const missing = missingPlacements(layout)
  if (missing.length === 0) return layout
  return { ...layout, widgets: [...makeRoom(layout.widgets, missing, layout.canvasFormat), ...missing] }
}
