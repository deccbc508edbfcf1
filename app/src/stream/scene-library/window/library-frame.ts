/*
 * Builds the fixed surroundings of the library's cards once and hands back the elements that its
 * owner fills. Typing and clicks leave through the given actions, and the frame changes nothing in
 * answer to them by itself. The owner replies through showView, which picks the tab and the help
 * that fits it, and showNumbers, which refreshes the counts. The root starts out hidden, and
 * nothing here reveals it.
 */
import {
  createButton,
  createStatusLine,
  createTabs,
  element,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { LibraryView } from '../library-search.ts'
import { type LibraryTab, tabNames } from './library-entries.ts'

const LONGEST_QUERY = 80
/**
 * The key order of tabNames is the order of the tabs on screen.
 */
export const tabs = Object.keys(tabNames) as LibraryTab[]

export interface FrameActions {
  typed(): void
  openView(view: LibraryView): void
  openFeatureLibrary(): void
  addStarter(): void
  clearCanvas(): void
  close(): void
}

/** The library around its cards: the search, the parts with their numbers, and what belongs to one part alone. */
export function createLibraryFrame(actions: FrameActions) {
  const search = element('input', {
    type: 'search',
    id: 'sceneLibrarySearch',
    maxLength: LONGEST_QUERY,
    placeholder: 'Find a look, snow, lights…',
    'aria-label': 'Find anything for your scene',
    oninput: actions.typed,
  })
  const row = createTabs(
    'Kinds of things',
    'sceneLibraryTab',
    tabs.map((id) => ({ id, label: tabNames[id] })),
    actions.openView,
  )
  // Each count sits inside its tab's button but is hidden from screen readers, so the tab is
  // announced by its label alone. The pairs keep each element beside its id for showNumbers.
  const numbers = tabs.map((id) => {
    const number = element('span', { class: 'libraryCount', 'aria-hidden': 'true' })
    row.button(id).append(number)
    return [id, number] as const
  })
  const widgetNote = element(
    'p',
    { class: 'help' },
    'Widgets keep their settings in one place. Turn a widget on or off in Feature Library. ',
    createButton('Open Feature Library', 'quiet', actions.openFeatureLibrary, { id: 'sceneLibraryManageWidgets' }),
  )
  const starter = element(
    'p',
    { class: 'help' },
    'Lights across the top, presents and a penguin: ',
    createButton('Start from QIV starter', 'quiet', actions.addStarter),
  )
  const blank = createButton('Clear this canvas', 'quiet', actions.clearCanvas, {
    id: 'sceneLibraryClear',
    title: 'Starts from a blank canvas. Your media and each widget’s settings are kept.',
  })
  const status = createStatusLine('sceneLibraryStatus')
  const chips = element('div', { class: 'libraryChips', role: 'group', 'aria-label': 'Show only' })
  // A tabIndex of -1 lets code move focus here without adding a stop for the Tab key.
  const scroller = element('div', { id: 'sceneLibraryScroll', tabIndex: -1 }, widgetNote, starter, blank)
  const close = createButton('Close', 'quiet', actions.close)
  const root = element(
    'section',
    { id: 'sceneLibrary', class: 'card sceneLibrary', 'aria-label': 'Add to scene', hidden: true },
    element('div', { class: 'librarySearch' }, search, close),
    row.root,
    chips,
    status.root,
    scroller,
  )
  return {
    ...{ root, search, chips, status, scroller },
    /** The cards stand between what is said of a part and what can be done with all of the canvas. */
    hold: (cards: HTMLElement) => blank.before(cards),
    // The view "all" has no tab of its own, so undefined goes to the row instead. For "pieces"
    // with hasPieces false, both the starter and the clear button appear; once there are pieces,
    // only the clear button stays.
    showView(view: LibraryView, hasPieces: boolean): void {
      row.choose(view === 'all' ? undefined : view)
      show(widgetNote, view === 'widgets')
      show(starter, view === 'pieces' && !hasPieces)
      show(blank, view !== 'all')
    },
    // Asks numberOf once for each tab at every call.
    showNumbers(numberOf: (tab: LibraryTab) => number): void {
      for (const [tab, number] of numbers) setText(number, String(numberOf(tab)))
    },
  }
}
