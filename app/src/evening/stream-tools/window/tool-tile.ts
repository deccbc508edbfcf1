import {
  createButton,
  createIcon,
  element,
  setAttribute,
  setClass,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StreamTool, StreamToolId, ToolBody } from './stream-tool.ts'
import { TileDesk, type ToolSurroundings, toolTexts } from './tool-desk.ts'

const OUTLINED_FOR = 2500
const BETWEEN_LOOKS = 100
const MOST_LOOKS = 40

/** The small window beside the game has no settings pages; those that it can't show lead to the full app. */
export type ToolDensity = 'full' | 'compact'

const isUsable = (control: HTMLElement) => control.checkVisibility() && !control.matches(':disabled')

/** One tool on the Live screen: how it stands, and what is pressed in the middle of a game. */
export class ToolTile<State = unknown> {
  readonly id: StreamToolId
  readonly tool: StreamTool<State>
  readonly desk: TileDesk<State>
  readonly root: HTMLElement
  readonly #body: ToolBody
  readonly #title: HTMLElement
  /** Where there is little room, a goal's long name gives way to how it stands. */
  readonly #note = [element('span'), element('span')] as const
  readonly #said = element('p', { class: 'toolSaid statusLine', role: 'status', hidden: true })
  readonly #unseen = element('p', { class: 'toolSaid ownLines', hidden: true })
  readonly #settings: HTMLButtonElement
  readonly #settingsWords = element('span')
  readonly #actions: HTMLElement
  readonly #mend = createButton('', 'secondary', () =>
    this.desk.act(async () => ({ said: this.tool.place?.unseen()?.mend?.() ?? '' })),
  )
  #ticking: ReturnType<typeof setTimeout> | undefined
  #shown = false
  /** Where the keyboard was at its last press. */
  #pressed: HTMLElement | undefined

  constructor(
    id: StreamToolId,
    tool: StreamTool<State>,
    around: Omit<ToolSurroundings, 'changed'> & { openSettings(): void; openWindow(): void },
  ) {
    this.id = id
    this.tool = tool
    this.desk = new TileDesk(tool, {
      creator: around.creator,
      isOn: around.isOn,
      // The tool may tell something while its body is being made.
      changed: () => this.#body && this.draw(),
    })
    this.#title = element('h4', { id: `streamTool-${id}`, text: tool.title })
    this.#settings = createButton('', 'quiet', around.openSettings)
    // Where nothing else is to be pressed, its words are read at any width.
    setClass(this.#settings, 'named', !tool.settings.open)
    this.#settings.append(createIcon('controls'), this.#settingsWords)
    this.setDensity('full')
    this.#body = tool.create(this.desk)
    const { value, actions = [], more = [] } = this.#body
    value?.classList.add('toolValue')
    const words = `Open ${tool.panel?.title} in its own window`
    const window =
      tool.panel &&
      tool.settings.open &&
      createButton('', 'quiet', around.openWindow, { class: 'quiet ownWindow', 'aria-label': words, title: words })
    window?.append(createIcon('window'))
    this.#actions = element(
      'div',
      { class: 'toolActions', role: 'group', tabIndex: -1, 'aria-labelledby': this.#title.id },
      ...actions,
      this.#mend,
    )
    this.root = element(
      'section',
      { class: 'streamTool', 'data-tool': id, 'aria-labelledby': this.#title.id },
      element(
        'header',
        { class: 'toolHead' },
        this.#title,
        element('p', { class: 'toolNote' }, ...this.#note),
        this.#said,
        this.#unseen,
        window,
        this.#settings,
      ),
      value && element('div', { class: 'toolRow' }, value, this.#actions),
      ...more,
    )
    this.root.classList.toggle('wideTool', tool.wide === true)
    this.root.addEventListener('click', ({ detail }) => {
      if (detail === 0) this.#pressed = document.activeElement as HTMLElement
    })
  }

  /** Its clock stands still while nobody sees it. Answers whether it has just come into view. */
  setShown(shown: boolean): boolean {
    const came = shown && !this.#shown
    this.#shown = shown
    if (shown) this.draw()
    else clearTimeout(this.#ticking)
    return came
  }

  creatorChanged(): void {
    this.setShown(false)
    this.desk.creatorChanged()
  }

  setDensity(density: ToolDensity): void {
    const elsewhere = density === 'compact' && !this.tool.panel
    const { label, onlyInFullApp = 'Opens the full app.' } = this.tool.settings
    setText(this.#settingsWords, elsewhere ? `${label} in full app` : label)
    // Where there is little room, the words are seen here alone.
    setAttribute(this.#settings, 'title', elsewhere ? onlyInFullApp : label)
  }

  draw(): void {
    clearTimeout(this.#ticking)
    const note = this.#body.draw()
    this.#offerPlace()
    const { sentence, state, ofLoading = false } = this.desk.said
    const unconnected = this.desk.creator === ''
    const before = this.#said.textContent
    const [name = '', ...standing] = note.split(/(?= · )/)
    setText(this.#note[0], name)
    setText(this.#note[1], standing.join(''))
    setClass(this.root, 'unavailable', unconnected)
    setState(this.#said, unconnected ? 'waiting' : state, unconnected ? toolTexts.notConnected : sentence)
    show(this.#said, unconnected || sentence !== '')
    setClass(this.#said, 'toldByHeader', ofLoading)
    if (this.#said.textContent !== before) this.#showWhole()
    this.#keepFocus()
    const next = this.#shown ? this.#body.nextChange?.() : undefined
    if (next !== undefined) this.#ticking = setTimeout(() => this.draw(), next)
  }

  /** What was said takes the place of how the tool stands, so that nothing moves. More than fits there has its own lines. */
  #showWhole(): void {
    const isTrouble = this.#said.matches('.bad, .waiting')
    setClass(this.#said, 'ownLines', isTrouble)
    setClass(this.#said, 'ownLines', isTrouble || this.#said.scrollWidth > this.#said.clientWidth)
  }

  /** Says so while viewers can't take part in a tool or don't see it, though they are to. */
  #offerPlace(): void {
    const { place } = this.tool
    const { state } = this.desk
    const unseen = state !== undefined && place?.wanted(state) ? place.unseen() : undefined
    setText(this.#mend, unseen?.action ?? '')
    this.desk.allow(this.#mend)
    show(this.#mend, unseen?.action !== undefined)
    const unheard = state !== undefined && this.tool.unheard?.(state)
    const words = [unheard, unseen?.sentence].filter(Boolean).join(' ')
    setText(this.#unseen, words)
    show(this.#unseen, words !== '')
  }

  /** A press can take its own button away, as "Pause" does. The keyboard then stands before those that are there now. */
  #keepFocus(): void {
    this.#leaveEmptyActions()
    if (!this.#pressed || this.desk.busy) return
    const { activeElement, body } = document
    const wentOn = activeElement !== body && activeElement !== this.#pressed
    if (!wentOn && isUsable(this.#pressed)) return
    this.#pressed = undefined
    if (!wentOn) this.#actions.focus({ preventScroll: true })
  }

  /** All buttons may go while the keyboard stands before them, as they do when a giveaway ends. */
  #leaveEmptyActions(): void {
    if (document.activeElement !== this.#actions) return
    if ([...this.#actions.children].some((action) => action.checkVisibility())) return
    this.#body.targets.find(isUsable)?.focus({ preventScroll: true })
  }

  /** Leads somebody here who looks for it, and to its first control as soon as that can be used. */
  reveal(): HTMLElement {
    this.root.scrollIntoView({ block: 'center' })
    this.root.dataset.found = 'true'
    setTimeout(() => delete this.root.dataset.found, OUTLINED_FOR)
    const control = this.#focusControl()
    if (control) return control
    this.#title.tabIndex = -1
    this.#title.focus({ preventScroll: true })
    this.#followUntilKnown(MOST_LOOKS)
    return this.#title
  }

  #focusControl(): HTMLElement | undefined {
    const { targets } = this.#body
    const known = this.desk.state !== undefined
    // What hinders all of them is mended in the settings.
    const control = [...targets, ...(known ? [this.#settings] : [])].find(isUsable)
    control?.focus({ preventScroll: true })
    if (known && targets[0] && targets[0] !== control) {
      this.desk.explain(targets[0], control === this.#settings ? 'waiting' : 'quiet')
    }
    return control
  }

  #followUntilKnown(looks: number): void {
    if (looks === 0 || this.#title.ownerDocument.activeElement !== this.#title) return
    if (this.#focusControl()) return
    setTimeout(() => this.#followUntilKnown(looks - 1), BETWEEN_LOOKS)
  }
}
