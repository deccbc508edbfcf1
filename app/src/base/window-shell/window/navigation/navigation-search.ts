/*
 * Finds pages and stream controls in a modal dialog and opens the one chosen. Typing, a change in
 * the sidebar or a switch of mode leads to draw(), which computes the results, rebuilds the rows
 * if they differ and sets the status; a click or Enter leads to choose(), which checks that the
 * result is still available, closes the dialog and opens it. Both share results, drawn and
 * hurried. While isWhole() is false nothing is computed, and an Enter is kept until the first full
 * draw.
 */
import './navigation-search.css'
import { createButton, element, setText } from '../../../page-tools/window/index.ts'
import { isSearchShortcut } from '../../search-shortcut.ts'
import {
  findResults,
  type NavigationControlEntry,
  type SearchResult,
  type SearchScope,
  searchStatus,
} from './search-results.ts'

export type { NavigationControlEntry }

export interface NavigationSearchOptions extends Pick<SearchScope, 'canonical' | 'describe' | 'selected'> {
  /** Whether every feature has brought its pages. What is looked for before waits for them. */
  isWhole?(): boolean
}

export interface NavigationSearch {
  /** Opens the search; stands at the top of the sidebar. */
  readonly trigger: HTMLButtonElement
  /**
   * Starts with an empty field; does nothing while the dialog is already open.
   */
  open(): void
  /**
   * Adds to the earlier providers. Each is asked again at every draw that has a typed query, so it
   * should answer quickly with its present state.
   */
  provideControls(provider: () => NavigationControlEntry[]): void
  controlsOnly(only: boolean): void
  /**
   * Takes back the observer, the shortcut on the document and both elements.
   */
  dispose(): void
}

const LOADING = 'Your tools are still loading…'

const key = (name: string) => element('kbd', { text: name })

function createDialog() {
  const field = element('input', {
    type: 'search',
    id: 'navigationSearchQuery',
    placeholder: 'Try “voice”, “alerts” or “Twitch”',
    autocomplete: 'off',
    spellcheck: false,
    'aria-controls': 'navigationSearchResults',
  })
  const status = element('p', { class: 'searchStatus', role: 'status' })
  const list = element('ul', { id: 'navigationSearchResults', class: 'searchResults' })
  const title = element('h2', { id: 'navigationSearchTitle', text: 'Find a tool' })
  // Naming dialog before its declaration is fine here, as the callback runs on a click, long after
  // it is set.
  const close = createButton('Close', 'quiet', () => dialog.close())
  const dialog = element(
    'dialog',
    { id: 'navigationSearch', 'aria-labelledby': title.id },
    element('header', {}, title, close),
    element('label', { htmlFor: field.id, text: 'What are you looking for?' }),
    field,
    status,
    list,
    element('p', { class: 'searchHelp' }, key('↑'), key('↓'), ' to choose, ', key('Enter'), ' to open'),
  )
  // A click beside it closes it.
  dialog.setAttribute('closedby', 'any')
  return { dialog, field, status, list }
}

function createTrigger(open: () => void): HTMLButtonElement {
  const shortcut = navigator.userAgent.includes('Mac OS') ? '⌘K' : 'Ctrl K'
  return element(
    'button',
    { class: 'searchTrigger', title: 'Find a tool', 'aria-keyshortcuts': 'Control+K Meta+K', onclick: open },
    element('span', { text: 'Find a tool' }),
    element('kbd', { text: shortcut, 'aria-hidden': 'true' }),
  )
}

/** The place of the row that a key leads to, round and round; the field keeps Home and End for its caret. */
function rowByKey({ key, target }: KeyboardEvent, rows: HTMLElement[]): number | undefined {
  // This is -1 while the field has the focus, so ArrowDown then leads to row 0.
  const now = rows.indexOf(document.activeElement as HTMLElement)
  if (key === 'ArrowDown') return (now + 1) % rows.length
  // With three rows, the field (-1) counts as 0 and gives (0 - 1 + 3) % 3 = 2, the last row; row 2
  // gives 1.
  if (key === 'ArrowUp') return (Math.max(now, 0) - 1 + rows.length) % rows.length
  if (target instanceof HTMLInputElement) return undefined
  if (key === 'Home') return 0
  return key === 'End' ? rows.length - 1 : undefined
}

/** One dialog that finds every page of the sidebar and every stream control by a few typed words. */
export function createNavigationSearch(sidebar: HTMLElement, options: NavigationSearchOptions): NavigationSearch {
  const { dialog, field, status, list } = createDialog()
  const trigger = createTrigger(open)
  const providers: (() => NavigationControlEntry[])[] = []
  const isWhole = options.isWhole ?? (() => true)
  let controlsOnly = false
  /** Enter was pressed before there was anything to open. */
  let hurried = false
  let results: SearchResult[] = []
  let drawn: unknown[] = []
  document.body.append(dialog)
  sidebar.prepend(trigger)

  function controls(): NavigationControlEntry[] {
    return providers.flatMap((provider) => {
      try {
        return provider()
      } catch {
        // A screen that can't say what it offers now offers nothing; the pages are still found.
        return []
      }
    })
  }

  function createRow({ name, detail, marks }: SearchResult, place: number): HTMLElement {
    const words = [element('strong', { text: name }), element('small', { text: detail })]
    // The row remembers its place, not its result. draw() may swap in new results of the same
    // identity without new rows, and the click then opens the newer one.
    return element('li', {}, element('button', { ...marks, onclick: () => choose(place) }, ...words))
  }

  function draw(): void {
    if (!dialog.open) return
    // Rows and results stay as they are; a later change in the sidebar or the field draws again.
    if (!isWhole()) {
      setText(status, LOADING)
      return
    }
    results = findResults(field.value, {
      ...options,
      sidebar,
      controls: field.value.trim() ? controls() : [],
      controlsOnly,
    })
    // Whether the query is blank is part of the signature because the status can differ while the
    // results are the same.
    const signature = [field.value.trim() === '', ...results.flatMap(({ identity }) => identity)]
    if (signature.length === drawn.length && signature.every((part, place) => part === drawn[place])) return
    drawn = signature
    // Has to be read before the rows are replaced, since removing a focused row takes the focus
    // away.
    const focusInside = list.contains(document.activeElement)
    list.replaceChildren(...results.map(createRow))
    setText(status, searchStatus(field.value, results, controlsOnly))
    if (focusInside) field.focus({ preventScroll: true })
    // Comes last because choose() reads the new results. It also clears hurried, so one Enter
    // opens one thing.
    if (hurried) choose(0)
  }

  function choose(place: number): void {
    // Once all pages are there this is false, which keeps the draw() below from calling choose()
    // again.
    hurried = !isWhole()
    const result = results[place]
    if (!result) return
    if (!result.available()) {
      // Drawn first, because draw() may write a status of its own over the message.
      draw()
      setText(status, 'That tool is no longer available. Choose another result.')
      return
    }
    // Closing a modal dialog gives the focus back to where it was, so it must come before the
    // result is opened and takes the focus itself.
    dialog.close()
    result.open(field.value.trim())
  }

  function open(): void {
    if (dialog.open) return
    field.value = ''
    // A signature has at least one part, so an empty one never matches and the next draw is a full
    // one.
    drawn = []
    hurried = false
    // Must come before draw(), which does nothing on a closed dialog.
    dialog.showModal()
    draw()
    field.focus()
  }

  function onKey(event: KeyboardEvent): void {
    // These keys choose among the words that a Japanese or Chinese keyboard offers.
    if (event.isComposing) return
    if (event.key === 'Escape') {
      event.stopPropagation()
      dialog.close()
    } else if (event.key === 'Enter' && event.target === field) {
      // Enter on a row is left to the button, whose own click calls choose() with its place.
      choose(0)
    } else {
      const rows = [...list.querySelectorAll('button')]
      const next = rows.length > 0 ? rowByKey(event, rows) : undefined
      // Any other key keeps its usual effect, such as typing into the field.
      if (next === undefined) return
      rows[next]?.focus()
    }
    event.preventDefault()
  }

  function onShortcut(event: KeyboardEvent): void {
    if (!isSearchShortcut(event)) return
    event.preventDefault()
    if (dialog.open) dialog.close()
    else if (!document.querySelector('dialog:modal')) open()
  }

  dialog.addEventListener('keydown', onKey)
  field.addEventListener('input', () => {
    // The remembered Enter was meant for the earlier words.
    hurried = false
    draw()
  })
  document.addEventListener('keydown', onShortcut)
  const changes = new MutationObserver(draw)
  // draw() changes the dialog, which stands outside the sidebar, so it doesn't set off the
  // observer again.
  changes.observe(sidebar, {
    subtree: true,
    childList: true,
    attributeFilter: ['hidden', 'disabled', 'title', 'data-feature-hidden', 'data-task-excluded'],
  })

  return {
    trigger,
    open,
    provideControls: (provider) => void providers.push(provider),
    controlsOnly(only) {
      controlsOnly = only
      draw()
    },
    dispose() {
      changes.disconnect()
      document.removeEventListener('keydown', onShortcut)
      dialog.remove()
      trigger.remove()
    },
  }
}
