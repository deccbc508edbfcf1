import type { ModuleId } from '../../../base/core/service-contract.ts'

/** Every tool of a stream, in the order of their tiles. A feature brings the one that bears its name. */
export const streamToolIds = ['subathon', 'goal', 'poll', 'giveaway', 'queue', 'raid'] as const
export type StreamToolId = (typeof streamToolIds)[number]

/** What came of a press. */
export interface Done<State> {
  said: string
  /** How the tool stands now. It is asked for when this is left out. */
  state?: State | undefined
}

/** How one tool stands, and the one road on which its tile changes it. */
export interface ToolDesk<State> {
  /** Empty while nobody is connected. */
  readonly creator: string
  /** Nothing until it is known for this creator. */
  readonly state: State | undefined
  /** Takes what the main process tells by itself. What belongs to another creator is dropped. */
  take(state: State): void
  /** Asks how it stands. */
  load(): Promise<void>
  /**
   * Does what a button is for, one press at a time, and says what came of it. An error's own sentence is shown; nothing
   * is once another creator has taken over.
   */
  act(deed: (creatorId: string) => Promise<Done<State>>): Promise<void>
  /** Tells the creator what to do next, in lines of its own. */
  say(sentence: string): void
  /**
   * Lets a control be used unless there is a reason against it, which becomes its tooltip. No control can be used while
   * the tool works or isn't known; those that need no `state` wait for the first alone.
   */
  allow(control: HTMLElement, reason?: string, needs?: 'state' | 'nothing'): void
}

/** What stands in a tile. */
export interface ToolBody {
  /** The one thing to read: the time that is left, the question, the prize. A tool that is a form has none. */
  readonly value?: HTMLElement
  /** At the value's right. */
  readonly actions?: readonly HTMLElement[]
  /** Beneath both. */
  readonly more?: readonly HTMLElement[]
  /** Writes how the tool stands, and answers in a few words what goes beside the title. */
  draw(): string
  /** After how many milliseconds it reads otherwise by itself, as a clock does. */
  nextChange?(): number | undefined
  /** Where somebody ends who looks for the tool: the first of these that can be used. */
  readonly targets: readonly HTMLElement[]
}

/** A panel that can have a small window of its own beside the game. */
export interface ToolPanel {
  /** What that window is called. */
  readonly title: string
  root(): HTMLElement
  /** Runs each time the window has opened. */
  opened(): void
}

/** The widget in which viewers see the tool. */
export interface ToolPlace<State> {
  /** Whether viewers are to see it, as the tool stands. */
  wanted(state: State): boolean
  /** Why they don't see it now, and the press that lets them; nothing while they do. */
  unseen(): { sentence: string; action?: string; mend?(): string } | undefined
}

export interface ToolSettings {
  label: string
  /** Without a page to open, the tool is set up in its panel's window, and the chat stays in sight. */
  open?(): void
  /** What its tooltip says beside the game, where only the full app can show them. */
  onlyInFullApp?: string
}

export interface StreamTool<State> {
  readonly title: string
  /** Further names by which a creator may look for it. */
  readonly keywords: readonly string[]
  /** The feature's switch. While it is off, the tile is left out. */
  readonly module?: ModuleId
  /** Why nothing can be pressed yet: "Waiting for the saved timer." */
  readonly waiting: string
  /** The button that leads to everything else: the tool's page, where it is set up. */
  readonly settings: ToolSettings
  /** Asks how it stands: every five seconds while the tile is on screen, or only when it comes there. */
  load(creatorId: string): Promise<State>
  readonly loads?: 'when-shown'
  create(desk: ToolDesk<State>): ToolBody
  /** Needs the whole row. */
  readonly wide?: boolean
  readonly panel?: ToolPanel
  /** What keeps viewers from taking part or looking on now, though they are to; empty while nothing does. */
  unheard?(state: State): string
  /** Whoever opens the tool from its tile is offered this place while it runs unseen. */
  readonly place?: ToolPlace<State>
}
