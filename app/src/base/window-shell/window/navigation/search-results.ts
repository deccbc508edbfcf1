import { rankNavigation, searchControls } from '../../navigation-ranking.ts'
import { type NavigationSearchEntry, navigationLabel, type RouteWords, readSidebar } from './sidebar-entries.ts'

export interface NavigationControlEntry {
  id: string
  label: string
  /** Further names that a creator may type, such as "subs". */
  keywords: string[]
  area?: string
  description: string
  /** The page that holds the control. */
  route: string
  state: 'ready' | 'disabled'
  /** It is no stream control but a card of its page, and stands behind the pages. */
  card?: boolean
  /** Opens the control and puts the focus on it. */
  open(): void
}

export interface SearchResult {
  name: string
  detail: string
  marks: Record<`data-${string}`, string>
  /** What a drawn row depends on; a list in which nothing of it changed is left alone. */
  identity: unknown[]
  /** Whether it can still be opened: the sidebar may have changed since the row was drawn. */
  available(): boolean
  open(query: string): void
}

export interface SearchScope extends RouteWords {
  sidebar: HTMLElement
  controls: NavigationControlEntry[]
  /** Finds nothing but what the Live screen holds. */
  controlsOnly: boolean
  /** Told of a page that was opened, so that the control which was meant can be brought into view. */
  selected?(route: string, query: string): void
}

const MOST_RESULTS = 8
const LIVE = 'live'

export const controlStateLabels: Readonly<Record<NavigationControlEntry['state'], string>> = {
  ready: '',
  disabled: 'Disabled — enable in Feature Library',
}

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

function controlResult(control: NavigationControlEntry, home: HTMLElement): SearchResult {
  const destination = joined(navigationLabel(home), control.area)
  return {
    name: joined(control.label, controlStateLabels[control.state]),
    detail: joined(destination, control.description),
    marks: control.card
      ? { 'data-search-card': control.id }
      : { 'data-search-control': control.id, 'data-control-state': control.state },
    identity: [control.id, destination, control.state],
    available: () => true,
    open: () => control.open(),
  }
}

function pageResult(page: NavigationSearchEntry, scope: SearchScope): SearchResult {
  const { route, label, context, description, source } = page
  return {
    name: label,
    detail: joined(context, description),
    marks: { 'data-search-route': route },
    identity: [route, label, context, description, source],
    available: () => readSidebar(scope.sidebar, scope).available(source),
    open(query) {
      source.click()
      scope.selected?.(route, query)
    },
  }
}

/** The stream controls, pages and cards that answer the query, the best first. */
export function findResults(query: string, scope: SearchScope): SearchResult[] {
  const { home, pages } = readSidebar(scope.sidebar, scope)
  const reachable = scope.controls.flatMap((control) => {
    const place = scope.controlsOnly && control.route !== LIVE ? undefined : home(control.route)
    return place ? [{ ...control, result: controlResult(control, place) }] : []
  })
  const { controls = [], cards = [] } = Object.groupBy(reachable, ({ card }) => (card ? 'cards' : 'controls'))
  const found = searchControls(controls, query).map(({ entry, score }) => ({ score, result: entry.result }))
  if (scope.controlsOnly) return found.map(({ result }) => result)
  for (const { entry, score } of rankNavigation(pages(), query)) found.push({ score, result: pageResult(entry, scope) })
  // Equal scores keep their order, so a control comes before a page.
  found.sort((one, other) => other.score - one.score)
  found.push(...searchControls(cards, query).map(({ entry, score }) => ({ score, result: entry.result })))
  return found.slice(0, MOST_RESULTS).map(({ result }) => result)
}

export function searchStatus(query: string, results: readonly SearchResult[], controlsOnly: boolean): string {
  const asked = query.trim() !== ''
  if (results.length > 0) {
    if (!asked) return 'Suggested tools'
    const withControl = results.some(({ marks }) => marks['data-search-control'] !== undefined)
    return withControl ? 'Matching controls and tools' : 'Matching tools'
  }
  if (!controlsOnly) return 'No matching tools. Try another name or browse Feature Library.'
  return asked
    ? 'No matching stream control in Live Mode. Open the full app to find other tools.'
    : 'Type a stream control, for example wheel, subs, goal or poll.'
}
