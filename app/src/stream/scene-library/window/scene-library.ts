import './scene-library.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  createTabs,
  element,
  setAttribute,
  setFlag,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import { libraryWidgets } from '../../../guide/feature-library/library-cards.ts'
import { canvasBoxOf } from '../../../guide/feature-library/library-item.ts'
import { shownMedia } from '../../overlay-projects/layout-items.ts'
import { clearOverlayProjectCanvas } from '../../overlay-projects/overlay-starters.ts'
import { withProject } from '../../overlay-projects/project-list.ts'
import { normalizeSceneKit } from '../../scenes/scene-kit.ts'
import { matchesQuery } from '../library-entry.ts'
import {
  type CatalogueTab,
  catalogue,
  filterSceneLibrary,
  type LibraryView,
  sceneLibraryChips,
  sceneLibraryNouns,
  sceneLibraryTabs,
} from '../library-search.ts'
import { type CardHost, createLibraryCard, type DrawnCard, type LibraryCard } from './library-card.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { addStarterPieces, effectCard, mediaCards, pieceCard, widgetCard } from './scene-cards.ts'
import { showPreviews } from './shown-previews.ts'
import { themeCard } from './theme-cards.ts'

const LONGEST_QUERY = 80
const NOT_LOADED = 'Load your project before you add to it.'
const tabNames = { ...sceneLibraryTabs, media: 'Media' } as const
type LibraryTab = keyof typeof tabNames
const tabs = Object.keys(tabNames) as LibraryTab[]

export interface SceneLibrary {
  readonly root: HTMLElement
  readonly isOpen: boolean
  open(view?: LibraryView, query?: string, entry?: string): void
  close(): void
  /** Shows what the open project has by now. */
  update(): void
}

interface DrawnEntry extends DrawnCard {
  card: LibraryCard
}

/** The one place from which everything joins a scene: found by words, tried on the canvas, and added. */
export function createSceneLibrary(options: SceneLibraryOptions): SceneLibrary {
  const { editing, switches, widgets, tryOn, toggled } = options
  const status = createStatusLine('sceneLibraryStatus')
  const search = element('input', {
    type: 'search',
    id: 'sceneLibrarySearch',
    maxLength: LONGEST_QUERY,
    placeholder: 'Find a look, snow, lights, camera…',
    'aria-label': 'Find anything for your scene',
    oninput: typed,
  })
  const row = createTabs(
    'Kinds of things',
    'sceneLibraryTab',
    tabs.map((id) => ({ id, label: tabNames[id] })),
    (tab) => openView(tab),
  )
  const counts = Object.fromEntries(
    tabs.map((id) => {
      const number = element('span', { class: 'libraryCount', 'aria-hidden': 'true' })
      row.button(id).append(number)
      return [id, number]
    }),
  ) as Record<LibraryTab, HTMLElement>
  const chips = element('div', { class: 'libraryChips', role: 'group', 'aria-label': 'Show only' })
  const count = element('p', { class: 'caption', role: 'status' })
  const manage = createButton('Open Feature Library', 'quiet', () => {
    close()
    options.shell.navigation.openSidebarRoute('feature-library')
  })
  manage.id = 'sceneLibraryManageWidgets'
  const widgetNote = element(
    'p',
    { class: 'help' },
    'Widgets keep their settings in one place. Turn a widget on or off in Feature Library. ',
    manage,
  )
  const starter = element(
    'p',
    { class: 'help' },
    'Lights across the top, presents and a penguin: ',
    createButton('Start from QIV starter', 'quiet', startKit),
  )
  const grid = element('div', { class: 'libraryGrid' })
  const blank = createButton('Clear this canvas', 'quiet', clearCanvas, {
    id: 'sceneLibraryClear',
    title: 'Starts from a blank canvas. Your media and each widget’s settings are kept.',
  })
  const scroller = element('div', { id: 'sceneLibraryScroll', tabIndex: -1 }, widgetNote, starter, grid, blank)
  const root = element(
    'section',
    { id: 'sceneLibrary', class: 'card sceneLibrary', 'aria-label': 'Add to scene', hidden: true },
    element(
      'div',
      { class: 'librarySearch' },
      search,
      createButton('Close', 'quiet', () => close()),
    ),
    row.root,
    chips,
    status.root,
    scroller,
  )
  const previews = showPreviews(scroller)
  let view: LibraryView = 'themes'
  let chip = 'all'
  /** Where an emptied search leads back to. */
  let before: LibraryView | undefined
  let drawn: DrawnEntry[] = []
  let tried: DrawnEntry | undefined
  let busy = false
  /** Rises with every opening, so that a late answer doesn't close a library that was opened anew. */
  let openings = 0
  let shown = ''

  const query = () => search.value.trim()
  const isOpen = () => !root.hidden

  /** What a tab has for these words. Each entry makes its card. */
  function entriesOf(tab: LibraryTab, words = '', chipId = 'all'): (() => LibraryCard)[] {
    switch (tab) {
      case 'themes':
        return filterSceneLibrary(catalogue.themes, tab, words, chipId).map((theme) => () => {
          const card: LibraryCard = themeCard(theme, options, () => recolour(card))
          return card
        })
      case 'pieces':
        return filterSceneLibrary(catalogue.pieces, tab, words, chipId).map((piece) => () => pieceCard(piece, options))
      case 'effects':
        return filterSceneLibrary(catalogue.effects, tab, words, chipId).map(
          (effect) => () => effectCard(effect, options),
        )
      case 'widgets':
        return libraryWidgets(words)
          .filter((item) => widgets.find(canvasBoxOf(item)!))
          .map((item) => () => widgetCard(item, options))
      case 'media': {
        const { config } = editing
        const placed = shownMedia(config, config.canvasFormat)
        const missing = config.assets.filter(({ id, sponsor }) => !sponsor && !placed.has(id))
        const entry = { category: '', tags: [], reacts: false }
        return mediaCards(missing, options)
          .filter((card) => matchesQuery({ ...card, ...entry }, words))
          .map((card) => () => card)
      }
    }
  }

  function markTried(next: DrawnEntry | undefined): void {
    tried?.markTried(false)
    next?.markTried(true)
    tried = next
  }

  /** A theme in other colours, also on the canvas if it is tried there. */
  function recolour(card: LibraryCard): void {
    const entry = drawn.find((each) => each.card === card)
    if (!entry) return
    previews.add(entry.place, card.preview)
    const trial = entry === tried ? card.trial?.() : undefined
    if (trial) tryOn.start(trial)
  }

  const hostOf = (card: LibraryCard): CardHost => ({
    tryOn(trial) {
      tryOn.start(trial)
      markTried(drawn.find((entry) => entry.card === card))
      return true
    },
    tryOff: () => tryOn.end(),
    add,
  })

  async function add(card: LibraryCard, button: HTMLButtonElement): Promise<void> {
    if (busy) return
    busy = true
    const opening = openings
    tryOn.end()
    setFlag(button, 'disabled', true)
    setText(button, 'Adding…')
    status.say(`Adding ${card.name}…`)
    let sentence = ''
    try {
      if ((await card.run()) && opening === openings) close()
    } catch (error) {
      sentence = friendlyBridgeError(error, `Could not add ${card.name}. Your project is unchanged.`)
    }
    busy = false
    if (opening !== openings || !isOpen()) return
    status.say(sentence, 'bad')
    setText(button, card.action)
    setFlag(button, 'disabled', false)
  }

  function drawChips(): void {
    const own = view in catalogue ? sceneLibraryChips[view as CatalogueTab] : []
    const all = { id: 'all', label: 'All', tip: 'Show everything in this tab.' }
    const buttons = (own.length > 0 ? [all, ...own] : []).map(({ id, label, tip }) => {
      const choose = () => {
        chip = id
        draw()
        chips.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus()
      }
      return element('button', {
        ...{ class: 'libraryChip', text: label, title: tip, onclick: choose },
        ...{ 'data-chip': id, 'aria-pressed': String(id === chip) },
      })
    })
    chips.replaceChildren(...buttons, count)
  }

  function emptyWords(): string {
    const about = query() ? ` “${query()}”` : ''
    if (view === 'all') return `Nothing matches${about}. Try snow, lights or camera.`
    const filtered = chip !== 'all'
    const noun = sceneLibraryNouns[view][1]
    return `No ${noun} match${about}${filtered ? ' with this filter' : ''}. Try another word${filtered ? ', or choose All' : ''}.`
  }

  function createList(cards: readonly LibraryCard[]): HTMLElement {
    const entries = cards.map((card) => ({ ...createLibraryCard(card, hostOf(card)), card }))
    drawn.push(...entries)
    return element('ul', { class: 'libraryCards' }, ...entries.map((entry) => entry.root))
  }

  const numbered = (number: number, view: LibraryView) => `${number} ${sceneLibraryNouns[view][number === 1 ? 0 : 1]}`

  /** Answers how to give the focus back once the cards are drawn anew, if one of them has it. */
  function heldFocus(): (() => void) | undefined {
    const focused = document.activeElement
    const held = drawn.find((entry) => entry.root.contains(focused))
    if (!focused || !held) return undefined
    const label = focused.getAttribute('aria-label')
    return () => {
      const entry = drawn.find(({ card }) => card.id === held.card.id && card.view === held.card.view)
      const controls = [...(entry?.root.querySelectorAll<HTMLElement>('button:enabled, input:enabled') ?? [])]
      const same = controls.find((control) => label && control.getAttribute('aria-label') === label)
      ;(same ?? controls[0] ?? search).focus({ preventScroll: true })
    }
  }

  function draw(): void {
    const giveFocusBack = heldFocus()
    tryOn.end()
    previews.clear()
    drawn = []
    const words = query()
    row.choose(view === 'all' ? undefined : view)
    drawChips()
    show(widgetNote, view === 'widgets')
    show(starter, view === 'pieces' && !normalizeSceneKit(editing.layout.sceneKit)?.pieces.length)
    show(blank, view !== 'all')
    const groups = (view === 'all' ? tabs : [view]).map((tab) => ({
      tab,
      cards: entriesOf(tab, words, chip).map((create) => create()),
    }))
    const found = groups.flatMap(({ cards }) => cards)
    if (!editing.ready) for (const card of found) card.disabled ??= NOT_LOADED
    setText(count, `${numbered(found.length, view)}${words && ` matching “${words}”`}`)
    const lists = groups.flatMap(({ tab, cards }) => {
      if (cards.length === 0) return []
      const heading = element('h4', { text: `${tabNames[tab]} · ${numbered(cards.length, tab)}` })
      return view === 'all' ? [heading, createList(cards)] : [createList(cards)]
    })
    const none = element('p', { id: 'sceneLibraryEmpty', class: 'help', text: emptyWords() })
    grid.replaceChildren(...(lists.length > 0 ? lists : [none]))
    for (const { place, card } of drawn) previews.add(place, card.preview)
    for (const tab of tabs) setText(counts[tab], String(entriesOf(tab).length))
    giveFocusBack?.()
    shown = stateOfProject()
  }

  /** What the cards say of the open project. */
  function stateOfProject(): string {
    const { layout, assets, config } = editing
    const { design, sceneKit, widgets: boxes, hiddenWidgetIds } = layout
    const media = assets.map(({ id, name, visible }) => [id, name, visible])
    const states = switches.list.map(({ id, enabled }) => [id, enabled])
    return JSON.stringify([
      editing.ready,
      config.canvasFormat,
      design,
      sceneKit,
      boxes.length,
      hiddenWidgetIds,
      media,
      states,
    ])
  }

  function typed(): void {
    if (query() && view !== 'all') {
      before = view
      view = 'all'
      chip = 'all'
    } else if (!query() && before) {
      view = before
      before = undefined
    }
    draw()
  }

  function openView(next: LibraryView): void {
    view = next
    chip = 'all'
    before = undefined
    status.say('')
    scroller.scrollTop = 0
    draw()
    // What was switched elsewhere, such as on the control center's page.
    if (next === 'widgets') void switches.read().catch(() => {})
  }

  function close(): void {
    if (!isOpen()) return
    openings += 1
    tryOn.end()
    previews.clear()
    drawn = []
    grid.replaceChildren()
    show(root, false)
    toggled(false)
  }

  /** Pieces that only a newer release knows stay. */
  function startKit(): void {
    if (!addStarterPieces(editing)) return
    options.added('Three pieces are in your scene. Click one to change it.')
    close()
  }

  /** The other format, and everything that runs, go on. */
  function clearCanvas(): void {
    const { project } = editing
    const cleared = clearOverlayProjectCanvas(project, project.canvasFormat)
    if (!editing.changeAll((config) => withProject(config, cleared))) return
    options.added('The canvas is blank now. Add only what you need.')
    close()
  }

  tryOn.onChange(() => {
    if (!tryOn.trial) markTried(undefined)
  })
  switches.onChange(update)

  function update(): void {
    if (isOpen() && !busy && stateOfProject() !== shown) draw()
  }

  return {
    root,
    get isOpen() {
      return isOpen()
    },
    open(start = 'themes', words = '', entry = '') {
      openings += 1
      setValue(search, words.slice(0, LONGEST_QUERY))
      const searches = query() !== ''
      if (!isOpen()) {
        show(root, true)
        toggled(true)
      }
      openView(searches ? 'all' : start)
      before = searches && start !== 'all' ? start : undefined
      const wanted = drawn.find(({ card }) => card.id === entry)
      if (wanted) {
        setAttribute(wanted.root, 'data-found', 'true')
        wanted.root.scrollIntoView({ block: 'nearest' })
      }
      ;(wanted?.focus ?? search).focus({ preventScroll: true })
    },
    close,
    update,
  }
}
