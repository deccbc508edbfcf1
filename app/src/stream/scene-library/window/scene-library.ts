/*
 * Runs the library panel: it keeps the search, draws the matching cards and adds the chosen one.
 * Typing, a tab or a chip changes the query, and `#draw` then rebuilds chips, cards and numbers
 * from the query and the open project. `update` draws again when the project's state differs from
 * the one last drawn, but not while something is being added. Adding ends the trial on the canvas,
 * runs the card and closes the library on success. A count of openings and closings ties each slow
 * answer to the opening it belongs to.
 */
import './scene-library.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { element, setAttribute, setFlag, setText, setValue, show } from '../../../base/page-tools/window/index.ts'
import { clearOverlayProjectCanvas } from '../../overlay-projects/overlay-starters.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { normalizeSceneKit } from '../../scenes/scene-kit.ts'
import { LibraryQuery } from '../library-query.ts'
import {
  type CatalogueTab,
  catalogue,
  type LibraryView,
  sceneLibraryChips,
  sceneLibraryNouns,
} from '../library-search.ts'
import type { LibraryCard } from './library-card.ts'
import { libraryEntries, tabNames } from './library-entries.ts'
import { createLibraryFrame, tabs } from './library-frame.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { notReady } from './save-design.ts'
import { addStarterPieces } from './scene-cards.ts'
import { ShownCards } from './shown-cards.ts'

const NOT_LOADED = 'Load your project before you add to it.'
const all = { id: 'all', label: 'All', tip: 'Show everything in this tab.' }

/**
 * The noun list holds the singular first and the plural second. Just 1 takes the singular, so 0 is
 * worded like 2.
 */
function numbered(number: number, view: LibraryView): string {
  return `${number} ${sceneLibraryNouns[view][number === 1 ? 0 : 1]}`
}

function nothingFound({ view, words, chip }: LibraryQuery): string {
  // Empty words stay empty here, so the sentence closes without a pair of bare quotation marks.
  const about = words && ` “${words}”`
  if (view === 'all') return `Nothing matches${about}. Try snow, lights or camera.`
  const filtered = chip !== 'all'
  const noun = sceneLibraryNouns[view][1]
  return `No ${noun} match${about}${filtered ? ' with this filter' : ''}. Try another word${filtered ? ', or choose All' : ''}.`
}

/** What the cards say of the open project. */
function stateOfProject({ editing, switches }: SceneLibraryOptions): string {
  // Made to be compared as text, so whatever a card shows of the project has to be in here, or the
  // card isn't refreshed. Of the widgets just the number counts: moving one causes no redraw,
  // adding one does. The design and the scene kit go in whole.
  const { layout, assets, config, ready } = editing
  const { design, sceneKit, widgets, hiddenWidgetIds } = layout
  const media = assets.map(({ id, name, visible }) => [id, name, visible])
  const states = switches.list.map(({ id, enabled }) => [id, enabled])
  return JSON.stringify([
    ...[ready, config.canvasFormat, design, sceneKit],
    ...[widgets.length, hiddenWidgetIds, media, states],
  ])
}

/** The one place from which everything joins a scene: found by words, tried on the canvas, and added. */
export class SceneLibrary {
  readonly root: HTMLElement
  readonly #options: SceneLibraryOptions
  readonly #query = new LibraryQuery()
  readonly #frame: ReturnType<typeof createLibraryFrame>
  readonly #cards: ShownCards
  readonly #count = element('p', { class: 'caption', role: 'status' })
  /**
   * True while a card's `run` is under way. It holds back a second add, and also `update`, which
   * would otherwise replace the button that reads "Adding…".
   */
  #busy = false
  /** Rises with every opening, so that a late answer doesn't close a library that was opened anew. */
  #openings = 0
  /**
   * The state of the project at the last draw, as `stateOfProject` wrote it.
   */
  #shown = ''

  constructor(options: SceneLibraryOptions) {
    this.#options = options
    this.#frame = createLibraryFrame({
      typed: () => {
        this.#query.type(this.#frame.search.value.trim())
        this.#draw()
      },
      openView: (view) => {
        this.#query.choose(view)
        this.#drawView()
      },
      openFeatureLibrary: () => {
        this.close()
        void options.libraryAsked.tell()
      },
      addStarter: () => this.#addStarter(),
      clearCanvas: () => void this.#clearCanvas(),
      close: () => this.close(),
    })
    const { root, scroller } = this.#frame
    this.root = root
    this.#cards = new ShownCards({
      scroller,
      tryOn: options.tryOn,
      add: (card, button) => void this.#add(card, button),
    })
    this.#frame.hold(this.#cards.root)
    // Switches can arrive after the cards were drawn, which turns "Checking" into on or off.
    // `update` ignores the news while the library is closed.
    options.switches.onChange(() => this.update())
  }

  get isOpen(): boolean {
    return !this.root.hidden
  }

  open(start: LibraryView = 'themes', words = '', entry = ''): void {
    const { search } = this.#frame
    this.#openings += 1
    // The browser holds typing to `maxLength` but not a value set by code, so the words are cut
    // here. The query then reads them back from the field, so both hold the same text.
    setValue(search, words.slice(0, search.maxLength))
    // The library can be asked to open while it is open. It then changes its view and words
    // without telling `toggled` a second time.
    if (!this.isOpen) {
      show(this.root, true)
      this.#options.toggled(true)
    }
    this.#query.open(start, search.value.trim())
    this.#drawView()
    // Cards can be found just after `#drawView` has drawn them. If the entry isn't among them, the
    // focus goes to the search field.
    const wanted = this.#cards.find(entry)
    if (wanted) {
      setAttribute(wanted.root, 'data-found', 'true')
      wanted.root.scrollIntoView({ block: 'nearest' })
    }
    ;(wanted?.focus ?? search).focus({ preventScroll: true })
  }

  close(): void {
    if (!this.isOpen) return
    // Closing counts as well, so an add that was started before finds another number even if the
    // library isn't opened again.
    this.#openings += 1
    // Also ends a trial, so the canvas doesn't go on wearing a card that is gone.
    this.#cards.clear()
    show(this.root, false)
    this.#options.toggled(false)
  }

  /** Shows what the open project has by now. */
  update(): void {
    if (this.isOpen && !this.#busy && stateOfProject(this.#options) !== this.#shown) this.#draw()
  }

  #drawView(): void {
    const { status, scroller } = this.#frame
    status.say('')
    scroller.scrollTop = 0
    this.#draw()
    // What was switched elsewhere, such as on the control center's page.
    if (this.#query.view === 'widgets') void this.#options.switches.read().catch(() => {})
  }

  #draw(): void {
    const { editing } = this.#options
    const { view, words, chip } = this.#query
    // Has to be asked before the cards are replaced, as the focused element is lost with them. The
    // function it answers is called once the new cards stand.
    const giveFocusBack = this.#cards.heldFocus(this.#frame.search)
    this.#drawChips()
    this.#frame.showView(view, Boolean(normalizeSceneKit(editing.layout.sceneKit)?.pieces.length))
    const recolour = (card: LibraryCard) => this.#cards.recolour(card)
    // The "all" view draws one group for each tab, with a heading and its number; another view is
    // a single group without a heading.
    const groups = (view === 'all' ? tabs : [view]).map((tab) => {
      const cards = libraryEntries(this.#options, tab, recolour, words, chip).map((create) => create())
      return { cards, ...(view === 'all' && { heading: `${tabNames[tab]} · ${numbered(cards.length, tab)}` }) }
    })
    const found = groups.flatMap(({ cards }) => cards)
    // Blocks the cards while the project isn't loaded. `??=` keeps a reason that a card already
    // has, and this must happen before the cards are drawn below.
    if (!editing.ready) for (const card of found) card.disabled ??= notReady[card.view] ?? NOT_LOADED
    setText(this.#count, `${numbered(found.length, view)}${words && ` matching “${words}”`}`)
    this.#cards.draw(groups, element('p', { id: 'sceneLibraryEmpty', class: 'help', text: nothingFound(this.#query) }))
    // Counts without words and chip, so the numbers on the tabs tell what a tab holds, not what
    // the search found.
    this.#frame.showNumbers((tab) => libraryEntries(this.#options, tab, recolour).length)
    giveFocusBack?.()
    this.#shown = stateOfProject(this.#options)
  }

  #drawChips(): void {
    const { chips } = this.#frame
    const { view, chip } = this.#query
    // A view outside the catalogue has no chips of its own, and then the "All" chip is left out
    // too.
    const own = view in catalogue ? sceneLibraryChips[view as CatalogueTab] : []
    const buttons = (own.length > 0 ? [all, ...own] : []).map(({ id, label, tip }) => {
      const choose = () => {
        this.#query.chip = id
        this.#draw()
        // `#draw` replaces the chips, so the button that was pressed is gone. The focus moves to
        // its successor, which keyboard users would lose otherwise.
        chips.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus()
      }
      return element('button', {
        ...{ class: 'libraryChip', text: label, title: tip, onclick: choose },
        ...{ 'data-chip': id, 'aria-pressed': String(id === chip) },
      })
    })
    chips.replaceChildren(...buttons, this.#count)
  }

  async #add(card: LibraryCard, button: HTMLButtonElement): Promise<void> {
    if (this.#busy) return
    this.#busy = true
    // Remembered to recognise a late answer. Opened as 1, closed as 2 and opened anew as 3: the
    // add that began at 1 no longer matches, so it neither closes the library nor writes into it.
    const opening = this.#openings
    const { status } = this.#frame
    // The trial ends before the card runs, so the real change doesn't start on top of a tried one.
    this.#options.tryOn.end()
    setFlag(button, 'disabled', true)
    setText(button, 'Adding…')
    status.say(`Adding ${card.name}…`)
    let sentence = ''
    try {
      if ((await card.run()) && opening === this.#openings) this.close()
    } catch (error) {
      sentence = friendlyBridgeError(error, `Could not add ${card.name}. Your project is unchanged.`)
    }
    // Set back before the check below, as a late answer has to free the library for the next add,
    // too.
    this.#busy = false
    // A successful add leaves here as well, since `close` has raised the count. What follows is
    // for a card that answered false or failed: its button is usable again, and the status gives
    // the reason if there is one.
    if (opening !== this.#openings || !this.isOpen) return
    status.say(sentence, 'bad')
    setText(button, card.action)
    setFlag(button, 'disabled', false)
  }

  /** Pieces that only a newer release knows stay. */
  #addStarter(): void {
    const { editing, added } = this.#options
    // If the change is refused, nothing is announced and the library stays open.
    if (!addStarterPieces(editing)) return
    added('Three pieces are in your scene. Click one to change it.')
    this.close()
  }

  /** The other format, and everything that runs, go on. */
  async #clearCanvas(): Promise<void> {
    const { editing, replaceDesign, added } = this.#options
    const { name, canvasFormat } = editing.project
    // The library waits for the answer to the question and closes just when the canvas was
    // cleared. The format is taken beforehand, so the question and the change speak of the same
    // one.
    const cleared = await replaceDesign({
      question: `Clear the ${formatNames[canvasFormat]} canvas of “${name}”? Viewers see none of its widgets and pictures from then on. What you count, your camera and your clips go on. “Restore before design change” brings the canvas back.`,
      change: (project) => clearOverlayProjectCanvas(project, canvasFormat),
      refused: 'The canvas was not cleared.',
      done: () => '',
      say: this.#frame.status.say,
    })
    if (!cleared) return
    added('Its widgets and pictures are off the canvas now. Add only what you need.')
    this.close()
  }
}
