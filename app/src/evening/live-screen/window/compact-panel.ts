/*
 * Builds the narrow panel and the empty hosts into which the Live screen's own nodes are lent
 * while it is shown. The constructor lays out the hosts, some in the panel and some in the tools,
 * which lie over the chat. Opening the tools unhides them, measures the room between what is above
 * and the chat's composer, and hands position and height to the stylesheet as custom properties. A
 * resize of the panel or the chat measures again, and Escape closes the tools.
 */
import {
  createButton,
  createFadingLine,
  element,
  setAttribute,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { LivePlace } from '../live-places.ts'

export interface CompactDeeds {
  leave(): void
  openStreamDetails(): void
  endSession(): void
}

const GAP = 6
const LEAST_HEIGHT = 220

/** The whole window while it stands beside a game: who speaks, who watches, and the chat. Tools open over the chat. */
export class CompactPanel {
  readonly root: HTMLElement
  /** Where each part of the Live screen stands meanwhile. */
  readonly hosts: Partial<Record<LivePlace, HTMLElement>>
  /** For the header's line: without it, a chat that is lost would look like one in which nobody writes. */
  readonly lines = element('div', { class: 'compactHost' })
  readonly #header: HTMLElement
  readonly #title = element('h2', { class: 'srOnly', text: 'Live Mode', tabIndex: -1 })
  readonly #speech = element('div', { class: 'compactSpeech', role: 'group', 'aria-label': 'Chat speech controls' })
  readonly #viewers = element('div')
  readonly #chat = element('div', { id: 'compactChat' })
  readonly #feedback = createFadingLine('compactFeedback')
  /**
   * The click handler looks up `this` only when it runs, so it may stand here before the
   * constructor has assigned `#tools`.
   */
  readonly #toolsButton = createButton('Tools', 'secondary', () => this.toggleTools(), {
    class: 'secondary hurried',
    'aria-haspopup': 'dialog',
    'aria-expanded': 'false',
    'aria-controls': 'compactTools',
  })
  readonly #toolsTitle = element('h3', { id: 'compactToolsTitle', text: 'Tools', tabIndex: -1 })
  readonly #health = element('p', { class: 'help' })
  readonly #tools: HTMLElement
  readonly #end: HTMLElement

  constructor({ leave, openStreamDetails, endSession }: CompactDeeds) {
    const host = () => element('div', { class: 'compactHost' })
    // `host` runs nine times, giving each name a div of its own. The length must match the number
    // of names: a tenth name would be undefined, and the `!` marks below would hide that from the
    // type checker.
    const [voice, update, counters, earned, tools, clear, names, clips, clipNews] = Array.from({ length: 9 }, host)
    // Only places listed here are moved into the panel. `viewers` and `chat` use fields instead of
    // plain hosts, because `#placeTools` measures them.
    this.hosts = {
      'speech-pause': voice!,
      'required-update': update!,
      counters: counters!,
      'earned-giveaways': earned!,
      viewers: this.#viewers,
      chat: this.#chat,
      tools: tools!,
      'clear-chat': clear!,
      'sender-names': names!,
      clips: clips!,
      'clip-news': clipNews!,
    }
    this.#speech.append(voice!, this.#toolsButton)
    this.#header = element(
      'header',
      { class: 'compactHeader' },
      this.#title,
      this.#speech,
      createButton('Full app ↗', 'quiet', leave, { title: 'Open the full app without ending your assistant' }),
    )
    this.#end = element('footer', { hidden: true }, createButton('End Assistant', 'secondary', endSession))
    this.#tools = element(
      'div',
      { id: 'compactTools', role: 'dialog', 'aria-labelledby': this.#toolsTitle.id, hidden: true },
      element(
        'header',
        { class: 'compactToolsHead' },
        element('div', {}, element('p', { class: 'eyebrow', text: 'QIV TAVRIN' }), this.#toolsTitle, this.#health),
        createButton('Close', 'quiet', () => this.closeTools()),
      ),
      tools,
      element(
        'div',
        { class: 'compactMore', role: 'group', 'aria-label': 'Chat and stream' },
        clips,
        clear,
        createButton('Stream details', 'secondary', openStreamDetails, { title: 'Stream title and game' }),
        names,
        clipNews,
      ),
      this.#end,
    )
    this.root = element(
      'section',
      { id: 'compactLivePanel', hidden: true },
      this.#header,
      this.lines,
      update,
      counters,
      earned,
      this.#viewers,
      this.#chat,
      this.#feedback.root,
      this.#tools,
    )
    // A click beside a button, or on one that is disabled while its action runs, leaves nothing in the tools focused.
    document.addEventListener('keydown', (event) => {
      // An Escape that something else has already used, such as a control inside the tools, must
      // not close them as well.
      if (event.key !== 'Escape' || this.#tools.hidden || event.defaultPrevented) return
      // A modal dialog lies above the tools, so the key belongs to it first.
      if (document.querySelector('dialog:modal')) return
      event.preventDefault()
      this.closeTools()
    })
    // The chat makes room for what has to be told above it.
    const observer = new ResizeObserver(() => this.#placeTools())
    // The root changes with the window, the chat also when a notice above it takes some of its
    // height. While the tools are hidden, `#placeTools` returns at once.
    for (const part of [this.root, this.#chat]) observer.observe(part)
  }

  addSpeechButton(button: HTMLButtonElement): void {
    // Each button goes directly before Tools, so buttons keep the order in which they were added
    // and Tools stays last.
    this.#toolsButton.before(button)
  }

  set health(sentence: string) {
    setText(this.#health, sentence)
  }

  /** The assistant can be ended. The chat offers its start while nothing is read. */
  set running(running: boolean) {
    show(this.#end, running)
  }

  say(sentence: string): void {
    this.#feedback.say(sentence)
  }

  /**
   * Clears the last message, so that an old one doesn't greet the next visit. The root is unhidden
   * before the title is focused, since a hidden element can't take focus.
   */
  show(shown: boolean): void {
    this.say('')
    show(this.root, shown)
    document.body.classList.toggle('compactLive', shown)
    if (shown) this.#title.focus()
  }

  toggleTools(): void {
    if (this.#tools.hidden) this.openTools()
    else this.closeTools()
  }

  /**
   * The tools are unhidden before they are placed and focused: `#placeTools` does nothing while
   * they are hidden. With `focus` false the keyboard focus stays where it was.
   */
  openTools(focus = true): void {
    show(this.#tools, true)
    setAttribute(this.#toolsButton, 'aria-expanded', 'true')
    this.#placeTools()
    if (!focus) return
    const tab = this.#tools.querySelector<HTMLElement>('[role=tab][aria-selected=true]')
    // A selected tab may itself be hidden; then the heading is focused, which its `tabIndex` of -1
    // allows.
    const target = tab?.checkVisibility() ? tab : this.#toolsTitle
    target.focus({ preventScroll: true })
  }

  /**
   * Tools that are already closed return early, so focus isn't pulled to the button. Leaving the
   * narrow view passes false, as the button is about to be hidden with the panel.
   */
  closeTools(focus = true): void {
    if (this.#tools.hidden) return
    show(this.#tools, false)
    setAttribute(this.#toolsButton, 'aria-expanded', 'false')
    if (focus) this.#toolsButton.focus()
  }

  /** Between the viewers and the creator's own line, so that both stay in reach. */
  #placeTools(): void {
    if (this.#tools.hidden) return
    const { top, height } = this.root.getBoundingClientRect()
    const viewers = this.#viewers.getBoundingClientRect()
    // A viewers' row without height has nothing to show, so the tools start below the header
    // instead.
    const above = viewers.height > 0 ? viewers : this.#header.getBoundingClientRect()
    const composer = this.#chat.querySelector('#chatComposer')?.getBoundingClientRect()
    const start = above.bottom - top + GAP
    // With the panel at top 0 and 800 high, viewers ending at 90 and a composer at 740, the start
    // is 96, the end 734 and the height 638. Without a visible composer the end is 788 and the
    // height 692.
    const end = composer?.height ? composer.top - top - GAP : height - 2 * GAP
    this.#tools.style.setProperty('--compact-tools-top', `${Math.round(start)}px`)
    // In a low window the minimum of 220 wins over the measured gap, so the tools may then reach
    // past `end`.
    this.#tools.style.setProperty('--compact-tools-max', `${Math.max(LEAST_HEIGHT, Math.round(end - start))}px`)
  }
}
