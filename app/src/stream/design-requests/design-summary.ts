/*
 * Compares an original scene with its draft and puts the differences into sentences, and
 * separately tells which items a wish to hide everything can't reach. Each widget of the draft is
 * held against the original's placement, and only real differences become words. The second part
 * reads the wish itself, then looks at what the scene shows. Both name items through `nameOf`,
 * which falls back to the bare id.
 */
import { listText } from '../../base/core/counted.ts'
import { type OverlayStudioTheme, widgetSwitch } from '../overlay-projects/layout-record.ts'
import { designWidgetIds } from '../overlay-projects/overlay-design-proposal.ts'
import { widgetVisibility } from '../overlay-projects/overlay-design-visibility.ts'
import { normalizeOverlayBorder } from '../overlay-projects/overlay-item-style.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { lastingWidgets, sponsorsIn } from '../overlay-projects/present-widgets.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'
import { readClauses } from './wish-clauses.ts'

/** The border as it is seen: beside the creator's accent, a colour of its own doesn't count. */
function borderOf(placement: OverlayStudioWidgetPlacement): string {
  const { borderStyle, borderWidth, borderUseAccent, borderColor } = normalizeOverlayBorder(placement)
  return [borderStyle, borderWidth, borderUseAccent ? 'accent' : borderColor].join()
}

function changesOf(
  original: OverlayStudioScene,
  draft: OverlayStudioScene,
  now: OverlayStudioWidgetPlacement,
): string[] {
  const { id, xPercent, yPercent, widthPercent } = now
  const known = original.widgets.find((widget) => widget.id === id)
  // An item that is new in the draft is measured against its default placement, so it is reported
  // as moved or resized only if it departs from that.
  const before = known ?? defaultOverlayWidgetPlacement(id, original.canvasFormat)
  const shown = widgetVisibility(draft, id)
  // Each key is the wording and each value tells whether it applies. Only the wording is rounded:
  // a move from 40.2 to 40.4 still counts and reads "position 40%". Both coordinates are given
  // even if just one changed.
  const changes = {
    [`position ${Math.round(xPercent)}%, ${Math.round(yPercent)}%`]:
      xPercent !== before.xPercent || yPercent !== before.yPercent,
    [`width ${Math.round(widthPercent)}%`]: widthPercent !== before.widthPercent,
    'border updated': borderOf(before) !== borderOf(now),
    'opacity updated': now.opacity !== before.opacity,
    [shown ? 'shown' : 'hidden']: shown !== widgetVisibility(original, id),
  }
  return Object.entries(changes).flatMap(([words, changed]) => (changed ? [words] : []))
}

/** What a draft changes, in sentences for the creator: what it really does, never what its designer says of it. */
export function designChangeSummary(
  original: OverlayStudioScene,
  draft: OverlayStudioScene,
  nameOf: (id: OverlayStudioWidgetId) => string = (id) => id,
  themeOf: (theme: OverlayStudioTheme) => string = (theme) => theme,
): string[] {
  const theme = original.theme === draft.theme ? [] : [`Theme: ${themeOf(original.theme)} → ${themeOf(draft.theme)}.`]
  const items = draft.widgets.flatMap((widget) => {
    const changes = changesOf(original, draft, widget)
    return changes.length > 0 ? [`${nameOf(widget.id)}: ${changes.join('; ')}.`] : []
  })
  // The locks of the original count, not those in the draft.
  const locked = original.widgets.filter((widget) => widget.locked).map(({ id }) => nameOf(id))
  const kept = `Locked items kept unchanged: ${locked.join(', ')}. Check that the new layout leaves room for them.`
  return [...theme, ...items, ...(locked.length > 0 ? [kept] : [])]
}

/** What a wish to hide everything else leaves out; nothing for any other wish. */
function spared(wish: string): readonly OverlayStudioWidgetId[] | undefined {
  try {
    // Gives the ids of the items named in that clause. The list is empty when the wish names none,
    // which differs from undefined: everything is still to be hidden.
    const all = readClauses(wish).find((clause) => clause.hidesItems && clause.has('everything'))
    return all?.all('item').map(({ id }) => id)
  } catch {
    // A wish that can't be read is treated as one that doesn't hide everything, so it adds no
    // sentence and no error.
    return undefined
  }
}

/** What still shows although everything else was to be hidden, since no words can. Mostly nothing. */
export function leftInSight(
  wish: string,
  scene: OverlayStudioScene,
  nameOf: (id: OverlayStudioWidgetId) => string = (id) => id,
): string {
  const wanted = spared(wish)
  if (!wanted) return ''
  const crowd = scene.widgets.filter(({ id }) => id === 'tavrins')
  const shown = [...lastingWidgets(scene), ...sponsorsIn(scene), ...crowd].map(({ id }) => id)
  // Words can hide an item only if it has a switch and is also known to design proposals. Failing
  // either, it is listed unless the wish spared it.
  const hides = (id: OverlayStudioWidgetId) => widgetSwitch(id) && designWidgetIds.some((known) => known === id)
  const left = shown.filter((id) => !hides(id) && !wanted.includes(id)).map(nameOf)
  // Added once, however many such layers are visible.
  if (scene.layers.some(({ sponsor, visible }) => visible && !sponsor)) left.push('your pictures')
  return left.length > 0 ? `Words can’t hide ${listText(left)}: use the ⋯ in the scene’s list for that.` : ''
}
