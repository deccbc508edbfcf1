/*
 * Builds a modal search dialog and the sidebar button that opens it. Typing, and changes in the
 * sidebar while the dialog is open, both lead to draw, which collects the results anew and
 * rebuilds the rows only if something they depend on has changed. Rows and the Enter key choose by
 * position in the shared results, so list and results must stay in step. Controls come from
 * providers that are asked at each search; pages are read from the sidebar itself.
 */
import { rankNavigation, searchControls } from '../navigation-ranking.ts'
import { element, setText } from './dom.ts'
import { createButton } from './pieces.ts'
import { type NavigationSearchEntry, navigationLabel, type RouteWords, readSidebar } from './sidebar-entries.ts'
import './navigation-search.css'

export interface NavigationControlEntry {
  id: string
  label: string
  keywords: string[]
  area?: string
  description: string
  /**
   * Looked up in the sidebar at each search; a control whose route has no entry there is left out.
   */
  route: string
  /**
   * Choosing a result doesn't look at this: a disabled control gets a longer name, but its open is
   * still called.
   */
  state: 'ready' | 'disabled'
  open(): void
}

export interface NavigationSearchOptions extends RouteWords {
  /** Whether the page runs as the narrow Live Mode window, which has stream controls only. */
  controlsOnly?(): boolean
  /** Told of a page that was opened, so that the control which was meant can be brought into view. */
  selected?(route: string, query: string): void
}

export interface NavigationSearch {
  /** Opens the search; stands at the top of the sidebar. */
  readonly trigger: HTMLButtonElement
  open(): void
  provideControls(provider: () => NavigationControlEntry[]): void
  dispose(): void
}

interface Result {
  name: string
  detail: string
  marks: Record<`data-${string}`, string>
  /** What a drawn row depends on; a list in which nothing of it changed is left alone. */
  identity: unknown[]
  /** False when the result is no longer there. */
  choose(): boolean
}

const MOST_RESULTS = 8

export const controlStateLabels: Readonly<Record<NavigationControlEntry['state'], string>> = {
  ready: '',
  disabled: 'Disabled — enable in Feature Library',
}

/**
 * Empty parts drop out with their separator: a ready control has the label '' and so shows its
 * bare name.
 */
const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/** One dialog that finds every page of the sidebar and every stream control by a few typed words. */
export function createNavigationSearch(sidebar: HTMLElement, options: NavigationSearchOptions): NavigationSearch {
  const providers: (() => NavigationControlEntry[])[] = []
  let results: Result[] = []
  let drawn: unknown[] = []

  const field = element('input', {
    type: 'search',
    id: 'navigationSearchQuery',
    placeholder: 'Try “wheel”, “voice” or “OBS”',
    autocomplete: 'off',
    spellcheck: false,
    'aria-controls': 'navigationSearchResults',
  })
  const status = element('p', { class: 'searchStatus', role: 'status' })
  const list = element('ul', { id: 'navigationSearchResults', class: 'searchResults' })
  const title = element('h2', { id: 'navigationSearchTitle', text: 'Find a tool' })
  const dialog = element(
    'dialog',
    { id: 'navigationSearch', 'aria-labelledby': title.id },
    element(
      'header',
      {},
      title,
      createButton('Close', 'quiet', () => dialog.close()),
    ),
    element('label', { htmlFor: field.id, text: 'What are you looking for?' }),
    field,
    status,
    list,
    element('p', { class: 'searchHelp' }, key('↑'), key('↓'), ' to choose, ', key('Enter'), ' to open'),
  )
  dialog.setAttribute('closedby', 'any')
  document.body.append(dialog)

  const shortcut = navigator.userAgent.includes('Mac OS') ? '⌘K' : 'Ctrl K'
  const trigger = element(
    'button',
    { class: 'searchTrigger', title: 'Find a tool', 'aria-keyshortcuts': 'Control+K Meta+K', onclick: open },
    element('span', { text: 'Find a tool' }),
    element('kbd', { text: shortcut, 'aria-hidden': 'true' }),
  )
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

  // The sidebar entry that the control belongs to gives the first part of its detail line.
  function controlResult(control: NavigationControlEntry, home: HTMLElement): Result {
    const destination = joined(navigationLabel(home), control.area)
    return {
      name: joined(control.label, controlStateLabels[control.state]),
      detail: joined(destination, control.description),
      marks: { 'data-search-control': control.id, 'data-control-state': control.state },
      identity: [control.id, destination, control.state],
      choose() {
        // Closing comes first: it hands the focus back and frees the page behind the modal dialog,
        // so that a focus set by open can last.
        dialog.close()
        control.open()
        return true
      },
    }
  }

  function pageResult({ route, label, context, description, source }: NavigationSearchEntry): Result {
    return {
      name: label,
      detail: joined(context, description),
      marks: { 'data-search-route': route },
      identity: [route, label, context, description, source],
      choose() {
        // The sidebar may have changed since the row was drawn, so it is read again; false makes
        // choose draw a new list.
        if (!readSidebar(sidebar, options).available(source)) return false
        const query = field.value.trim()
        dialog.close()
        // The page opens through the sidebar entry's own click, and selected is told only once
        // that click has been handled.
        source.click()
        options.selected?.(route, query)
        return true
      },
    }
  }

  function find(): Result[] {
    const { home, pages } = readSidebar(sidebar, options)
    // Each control is paired with its sidebar entry once; the map keeps the order in which the
    // providers gave them.
    const homes = new Map(controls().map((control) => [control, home(control.route)]))
    const reachable = [...homes.keys()].filter((control) => homes.get(control))
    const found = searchControls(reachable, field.value).map(({ entry, score }) => ({
      score,
      result: controlResult(entry, homes.get(entry)!),
    }))
    if (!options.controlsOnly?.()) {
      for (const { entry, score } of rankNavigation(pages(), field.value)) {
        found.push({ score, result: pageResult(entry) })
      }
    }
    // Equal scores keep their order, so a control comes before a page.
    found.sort((one, other) => other.score - one.score)
    // Cut only after sorting, so controls and pages compete for the same places: of 6 controls and
    // 5 pages, the best 8 of 11 stay.
    return found.slice(0, MOST_RESULTS).map(({ result }) => result)
  }

  function statusText(): string {
    const asked = field.value.trim() !== ''
    if (results.length > 0) {
      if (!asked) return 'Suggested tools'
      const withControl = results.some(({ marks }) => marks['data-search-control'] !== undefined)
      return withControl ? 'Matching controls and tools' : 'Matching tools'
    }
    if (!options.controlsOnly?.()) return 'No matching tools. Try another name or browse Feature Library.'
    return asked
      ? 'No matching stream control in Live Mode. Open the full app to find other tools.'
      : 'Type a stream control, for example wheel, subs, goal or poll.'
  }

  function draw(): void {
    // Sidebar changes also arrive while the dialog is closed. For the same reason open has to show
    // the dialog before it draws.
    if (!dialog.open) return
    // Replaced even if the rows stay, so that a row drawn earlier acts on the newest result at its
    // place.
    results = find()
    // Whether the field is blank counts too: the same results are called suggested without a query
    // and matching with one.
    const signature = [field.value.trim() === '', ...results.flatMap(({ identity }) => identity)]
    if (signature.length === drawn.length && signature.every((part, place) => part === drawn[place])) return
    drawn = signature
    // Asked before the rows are replaced, since removing the focused row would lose the focus; it
    // then goes to the field.
    const focusInside = list.contains(document.activeElement)
    list.replaceChildren(...results.map(createRow))
    setText(status, statusText())
    if (focusInside) field.focus({ preventScroll: true })
  }

  function createRow({ name, detail, marks }: Result, place: number): HTMLElement {
    const press = () => choose(place)
    return element(
      'li',
      {},
      element(
        'button',
        { ...marks, onclick: press },
        element('strong', { text: name }),
        element('small', { text: detail }),
      ),
    )
  }

  function choose(place: number): void {
    // Only a plain false goes on from here. With no result at this place, as on Enter in an empty
    // list, nothing happens.
    if (results[place]?.choose() !== false) return
    draw()
    // Set after draw, which may write a status text of its own.
    setText(status, 'That tool is no longer available. Choose another result.')
  }

  function open(): void {
    if (dialog.open) return
    field.value = ''
    // A signature has at least one part, so an empty one never matches and the first draw after
    // opening always builds the list.
    drawn = []
    dialog.showModal()
    draw()
    field.focus()
  }

  // The place to focus next, going round at both ends. With 3 rows and the focus in the field, now
  // is -1: down gives 0, up gives (0 - 1 + 3) % 3 = 2. There must be at least one row, which the
  // caller checks, as the remainder by 0 is no number.
  function moveTo(event: KeyboardEvent): number | undefined {
    const rows = [...list.querySelectorAll('button')]
    const now = rows.indexOf(document.activeElement as HTMLButtonElement)
    if (event.key === 'ArrowDown') return (now + 1) % rows.length
    if (event.key === 'ArrowUp') return (Math.max(now, 0) - 1 + rows.length) % rows.length
    // In the field, Home and End keep moving the text cursor.
    if (event.target === field) return undefined
    if (event.key === 'Home') return 0
    return event.key === 'End' ? rows.length - 1 : undefined
  }

  dialog.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') {
      event.preventDefault()
      event.stopPropagation()
      dialog.close()
      return
    }
    // Enter in the field takes the best result; on a row it is left to the button's own click.
    if (event.key === 'Enter' && event.target === field) {
      event.preventDefault()
      choose(0)
      return
    }
    const next = results.length > 0 ? moveTo(event) : undefined
    if (next === undefined) return
    event.preventDefault()
    list.querySelectorAll('button')[next]?.focus()
  })
  field.addEventListener('input', draw)

  const changes = new MutationObserver(draw)
  changes.observe(sidebar, {
    subtree: true,
    childList: true,
    attributeFilter: ['hidden', 'disabled', 'title', 'data-feature-hidden', 'data-task-excluded'],
  })

  function onShortcut(event: KeyboardEvent): void {
    // Caps Lock turns the key into a capital K, hence the lower case. With Alt or Shift held it is
    // another shortcut and is left alone.
    if (event.key.toLowerCase() !== 'k' || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return
    event.preventDefault()
    // The shortcut also closes the search, but doesn't open it over another open dialog.
    if (dialog.open) dialog.close()
    else if (!document.querySelector('dialog[open]')) open()
  }
  document.addEventListener('keydown', onShortcut)

  return {
    trigger,
    open,
    provideControls: (provider) => void providers.push(provider),
    // The observer and the document's listener outlive the dialog unless they are taken off here;
    // those on the dialog and its field go with it.
    dispose() {
      changes.disconnect()
      document.removeEventListener('keydown', onShortcut)
      dialog.remove()
      trigger.remove()
    },
  }
}

function key(name: string): HTMLElement {
  return element('kbd', { text: name })
}
