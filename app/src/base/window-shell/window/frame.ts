import { createConfirmInApp, element, readingTime, setClass, setText, show } from '../../page-tools/window/index.ts'
import type { RouteTable } from '../route-table.ts'
import { routeTitle } from '../routes.ts'
import { focusWorkspaceHeading } from './navigation/workspace-heading-focus.ts'
import type { CardPlace, Frame, PanelName, RoutePage } from './shell.ts'

export interface StartedFrame extends Frame {
  /** Stands at the top of the open page, above its heading. */
  setSections(sections: HTMLElement): void
  /**
   * Stands at the right of the page's heading; on a page that brings its own, in the element marked
   * `data-heading-actions`.
   */
  setHeadingAction(action: HTMLElement): void
  showPage(route: string, page: RoutePage): void
  /** Makes the cards that still wait for their page to be opened, or only those of one route. */
  makeCards(route?: string): void
}

interface WaitingCard {
  make(): HTMLElement
  place: CardPlace
}

const USUAL_ORDER = 100

function createLiveRegion(): Frame['announce'] {
  const region = element('p', { class: 'announcement', role: 'status', 'aria-live': 'polite', 'aria-atomic': 'true' })
  document.body.append(region)
  let over: ReturnType<typeof setTimeout> | undefined
  return (sentence, shown = true) => {
    setClass(region, 'srOnly', !shown)
    // The same sentence twice is news again.
    region.textContent = ''
    region.textContent = sentence
    clearTimeout(over)
    over = setTimeout(() => (region.textContent = ''), readingTime(sentence))
  }
}

/** Decorative motion costs frames that nobody sees while the window is hidden. */
function pauseMotionWhileHidden(): void {
  const sync = () => document.body.classList.toggle('assistantMotionPaused', document.hidden)
  document.addEventListener('visibilitychange', sync)
  sync()
}

/** What surrounds every page: its panel, its heading, and the ways past them for keyboard and screen reader. */
export function createFrame(
  wrap: HTMLElement,
  { topActions, headerLines }: Pick<Frame, 'topActions' | 'headerLines'>,
  { routeOf }: Pick<RouteTable, 'routeOf'>,
): StartedFrame {
  let waiting: WaitingCard[] = []
  const order = new WeakMap<Element, number>()
  let opened: { route: string; page: RoutePage } | undefined
  /** At the start nobody has navigated yet, and the first Tab should reach the skip link. */
  let hasNavigated = false

  const skipLink = element('a', { class: 'skipLink', href: '#localPanel', text: 'Skip to current page' })
  document.body.prepend(skipLink)
  pauseMotionWhileHidden()

  const eyebrow = element('p', { class: 'eyebrow' })
  const title = element('h2')
  const description = element('p', { class: 'help' })
  const heading = element('header', { class: 'pageHead' }, element('div', {}, eyebrow, title, description))
  let sections: HTMLElement | undefined
  let headingAction: HTMLElement | undefined

  function panel(id: PanelName): HTMLElement {
    const known = document.getElementById(id)
    if (known) return known
    const made = element('section', { id, class: 'panel', hidden: true })
    wrap.append(made)
    return made
  }

  function makeCards(route?: string): void {
    const due = waiting.filter(({ place: { routes } }) => route === undefined || routes.includes(route))
    waiting = waiting.filter((card) => !due.includes(card))
    for (const { make, place } of due) {
      try {
        put(make(), place)
      } catch (error) {
        // The page's other cards are there all the same.
        console.error('A card could not be made:', error)
      }
    }
  }

  function place(card: HTMLElement | (() => HTMLElement), where: CardPlace): void {
    if (card instanceof HTMLElement) {
      put(card, where)
      return
    }
    waiting.push({ make: card, place: where })
    if (opened) makeCards(opened.route)
  }

  function put(card: HTMLElement, { panel: name, routes, order: wanted = USUAL_ORDER }: CardPlace): void {
    card.dataset.localSections = routes.join(' ')
    order.set(card, wanted)
    const cards = [...panel(name).children].filter((other) => other !== card && other.matches('[data-local-sections]'))
    const next = cards.find((other) => (order.get(other) ?? USUAL_ORDER) > wanted)
    panel(name).insertBefore(card, next ?? panel(name).querySelector(':scope > [data-after-cards]'))
    if (opened) exclude(card, opened.route)
  }

  /** Apart from `hidden`, which belongs to the feature that made the card. */
  function exclude(card: HTMLElement, route: string): void {
    const shown = card.dataset.localSections?.split(' ').includes(route)
    card.dataset.taskExcluded = String(!shown)
  }

  function refreshHeadline(): void {
    const route = opened && routeOf(opened.route)
    if (!opened || !route || opened.page.ownHeading) return
    const headline = opened.page.headline?.() ?? route.label
    setText(title, headline)
    setText(eyebrow, routeTitle(route))
    show(eyebrow, routeTitle(route) !== headline.toUpperCase())
    setText(description, route.description)
  }

  function showPage(route: string, page: RoutePage): void {
    hasNavigated = opened !== undefined
    opened = { route, page }
    makeCards(route)
    const shown = panel(page.panel)
    for (const each of wrap.querySelectorAll(':scope > .panel')) show(each, each === shown)
    skipLink.hash = shown.id
    for (const card of shown.querySelectorAll<HTMLElement>(':scope > [data-local-sections]')) exclude(card, route)
    shown.prepend(...(sections ? [sections] : []), heading)
    show(heading, !page.ownHeading)
    const actions = page.ownHeading ? shown.querySelector('[data-heading-actions]') : heading
    if (headingAction) actions?.append(headingAction)
    refreshHeadline()
    if (!hasNavigated) return
    shown.scrollTop = 0
    focusWorkspaceHeading(shown)
  }

  function focusHeading(): void {
    if (!opened || !hasNavigated) return
    const shown = panel(opened.page.panel)
    const { activeElement } = document
    const isThere = shown.contains(activeElement) && activeElement!.getClientRects().length > 0
    if (!isThere) focusWorkspaceHeading(shown)
  }

  return {
    panel,
    place,
    topActions,
    headerLines,
    announce: createLiveRegion(),
    confirmInApp: createConfirmInApp(),
    setSections: (root) => {
      sections = root
    },
    setHeadingAction: (action) => {
      headingAction = action
    },
    showPage,
    focusHeading,
    makeCards,
    refreshHeadline,
  }
}
