import type { PageSettings } from '../../core/page-settings.ts'
import type { ModuleId } from '../../core/service-contract.ts'
import type { BridgeStatus } from '../../core/status.ts'
import type { ConfirmInApp } from '../../page-tools/window/index.ts'
import type { Area, PageEntry, Route } from '../routes.ts'
import type { ChatView } from './chat-view.ts'
import type { HeaderDeeds } from './header-update.ts'
import type { CreatorMark } from './navigation/creator-mark.ts'
import type { NavigationControlEntry } from './navigation/navigation-search.ts'
import type { StatusView } from './status-view.ts'
import type { StreamSession } from './stream-session.ts'
import type { TroubleSource } from './troubles.ts'

export type { Area, PageEntry, Route } from '../routes.ts'

/** A panel holds the pages of one or more features. A new name makes a new panel. */
export type PanelName = `${string}Panel`

/** What a feature brings for one route. A route without a page is not shown anywhere. */
export interface RoutePage {
  /** The panel that is shown while the route is open. */
  panel: PanelName
  /** How the page's matter stands, in words ("Reading four chats"); the route's label when left out. */
  headline?(): string
  /** The page brings its own level-2 heading; else the shell heads it with headline and description. */
  ownHeading?: boolean
  /** Where it is offered: as its route says, when left out; the search reads the sidebar too. */
  entry?: PageEntry
  /** The feature that it belongs to, if that can be switched off; its group's when left out. */
  feature?: ModuleId
  /**
   * Runs each time the route was opened, after its panel is on screen. The key that was asked for may be another one
   * that leads here, such as "widget-chat".
   */
  opened?(asked: string): void
  left?(): void
  /** Reads what nobody tells: runs after `opened`, and every two seconds until the route is left. */
  look?(): unknown
}

export interface Navigation {
  /** The route now shown (`activeSidebarRoute`). */
  readonly route: string
  /** The key that led there, such as "widget-chat", which opens more than the page. */
  readonly asked: string
  /** The area of that route. */
  readonly area: Area
  /** What that route is called. */
  readonly label: string
  /** Takes old keys and aliases too. A key that leads to no page leaves the open one. */
  openSidebarRoute(route: string): void
  /** The route that a key leads to now; nothing when it leads nowhere. */
  destinationOf(key: string): string | undefined
  /** Whether the key leads to a page now, for buttons that would otherwise be dead. */
  offers(route: string): boolean
  showArea(area: Area): void
  showStreamSection(section: string): void
  /**
   * Fills a route of the sidebar's table (routes.ts), or brings one of the feature's own. A bare key that the table
   * doesn't have makes a page that links alone lead to.
   */
  provide(route: string | Route, page: RoutePage): void
  /** Offers the pages of features that are switched off nowhere, and the others where they belong. */
  offerFeatures(isOff: (feature: ModuleId) => boolean): void
  /** Keeps these pages out of the menu, and no others. Links still lead to them. */
  hideRoutes(routes: readonly string[]): void
  onRoute(listener: (route: string) => void): () => void
  /** Scrolls to and focuses a control of the page that has just opened, once it is drawn. */
  focusFoundControl(selector: string, pattern?: RegExp, tries?: number): void
  /** For what has the keyboard to itself, such as the hosted page. */
  openSearch(): void
  /** Offers stream controls to the navigation search. */
  provideControls(controls: () => NavigationControlEntry[]): void
  /** Leaves the pages out of the search, or takes them in again. */
  searchControlsOnly(only: boolean): void
}

export interface CardPlace {
  panel: PanelName
  /** The routes on which the card shows. */
  routes: readonly string[]
  /** Cards of one panel stand in this order, before an element marked `data-after-cards`; 100 when left out. */
  order?: number
}

export interface Frame {
  panel(name: PanelName): HTMLElement
  /** A card given as a function is made when its page is first opened, or when somebody searches. */
  place(card: HTMLElement | (() => HTMLElement), place: CardPlace): void
  /** Makes the cards that wait for a page to be opened, for whoever shows one of them elsewhere. */
  makeCards(route: string): void
  /** The header's buttons (`shellTopActions`), for the few actions that every page needs. */
  readonly topActions: HTMLElement
  /** Holds the header's line; what just went wrong (`.headerNotice`) is put before it. */
  readonly headerLines: HTMLElement
  /**
   * Says a sentence that has no place of its own on a page: seen for a while, and read by screen readers. `shown` is false
   * for those alone, where the page shows the same.
   */
  announce(sentence: string, shown?: boolean): void
  /** For a page that is on screen only after it was opened: the focus goes to its heading, unless it is within already. */
  focusHeading(): void
  /** Writes the open page's headline anew. */
  refreshHeadline(): void
  confirmInApp: ConfirmInApp
}

/** What every feature's window side stands on. */
export interface Shell {
  readonly settings: PageSettings
  readonly status: StatusView
  readonly session: StreamSession
  readonly chatView: ChatView
  readonly navigation: Navigation
  readonly frame: Frame
  readonly creatorMark: CreatorMark
  /** The creator's pinned tools, which stand on Home. */
  readonly pinnedTools: HTMLElement
  /**
   * Reads what keeps the app from its work, and what that costs. The header tells the gravest of all on every page, and
   * beside a game. Answers what to call when it has changed without a snapshot.
   */
  provideTrouble(source: TroubleSource): () => void
  /** Says in a word what a running session still waits for; empty while it does its work. */
  provideSessionWait(read: (status: BridgeStatus) => string): void
  /** Brings the deeds of the header's update buttons. */
  provideHeaderDeeds(deeds: HeaderDeeds): void
}
