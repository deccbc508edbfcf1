import { type Child, createTabs, element, setClass, show, type Tabs } from '../../../base/page-tools/window/index.ts'

/** Wide enough for the chat to stand beside the picture. */
const WIDE = 1180

export type StudioTab = 'picture' | 'live' | 'sound'

export interface StudioParts {
  head: HTMLElement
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
  #narrow = false
  #open = false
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
    const { head, side, center, sound, dock, start } = parts
    this.root = element(
      'div',
      { id: 'broadcastWorkspace' },
      head,
      this.#tabs.root,
      element('div', { class: 'broadcastBody' }, side, center, sound, dock),
      start,
      ...dialogs,
    )
    new ResizeObserver(([entry]) => this.#fit(entry!.contentRect.width)).observe(this.root)
    this.#arrange()
  }

  /** Whether the program is seen or heard anywhere. */
  get showsProgram(): boolean {
    return !this.#narrow || this.#tabs.chosen !== 'live'
  }

  setOpen(open: boolean): void {
    this.#open = open
    this.#arrange()
  }

  openTab(tab: StudioTab): void {
    this.#tabs.choose(tab)
    this.#arrange()
  }

  #fit(width: number): void {
    const narrow = width < WIDE
    // A page that isn't open has no size.
    if (width === 0 || narrow === this.#narrow) return
    this.#narrow = narrow
    this.#arrange()
  }

  /** In a narrow window one part shows at a time, and the buttons that start and stop always. */
  #arrange(): void {
    const shows = (tab: StudioTab) => !this.#narrow || this.#tabs.chosen === tab
    const { side, center, sound, dock } = this.#parts
    setClass(this.root, 'broadcastNarrow', this.#narrow)
    show(this.#tabs.root, this.#narrow)
    show(side, shows('picture'))
    show(center, shows('picture'))
    show(sound, shows('sound'))
    show(dock, shows('live'))
    const docked = this.#open && shows('live')
    if (docked === this.#docked) return
    this.#docked = docked
    this.#dockShown(docked)
  }
}
