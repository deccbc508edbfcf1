import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { ModuleId } from '../../../base/core/service-contract.ts'
import type { Feed } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import type { StudioState } from '../studio-state.ts'
import type { Stage } from './stage.ts'

/** What a page for the streaming software does with each of its widgets. */
export interface Widget {
  /** Takes how the project looks, at first and after every change. */
  update(state: StudioState): void
  /** Takes the live parts of an answer that this widget asked for, at first and after every change, or its events. */
  show(parts: UnknownRecord): void
  /** Asked after `show`: whether this widget keeps one of the `events` for itself, so that later ones don't get it. */
  keeps?(event: unknown): boolean
  /**
   * The creator has switched features off, or another creator is in force, for whom all of them are over: nothing that
   * this widget still has of them is shown any more.
   */
  drop?(isOver: (feature: ModuleId) => boolean): void
  /** What it reads by itself. A preview reads none of it. */
  readonly feeds?: readonly Feed[]
  /** The app doesn't answer any more. What a moderator could no longer remove has to leave the stream. */
  lost(): void
  dispose(): void
}

/** How a widget stands in the list of its page, in `overlay-pages`. */
export interface WidgetEntry {
  /** The parts of `/studio-state` that it shows, by the names under which features `provideLive` them. */
  live?: readonly string[]
  /** The fields of `/events` that it shows. Only the "Alerts & Giveaways" page reads them. */
  events?: readonly string[]
  /** On a page that is a `stage.preview` nothing live arrives, and the widget shows a sample of its own. */
  create(stage: Stage): Widget
}
