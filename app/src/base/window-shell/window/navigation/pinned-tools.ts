/*
 * Keeps a list of shortcut routes for each creator in page storage, draws them as buttons and
 * offers one more button that adds or removes the open page. The stored list is the only record of
 * the pins: each drawing and each toggle reads it anew and drops what may not be pinned or has no
 * sidebar entry. A toggle writes first and redraws only if the write succeeded. Drawing is also
 * registered with onRoute, because the pin button depends on the open page.
 */
import './pinned-tools.css'
import { texts } from '../../../core/normalize.ts'
import type { PageStorage } from '../../../core/page-storage.ts'
import {
  createButton,
  element,
  pageStorage,
  replaceKeyedChildren,
  setText,
  show,
} from '../../../page-tools/window/index.ts'
import type { Shell } from '../shell.ts'
import { navigationLabel } from './sidebar-entries.ts'

export interface PinnedToolsOptions {
  shell: Pick<Shell, 'navigation' | 'status' | 'frame'>
  sidebar: HTMLElement
  /** The name that a task goes by outside the sidebar. */
  taskLabel(route: string): string | undefined
  storage?: PageStorage
}

export interface PinnedTools {
  /** The shortcuts, for Home. */
  readonly root: HTMLElement
  /** Pins or unpins the page that is open. */
  readonly pinHomeButton: HTMLButtonElement
  pinnedTools(): string[]
  renderPinnedTools(): void
}

interface Shortcut {
  route: string
  label: string
}

const PINS_NOTE = 'Use “Pin to Home” on a tool to keep it here. Pins belong to this creator on this computer.'
const NO_PINS_NOTE = 'Open a tool and choose “Pin to Home” to add a shortcut.'

/** More than the sidebar has routes. */
const MOST_PINS = 200
const LONGEST_ROUTE = 80

function mayBePinned(route: string): boolean {
  return !['command', 'guided-setup', 'review-setup'].includes(route) && !route.startsWith('admin')
}

/** The creator's own shortcuts on Home, kept on this computer. */
export function createPinnedTools(options: PinnedToolsOptions): PinnedTools {
  const { shell, sidebar, taskLabel, storage = pageStorage() } = options
  const { navigation, status, frame } = shell
  const grid = element('div', { class: 'commandQuickGrid' })
  const root = element('section', { class: 'pinnedTools' }, element('h3', { text: 'Your pinned tools' }), grid)
  const pinHomeButton = createButton('Pin to Home', 'quiet', togglePin, { id: 'pinHomeButton', hidden: true })

  // Worked out at each use, because status.creator may change while the window stays open; a fixed
  // key would mix the pins of two creators.
  const storageKey = () => `qiv-pinned-tools-v1:${encodeURIComponent(status.creator)}`

  function entryOf(route: string): HTMLElement | null {
    return sidebar.querySelector<HTMLElement>(`[data-nav-key="${CSS.escape(route)}"]`)
  }

  function pinnedTools(): string[] {
    if (!status.creator) return []
    const stored = texts(storage.read(storageKey()), MOST_PINS, LONGEST_ROUTE)
    // The Set keeps the first of equal routes, so pins stay in the order in which they were added.
    return [...new Set(stored)].filter((route) => mayBePinned(route) && entryOf(route))
  }

  function shortcutOf(route: string): Shortcut | undefined {
    const entry = entryOf(route)
    // Such a pin is not drawn but still counts in pinnedTools, so it comes back once its entry is
    // no longer hidden.
    if (!entry || entry.dataset.featureHidden === 'true') return undefined
    return { route, label: taskLabel(route) || navigationLabel(entry) || route }
  }

  function createRow(row: Shortcut | string): HTMLElement {
    if (typeof row === 'string') return element('p', { class: 'help', text: row })
    return createButton(row.label, 'secondary', () => navigation.openSidebarRoute(row.route))
  }

  function renderPinnedTools(): void {
    const pins = pinnedTools()
    const shortcuts = pins.map(shortcutOf).filter((shortcut) => shortcut !== undefined)
    const note = shortcuts.length > 0 ? PINS_NOTE : NO_PINS_NOTE
    // The key holds route and label together, so a renamed tool counts as another row; the note is
    // a row too, keyed by its own text.
    replaceKeyedChildren(grid, [...shortcuts, note], (row) => JSON.stringify(row), createRow)
    // Counts pins, not drawn shortcuts: with one pin whose entry is hidden, the section stays and
    // holds the note alone.
    show(root, pins.length > 0)
    // A page that the creator switched off, or that only links lead to, would never show among the pins.
    const pinnable = mayBePinned(navigation.route) && shortcutOf(navigation.route) !== undefined
    show(pinHomeButton, status.connected && status.creator !== '' && pinnable)
    setText(pinHomeButton, pins.includes(navigation.route) ? 'Unpin from Home' : 'Pin to Home')
  }

  function togglePin(): void {
    if (!status.creator) return
    const { route } = navigation
    const pins = pinnedTools()
    // With pins a and b, toggling on page b leaves a, and toggling on page c gives a, b, c.
    const next = pins.includes(route) ? pins.filter((pin) => pin !== route) : [...pins, route]
    if (!storage.write(storageKey(), next)) {
      frame.announce('Could not save Home shortcuts. Existing pins are preserved.')
      return
    }
    renderPinnedTools()
    frame.announce('Home shortcuts updated.')
  }

  navigation.onRoute(renderPinnedTools)
  return { root, pinHomeButton, pinnedTools, renderPinnedTools }
}
