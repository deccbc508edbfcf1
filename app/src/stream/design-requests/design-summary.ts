import { listText } from '../../base/core/counted.ts'
import { designWidgetIds } from '../overlay-projects/overlay-design-proposal.ts'
import { widgetVisibility } from '../overlay-projects/overlay-design-visibility.ts'
import { normalizeOverlayBorder } from '../overlay-projects/overlay-item-style.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { lastingWidgets } from '../overlay-projects/present-widgets.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'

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
  const before = known ?? defaultOverlayWidgetPlacement(id, original.canvasFormat)
  const shown = widgetVisibility(draft, id)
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
): string[] {
  const theme = original.theme === draft.theme ? [] : [`Theme: ${original.theme} → ${draft.theme}.`]
  const items = draft.widgets.flatMap((widget) => {
    const changes = changesOf(original, draft, widget)
    return changes.length > 0 ? [`${nameOf(widget.id)}: ${changes.join('; ')}.`] : []
  })
  const locked = original.widgets.filter((widget) => widget.locked).map(({ id }) => nameOf(id))
  const kept = `Locked items kept unchanged: ${locked.join(', ')}. Check that the new layout leaves room for them.`
  return [...theme, ...items, ...(locked.length > 0 ? [kept] : [])]
}

/** What still shows although a request hid several things, since no design may hide it. Mostly nothing. */
export function leftInSight(
  before: OverlayStudioScene,
  draft: OverlayStudioScene,
  nameOf: (id: OverlayStudioWidgetId) => string = (id) => id,
): string {
  const hidden = designWidgetIds.filter((id) => widgetVisibility(before, id) && !widgetVisibility(draft, id))
  const shown = [...lastingWidgets(draft), ...draft.widgets.filter(({ id }) => id === 'tavrins')].map(({ id }) => id)
  const left = shown.filter((id) => !designWidgetIds.some((known) => known === id))
  if (hidden.length < 2 || left.length === 0) return ''
  const names = listText(left.map(nameOf))
  return `Words can’t hide ${names}: use the ⋯ in the scene’s list for that.`
}
