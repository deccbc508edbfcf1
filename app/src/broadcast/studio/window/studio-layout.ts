import {
  type Child,
  createTabs,
  element,
  setClass,
  setText,
  show,
  type Tabs,
} from '../../../base/page-tools/window/index.ts'

/**
 * Narrow: one part shows at a time. From the first width on, the picture and its scenes stay, and one of the others
 * stands beside them. From the second on, there is room for all.
 */
const WIDE = 1180
const WIDEST = 1700

type Room = 'narrow' | 'beside' | 'all'

function roomIn(width: number): Room {
  if (width < WIDE) return 'narrow'
  return width < WIDEST ? 'beside' : 'all'
}

export type StudioTab = 'picture' | 'live' | 'sound'

export interface StudioParts {
  head: HTMLElement
  scenes: HTMLElement
  /** Sources and outputs. */
  side: HTMLElement
  center: HTMLElement
  sound: HTMLElement
  /** Where the Live screen stands while this page is open. */
  dock: HTMLElement
  start: HTMLElement
}

/** Where the parts of the studio stand. Nothing is ever moved: what is open in one of them stays open. */
export class StudioLayout {
  readonly root: HTMLElement
  readonly #parts: StudioParts
  readonly #dockShown: (shown: boolean) => void
  readonly #tabs: Tabs<StudioTab>
  #room: Room = 'all'
  #open = false
  #onAir = false
  #docked = false

  constructor(parts: StudioParts, dialogs: Child[], dockShown: (shown: boolean) => void) {
    this.#parts = parts
    this.#dockShown = dockShown
    this.#tabs = createTabs<StudioTab>(
      'Parts of the studio',
      'broadcastTab',
      [
        { id: 'picture', label: 'Picture' },
        { id: 'live', label: 'Chat and events' },
        { id: 'sound', label: 'Sound' },
      ],
      () => this.#arrange(),
    )
    const { head, scenes, side, center, sound, dock, start } = parts
    this.root = element(
      'div',
      { id: 'broadcastWorkspace' },
      head,
      element('div', { class: 'broadcastBody' }, this.#tabs.root, scenes, side, center, sound, dock, start),
      ...dialogs,
    )
    new ResizeObserver(([entry]) => this.#fit(entry!.contentRect.width)).observe(this.root)
    this.#arrange()
  }

  /** Whether the program is seen or heard anywhere. */
  get showsProgram(): boolean {
    return this.#room !== 'narrow' || this.#tabs.chosen !== 'live'
  }

  setOpen(open: boolean): void {
    this.#open = open
    this.#arrange()
  }

  openTab(tab: StudioTab): void {
    this.#tabs.choose(tab)
    this.#arrange()
  }

  /** Also brings the list beneath it into view. Only a narrow window may hide them. */
  openPicture(): void {
    if (this.#room === 'narrow') this.openTab('picture')
  }

  /** Who goes live has chosen their sources, and now talks to their viewers. */
  setOnAir(onAir: boolean): void {
    const begins = onAir && !this.#onAir
    this.#onAir = onAir
    setClass(this.root, 'onAir', onAir)
    if (begins && this.#room !== 'narrow') this.openTab('live')
  }

  /** Said where it is seen while another part is open: the microphone of the break is easily forgotten. */
  setMuted(sounds: number): void {
    setText(this.#tabs.button('sound'), sounds > 0 ? `Sound · ${sounds} muted` : 'Sound')
  }

  #fit(width: number): void {
    const room = roomIn(width)
    // A page that isn't open has no size.
    if (width === 0 || room === this.#room) return
    this.#room = room
    this.#arrange()
  }

  /** The buttons that start and stop stay in view, whatever else makes room. */
  #arrange(): void {
    const narrow = this.#room === 'narrow'
    const shows = (tab: StudioTab) => this.#room === 'all' || this.#tabs.chosen === tab
    const { scenes, side, center, sound, dock } = this.#parts
    setClass(this.root, 'broadcastNarrow', narrow)
    setClass(this.root, 'broadcastBeside', this.#room === 'beside')
    setText(this.#tabs.button('picture'), narrow ? 'Picture' : 'Sources')
    show(this.#tabs.root, this.#room !== 'all')
    show(scenes, !narrow || shows('picture'))
    show(center, !narrow || shows('picture'))
    show(side, shows('picture'))
    show(sound, shows('sound'))
    show(dock, shows('live'))
    const docked = this.#open && shows('live')
    if (docked === this.#docked) return
    this.#docked = docked
    this.#dockShown(docked)
  }
}
