/*
 * Shows the library through one dialog element, either as a page in a given place or as a modal
 * over whatever page is open. `show` and `showPage` settle which it is, and `#open` then resets
 * search and filter and ends in `#draw`, which brings title, cards, groups and notices in line
 * with creator, switches and project. Cards are built at the first opening and kept. Before a
 * click acts, the present creator is compared with `#drawnFor`, and for adding also the project
 * with `#placement`, so it can't land on something the creator has not seen.
 */
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { createWidgetModuleControl } from '../../../base/feature-switches/window/index.ts'
import {
  createButton,
  createEmptyState,
  createStatusLine,
  element,
  setAttribute,
  setClass,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import { hiddenFeatureIds, saveFeatureMenu } from '../feature-menu.ts'
import { type LibraryCategory, libraryCards } from '../library-cards.ts'
import { type LibraryItem, libraryKinds } from '../library-item.ts'
import { type ArcadeGroup, ArcadeWindow } from './arcade-window.ts'
import { createLibraryCard, type LibraryCard } from './library-card.ts'
import { createLibraryPicture } from './widget-picture.ts'

export interface LibraryHost {
  tools: StudioTools
  storage: PageStorage
  /** Leads to where an item is set up. */
  open(item: LibraryItem): void
  /** Puts a widget on the open project. */
  addWidget(item: LibraryItem): void
  /** The creator's menu has changed. */
  refreshMenu(): void
  /** What stands under the cards while the library is a page. */
  groups(): Iterable<HTMLElement>
  /**
   * Read once, when the dialog is built.
   */
  arcade: ArcadeGroup | undefined
}

const LONGEST_SEARCH = 120
const PRIVATE = 'Private sample previews never send to your stream.'
const CHANGED = 'Your account or access changed. Review the refreshed library.'
const NOT_SAVED = 'Could not save the menu preference. Your previous menu is unchanged.'

const filterNames: Readonly<Record<LibraryCategory, string>> = {
  All: 'All',
  Widgets: 'Widgets',
  Features: 'Features',
  'Design Packs': 'Design packs',
}

/** Everything that there is, as a page of the window and as a dialog over the one from which a widget is added. */
export class LibraryDialog {
  readonly root: HTMLDialogElement
  readonly #host: LibraryHost
  readonly #title = element('h2', { id: 'featureLibraryTitle' })
  readonly #search = element('input', {
    type: 'search',
    placeholder: 'Search widgets and features',
    maxLength: LONGEST_SEARCH,
    'aria-label': 'Search the library',
  })
  readonly #filters: HTMLButtonElement[]
  readonly #feedback = createStatusLine()
  readonly #connection: HTMLElement
  readonly #items = element('div', { id: 'featureLibraryItems' })
  readonly #nothing = createEmptyState('Nothing matches', 'Try another word, or choose All.')
  readonly #arcade: ArcadeWindow | undefined
  readonly #close = createButton('Close', 'quiet', () => this.close())
  /**
   * Empty until the library first opens, then kept for good; the filters only hide and show.
   */
  #cards: LibraryCard[] = []
  #category: LibraryCategory = 'All'
  #adding = false
  /** The project and format that the creator was asked about. */
  #placement = ''
  /**
   * The creator of the last draw. It is emptied at each opening, so that the switches are
   * refreshed again.
   */
  #drawnFor = ''

  constructor(host: LibraryHost) {
    this.#host = host
    const categories: LibraryCategory[] = ['All', ...libraryKinds]
    this.#filters = categories.map((category) =>
      createButton(filterNames[category], 'quiet', () => this.#choose(category), { 'data-kind': category }),
    )
    // Goes through `#leave`, so a modal library doesn't stay on top of the page it leads to.
    const connect = createButton('Open Connection Center', 'primary', () => this.#leave(() => this.#connect()), {
      id: 'featureLibraryConnect',
    })
    this.#connection = createEmptyState(
      'Connect this computer to use these',
      'Then every widget has its switch here, and can be added to your project.',
      connect,
    )
    this.#connection.id = 'featureLibraryConnection'
    this.#search.addEventListener('input', () => this.#draw())
    this.root = element(
      'dialog',
      { id: 'featureLibrary', class: 'featureLibrary', 'aria-labelledby': this.#title.id },
      element(
        'header',
        { class: 'libraryTop' },
        this.#title,
        element(
          'div',
          { id: 'featureLibraryFilters', class: 'filters', role: 'group', 'aria-label': 'Show' },
          ...this.#filters,
        ),
        this.#search,
        this.#close,
      ),
      this.#feedback.root,
      this.#connection,
      this.#items,
      this.#nothing,
    )
    // The games get `#leave` as well: what they open must not end up behind the arcade or the
    // library.
    this.#arcade = host.arcade && new ArcadeWindow(host.arcade, (action) => this.#leave(action))
    if (this.#arcade) this.root.append(this.#arcade.entry, this.#arcade.dialog)
    this.root.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape') return
      // The topmost window goes first: the arcade if it is open, then the library if it lies over
      // a page. As a page the library has nothing to close, and the key passes on untouched.
      const top = this.#arcade?.dialog.open ? this.#arcade : this.#isModal ? this : undefined
      if (!top) return
      // Keeps the browser from closing a dialog on its own for the same key, which could take two
      // away at one press.
      event.preventDefault()
      // Nothing further out should act on a press that has already closed something.
      event.stopPropagation()
      top.close()
    })
  }

  /** Over the page that is open. */
  show(category: LibraryCategory = 'All', mode: 'configure' | 'add' = 'configure', query = ''): void {
    // `showModal` throws on a dialog that is open without being modal, so the page form is closed
    // first. This has to come before `#fit`, which changes what `#isModal` answers.
    if (this.root.open && !this.#isModal) this.root.close()
    // Inside its page the dialog would be hidden together with it, so it moves to the body.
    if (this.root.parentElement !== document.body) document.body.append(this.root)
    this.#fit(false)
    this.#open(category, mode === 'add', query)
    // A library that already lies over the page stays open and has only its contents changed.
    if (!this.root.open) this.root.showModal()
    this.root.scrollTop = 0
    this.#search.focus({ preventScroll: true })
  }

  /** As the page itself, in the given place. The focus stays where it was. */
  showPage(place: HTMLElement, category: LibraryCategory = 'All'): void {
    // Before `#fit(true)`, after which an open dialog no longer counts as modal.
    if (this.#isModal) this.root.close()
    if (this.root.parentElement !== place) place.append(this.root)
    this.#fit(true)
    this.#open(category, false, '')
    // Already there as a page: nothing opens, so no focus moves.
    if (this.root.open) return
    // Opening a dialog moves the focus into it. What had it before gets it back, and if that was
    // nothing, the focus is dropped.
    const focused = document.activeElement as HTMLElement | null
    this.root.show()
    if (focused && focused !== document.body && focused.isConnected) focused.focus({ preventScroll: true })
    else (document.activeElement as HTMLElement | null)?.blur()
  }

  close(): void {
    this.root.close()
  }

  /** Takes in what has changed around it: the creator, a switch, the open project. */
  refresh(): void {
    // A library that is closed or out of sight is not redrawn; either way of showing it draws
    // anew.
    if (this.root.open && this.root.checkVisibility()) this.#draw()
  }

  /**
   * The class is the only record of the form the library has, and `#fit` the only place that sets
   * it.
   */
  get #isPage(): boolean {
    return this.root.classList.contains('featureLibraryInline')
  }

  get #isModal(): boolean {
    return this.root.open && !this.#isPage
  }

  get #creator(): string {
    const { status } = this.#host.tools.shell
    return status.connected ? status.creator : ''
  }

  /**
   * Project and format together, so a change of either asks the creator again.
   */
  get #currentPlacement(): string {
    const { id, canvasFormat } = this.#host.tools.editing.project
    return `${id} ${canvasFormat}`
  }

  #connect(): void {
    this.#host.tools.shell.navigation.openSidebarRoute('connections')
  }

  #fit(inline: boolean): void {
    setClass(this.root, 'featureLibraryInline', inline)
    show(this.#close, !inline)
  }

  #open(category: LibraryCategory, adding: boolean, query: string): void {
    this.#adding = adding
    this.#placement = this.#currentPlacement
    // `maxLength` limits typing but not a value set by script, so a query of 200 characters is cut
    // to its first 120 here.
    setValue(this.#search, query.slice(0, LONGEST_SEARCH))
    this.#feedback.say(PRIVATE)
    // Built for every item whatever the category, since `#draw` picks from these cards when the
    // filter changes.
    if (this.#cards.length === 0) this.#cards = libraryCards('All', '').map((item) => this.#createCard(item))
    this.#items.replaceChildren(...this.#cards.map(({ root }) => root))
    // Must come before `#choose`, whose draw then asks each switch for its present state.
    this.#drawnFor = ''
    this.#choose(category)
  }

  #choose(category: LibraryCategory): void {
    this.#category = category
    for (const filter of this.#filters) {
      setAttribute(filter, 'aria-pressed', String(filter.dataset.kind === category))
    }
    this.#draw()
  }

  #draw(): void {
    const creator = this.#creator
    // Asked only when the creator is new since the last draw. This runs at every keystroke and
    // every change of a switch, and a refresh can bring about such a change itself, so asking each
    // time could go round without end.
    if (creator && creator !== this.#drawnFor) for (const { control } of this.#cards) control?.refresh()
    this.#drawnFor = creator
    const { switches, editing } = this.#host.tools
    setText(this.#title, this.#adding ? `Add widget to ${editing.project.name}` : 'Feature Library')
    show(this.#connection, creator === '')
    const found = new Set(libraryCards(this.#category, this.#search.value).map(({ id }) => id))
    const hidden = hiddenFeatureIds(this.#host.storage, creator)
    for (const { root, item, picture, update } of this.#cards) {
      show(root, found.has(item.id))
      const known = switches.list.find(({ id }) => id === item.moduleId)
      // An item without a module counts as on. One whose module is not in the list yet gives
      // undefined, which the card treats as not known.
      update({ paired: creator !== '', enabled: item.moduleId ? known?.enabled : true, hidden, adding: this.#adding })
      // Pictures of cards that the search or filter has hidden are left as they are.
      if (found.has(item.id)) picture.update()
    }
    const groupFound = this.#searchGroups()
    const arcadeFound = this.#arcade?.find(this.#search.value) ?? false
    // The notice needs all three to come up empty: a search that finds only the arcade leaves it
    // hidden.
    show(this.#nothing, found.size === 0 && !groupFound && !arcadeFound)
  }

  /** Whether the search has found a group under the cards; without a search, all of them are there. */
  #searchGroups(): boolean {
    // Over another page the groups are not part of the library, so they are searched for nothing,
    // which every text contains, and any earlier mark is taken off.
    const words = this.#isPage ? this.#search.value.trim().toLowerCase() : ''
    let anyFound = false
    for (const group of this.#host.groups()) {
      const found = `${group.dataset.findBy} ${group.textContent}`.toLowerCase().includes(words)
      setClass(group, 'notFound', !found)
      // Without words every group matches, but that must not count as a find.
      anyFound ||= found && words !== ''
    }
    return anyFound
  }

  #createCard(item: LibraryItem): LibraryCard {
    const { tools } = this.#host
    const { shell, switches, editing } = tools
    // An item without a module gets no control, and its card no switch.
    const control =
      item.moduleId &&
      createWidgetModuleControl(item.moduleId, {
        switches,
        confirmInApp: shell.frame.confirmInApp,
        connect: () => this.#connect(),
      })
    return createLibraryCard(item, createLibraryPicture(item, shell, editing), control, {
      // Checked before leaving, so that after a change of creator the library stays open and can
      // say so.
      open: (wanted) => this.#asDrawn() && this.#leave(() => this.#host.open(wanted)),
      addWidget: (wanted) => this.#addWidget(wanted),
      setInMenu: (wanted, shown) => this.#setInMenu(wanted, shown),
    })
  }

  /** False when another creator has taken over since the cards were drawn. */
  #asDrawn(): boolean {
    // Having no creator also counts as a change, even if the cards were drawn that way.
    const same = this.#creator !== '' && this.#creator === this.#drawnFor
    if (!same) {
      this.#feedback.say(CHANGED)
      // Draws for the present creator, so that the next click can go through.
      this.#draw()
    }
    return same
  }

  /** Another project may have been opened since the creator chose: they are asked once more. */
  #addWidget(item: LibraryItem): void {
    if (!this.#asDrawn()) return
    if (this.#placement !== this.#currentPlacement) {
      // Taken over now, so that a second click on the same project adds the widget.
      this.#placement = this.#currentPlacement
      const { name } = this.#host.tools.editing.project
      this.#feedback.say(
        `The selected project changed to ${name}. Review it, then choose Add to project again.`,
        'waiting',
      )
      // In add mode the title names the project and has to follow the change.
      this.#draw()
      return
    }
    this.#leave(() => this.#host.addWidget(item))
  }

  #setInMenu(item: LibraryItem, shown: boolean): void {
    // After a change of creator nothing is saved: the press was meant for the other one's menu,
    // and the buttons are redrawn first.
    if (this.#creator !== this.#drawnFor) {
      this.#draw()
      return
    }
    try {
      // A failed save throws, so neither the menu is refreshed nor success reported.
      saveFeatureMenu(this.#host.storage, this.#creator, item.id, shown)
      this.#host.refreshMenu()
      this.#feedback.say(`${item.name} is now ${shown ? 'shown in' : 'hidden from'} your menu.`)
    } catch {
      this.#feedback.say(NOT_SAVED, 'bad')
    }
    // Also after a failure, so that the buttons show what is really stored.
    this.#draw()
  }

  /**
   * Closes whatever lies over the window before leading on. A library shown as a page stays open,
   * as it covers nothing.
   */
  #leave(action: () => void): void {
    this.#arcade?.close()
    if (this.#isModal) this.close()
    // Comes last because closing a modal hands the focus back to where it was, which would undo a
    // focus set by the action.
    action()
  }
}
