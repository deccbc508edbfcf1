/*
 * Keeps the tiles of the tools, decides which of them stand on screen and has them read while
 * somebody can see them. Whatever changes the picture (a new tool, creator, switch, density, tab
 * or visibility) ends in `#arrange`, which works out the shown tiles afresh. `#begin` owns the
 * single reading interval and runs whenever the section comes into sight or leaves it. `#read`
 * passes the request on to each tool's desk.
 */
import { createTabs, element, setClass, show } from '../../../base/page-tools/window/index.ts'
import { type StreamTool, type StreamToolId, streamToolIds } from './stream-tool.ts'
import { type ToolDensity, ToolTile } from './tool-tile.ts'

/**
 * In milliseconds. A reading that takes longer isn't doubled, since a desk refuses to load while
 * it is loading.
 */
const BETWEEN_READINGS = 5000

export interface ToolsOptions {
  creator(): string
  isOn(tool: Pick<StreamTool<never>, 'module'>): boolean
  /** Leads to a tool's settings, or opens its panel beside the game. */
  openSettings(id: StreamToolId): void
  openWindow(id: StreamToolId): void
}

type AnyTile = ToolTile<never>

/** The tools of the evening side by side; beside the game one at a time, under tabs. */
export class StreamToolsSection {
  readonly root: HTMLElement
  readonly #options: ToolsOptions
  readonly #tiles = new Map<StreamToolId, AnyTile>()
  readonly #grid = element('div', { class: 'toolGrid' })
  readonly #empty = element('p', {
    class: 'help',
    text: 'Every stream tool is switched off. The Feature Library switches them on.',
    hidden: true,
  })
  readonly #tabs = createTabs(
    'Stream tools',
    'streamToolTab',
    streamToolIds.map((id) => ({ id, label: id })),
    () => this.#arrange(),
  )
  #density: ToolDensity = 'full'
  #active = false
  #reading: ReturnType<typeof setInterval> | undefined
  #owner = ''
  /** Whose tools were read, and which: only another answer is worth an extra reading. */
  #context = ''

  constructor(options: ToolsOptions) {
    this.#options = options
    this.root = element(
      'section',
      { id: 'liveStreamControls', class: 'card', 'aria-labelledby': 'liveStreamControlsTitle' },
      element('h3', { id: 'liveStreamControlsTitle', class: 'srOnly', text: 'Stream tools' }),
      this.#tabs.root,
      this.#grid,
      this.#empty,
    )
    document.addEventListener('visibilitychange', () => this.#begin())
    this.#arrange()
  }

  provide<State>(id: StreamToolId, tool: StreamTool<State>): ToolTile<State> {
    const { creator, isOn, openSettings, openWindow } = this.#options
    const tile = new ToolTile(id, tool, {
      creator,
      isOn: () => isOn(tool),
      openSettings: () => openSettings(id),
      openWindow: () => openWindow(id),
    })
    this.#tiles.set(id, tile as AnyTile)
    this.#tabs.button(id).textContent = tool.title
    // Appending a node that is already in the grid moves it, so the order of the ids holds
    // whatever the order of arrival: with raid first and goal second, goal still stands before
    // raid.
    this.#grid.append(...streamToolIds.flatMap((each) => this.#tiles.get(each)?.root ?? []))
    tile.setDensity(this.#density)
    this.#arrange()
    return tile
  }

  /** Another creator may be connected, or another tool switched on. */
  refresh(): void {
    const creator = this.#options.creator()
    if (creator !== this.#owner) {
      this.#owner = creator
      // Comes before the reading below, so that the tiles have heard of the new creator when their
      // desks are asked.
      for (const tile of this.#tiles.values()) tile.creatorChanged()
    }
    this.#arrange()
    // With goal and queue on, this is "ada,goal,queue"; switching raid on makes it
    // "ada,goal,queue,raid" and brings a reading. Other status changes leave it alike and bring
    // none.
    const context = [creator, ...this.#offered()].join()
    if (context === this.#context) return
    this.#context = context
    this.#read()
  }

  setDensity(density: ToolDensity): void {
    if (density === this.#density) return
    this.#density = density
    for (const tile of this.#tiles.values()) tile.setDensity(density)
    this.#arrange()
  }

  setActive(active: boolean): void {
    if (active === this.#active) return
    this.#active = active
    this.#begin()
  }

  /** Leads to a tool's tile. Answers what has the focus then; nothing when the tool isn't there. */
  reveal(id: StreamToolId): HTMLElement | undefined {
    const tile = this.#tiles.get(id)
    if (!tile || !this.#offered().includes(id)) return undefined
    // The tab comes first: beside the game only the chosen tool's tile is shown.
    this.#tabs.choose(id)
    this.#arrange()
    return tile.reveal()
  }

  #offered(): StreamToolId[] {
    return streamToolIds.filter((id) => {
      const tile = this.#tiles.get(id)
      return tile !== undefined && this.#options.isOn(tile.tool)
    })
  }

  #arrange(): void {
    const offered = this.#offered()
    const { chosen } = this.#tabs
    const compact = this.#density === 'compact'
    this.#tabs.offer(offered)
    // When the chosen tool is switched off, the first one left takes its place; with none left,
    // nothing is chosen.
    if (!chosen || !offered.includes(chosen)) this.#tabs.choose(offered[0])
    for (const [id, tile] of this.#tiles) {
      const shown = offered.includes(id) && (!compact || id === this.#tabs.chosen)
      show(tile.root, shown)
      const came = tile.setShown(shown && this.#isSeen)
      if (came && tile.tool.loads === 'when-shown') void tile.desk.load()
    }
    show(this.#tabs.root, compact && offered.length > 1)
    show(this.#empty, offered.length === 0)
    setClass(this.root, 'compactTools', compact)
  }

  get #isSeen(): boolean {
    return this.#active && !document.hidden
  }

  #begin(): void {
    // Stands before the check for sight, so that the interval also ends when the section is left,
    // and two never run together.
    clearInterval(this.#reading)
    this.#arrange()
    if (!this.#isSeen) return
    this.#read()
    this.#reading = setInterval(() => this.#read(), BETWEEN_READINGS)
  }

  #read(): void {
    if (!this.#isSeen) return
    // Goes by what is offered, not by what is shown, so tools behind the other tabs stay up to
    // date too.
    for (const id of this.#offered()) {
      const { tool, desk } = this.#tiles.get(id)!
      if (tool.loads !== 'when-shown') void desk.load()
    }
  }
}
