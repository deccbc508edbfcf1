import { createEventsFeed } from '../../alerts/overlay/events-feed.ts'
import type { UnknownRecord } from '../../core/normalize.ts'
import { pollFeeds } from '../../overlay-server/overlay/poll-feeds.ts'
import { readPageData } from '../../overlay-server/overlay/read-page-data.ts'
import { normalizeOutputPageData } from '../../overlay-studio/output-page-data.ts'
import { createStage } from '../../overlay-studio/overlay/stage.ts'
import { createStudioStateFeed } from '../../overlay-studio/overlay/studio-state-feed.ts'
import type { WidgetEntry } from '../../overlay-studio/overlay/widget.ts'

/** The named fields that the answer holds; nothing when it holds none of them. */
function partsOf(answer: UnknownRecord, names: readonly string[] = []): UnknownRecord | undefined {
  const held = names.filter((name) => Object.hasOwn(answer, name))
  return held.length > 0 ? Object.fromEntries(held.map((name) => [name, answer[name]])) : undefined
}

/**
 * Runs one of the pages that a browser source shows. Later widgets lie over earlier ones, and each answer reaches them in
 * the order of the list.
 */
export function runWidgets(entries: readonly WidgetEntry[]): void {
  const { project } = normalizeOutputPageData(readPageData())
  const stage = createStage(new URLSearchParams(location.search))
  const widgets = entries.map((entry) => ({ ...entry, ...entry.create(stage) }))
  const live = stage.preview ? [] : widgets.flatMap((widget) => widget.live ?? [])

  const hand = (answer: UnknownRecord, kind: 'live' | 'events') => {
    for (const widget of widgets) {
      const parts = partsOf(answer, widget[kind])
      if (parts) widget.show(parts)
    }
  }
  const state = createStudioStateFeed(project, stage, live, {
    changed(next) {
      for (const widget of widgets) widget.update(next)
    },
    heard: (answer) => hand(answer, 'live'),
    lost() {
      for (const widget of widgets) widget.lost()
    },
  })
  const hearsEvents = !stage.preview && widgets.some(({ events = [] }) => events.length > 0)
  const events = createEventsFeed(stage.format, (answer) => hand(answer, 'events'))
  pollFeeds(hearsEvents ? [state, events] : [state])
}
