import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { pollFeeds } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { readPageData } from '../../../base/overlay-server/overlay/read-page-data.ts'
import { whileSeen } from '../../../base/overlay-server/overlay/while-seen.ts'
import { createEventsFeed } from '../../../support/alerts/overlay/events-feed.ts'
import { STREAM_CHARITY } from '../../../support/charity/charity-progress.ts'
import { STREAM_GOALS } from '../../../support/goals/stream-goals.ts'
import { STREAM_SPONSORS } from '../../../support/sponsors/sponsors-on-stream.ts'
import { DESIGN_PACKS } from '../../design-packs/design-pack.ts'
import { normalizeOutputPageData } from '../../overlay-widgets/output-page-data.ts'
import { hearPreview } from '../../overlay-widgets/overlay/hear-preview.ts'
import { followDrafts } from '../../overlay-widgets/overlay/project-drafts.ts'
import { wearLook } from '../../overlay-widgets/overlay/project-look.ts'
import { createStage } from '../../overlay-widgets/overlay/stage.ts'
import { createStudioStateFeed } from '../../overlay-widgets/overlay/studio-state-feed.ts'
import type { Widget, WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import { LIVE_CREATOR, LIVE_MODULES, type StudioState } from '../../overlay-widgets/studio-state.ts'
import { applyProjectTypography } from '../../stream-design/overlay/project-typography.ts'
import { raiseStreamMoment } from '../../stream-design/overlay/stream-moments.ts'
import { widgetDesign } from '../../stream-design/widget-design.ts'
import { renderStreamPanels } from '../../stream-panels/overlay/panel-groups.ts'
import { watchEndedFeatures } from './ended-features.ts'

/** The named fields that the answer holds; nothing when it holds none of them. */
function partsOf(answer: UnknownRecord, names: readonly string[] = []): UnknownRecord | undefined {
  const held = names.filter((name) => Object.hasOwn(answer, name))
  return held.length > 0 ? Object.fromEntries(held.map((name) => [name, answer[name]])) : undefined
}

/** The live parts that a preview shows as well. */
const standing: readonly string[] = [LIVE_MODULES, STREAM_GOALS, STREAM_CHARITY, STREAM_SPONSORS, DESIGN_PACKS]

/** One widget that fails must not take the others off the stream. */
function apart<Result>(work: () => Result): Result | undefined {
  try {
    return work()
  } catch (error) {
    console.error('A widget failed.', error)
    return undefined
  }
}

/**
 * Runs one of the pages that a browser source shows. Later widgets lie over earlier ones, and each answer reaches them in
 * the order of the list.
 */
export function runWidgets(entries: readonly WidgetEntry[]): void {
  const { project } = normalizeOutputPageData(readPageData())
  const address = new URLSearchParams(location.search)
  const stage = createStage(address)
  const created = entries.map((entry) => ({ entry, widget: apart(() => entry.create(stage)) }))
  function namesOf(kind: 'live' | 'events'): string[] {
    const names = [...new Set(entries.flatMap((entry) => entry[kind] ?? []))]
    // A preview hears of nothing that happens, only of what stands.
    return stage.preview ? names.filter((name) => standing.includes(name)) : names
  }

  function each(work: (widget: Widget, entry: WidgetEntry) => void): void {
    for (const { entry, widget } of created) if (widget) apart(() => work(widget, entry))
  }
  const said = new Map<Widget, string>()
  /** What is going on hasn't changed since the widget last heard of it. */
  function isKnown(widget: Widget, parts: UnknownRecord): boolean {
    const words = JSON.stringify(parts)
    const known = said.get(widget) === words
    said.set(widget, words)
    return known
  }
  function hand(answer: UnknownRecord, kind: 'live' | 'events'): void {
    let left = answer
    each((widget, entry) => {
      const parts = partsOf(left, entry[kind])
      if (parts && !(kind === 'live' && isKnown(widget, parts))) widget.show(parts)
      if (widget.keeps && Array.isArray(parts?.events))
        left = { ...left, events: parts.events.filter((event) => !widget.keeps?.(event)) }
    })
  }
  function draw(next: StudioState): void {
    wearLook(stage.canvas, next)
    applyProjectTypography(widgetDesign(next), document)
    panels.update(next)
  }
  const panels = renderStreamPanels(stage, (next) => each((widget) => widget.update(next)))
  // What the creator tries of a design moves every page that wears it.
  if (stage.preview) hearPreview('qiv-spooky-test', ({ kind }) => raiseStreamMoment(kind))
  const embedded = stage.preview || address.get('editor') === '1'
  const dropEnded = watchEndedFeatures((isOver) => each((widget) => widget.drop?.(isOver)))
  // A preview plays what the creator tries out, also of what is switched off.
  const keeps = !stage.preview && created.some(({ widget }) => widget?.drop)
  const live = new Set([...(keeps ? [LIVE_CREATOR, LIVE_MODULES] : []), ...namesOf('live')])
  const state = createStudioStateFeed(project, stage, [...live], {
    changed: embedded ? followDrafts(stage, draw) : draw,
    heard(answer) {
      if (keeps) dropEnded(answer)
      panels.hear(answer[LIVE_MODULES])
      hand(answer, 'live')
    },
    lost() {
      said.clear()
      // A preview's samples are shown once, and nothing of them has to leave.
      if (!stage.preview) each((widget) => widget.lost())
    },
  })
  const events = createEventsFeed((answer) => {
    // Whichever answer names the next creator first: what that one brings is theirs already.
    if (keeps) dropEnded(answer)
    hand(answer, 'events')
  })
  const own = stage.preview ? [] : created.flatMap(({ widget }) => widget?.feeds ?? [])
  const feeds = [state, ...(namesOf('events').length > 0 ? [events] : []), ...own]
  pollFeeds(embedded ? whileSeen(feeds, stage.canvas) : feeds)
}
