import { element } from '@qiv/events/element'
import { wantsLessMotion } from '@qiv/events/less-motion'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { namedFirst } from '../../../support/alerts/overlay/alert-headline.ts'
import type { CreditRow } from '../../stream-reports/credit-rows.ts'
import { type CreditCategory, creditCategories } from '../../stream-reports/stream-recap.ts'
import { CREDITS_ROLLING, type RevisedRow } from '../credits-roll.ts'
import type { CreditsSettings } from '../credits-settings.ts'

const headings: Readonly<Record<CreditCategory, string>> = {
  followers: 'New followers',
  subscriptions: 'Subscribers & members',
  gifts: 'Gifts',
  donations: 'Donations',
  raids: 'Raids',
}

/** More names than this stand in two columns, then in three, so that they can still be read as they pass. */
const COLUMNS: Readonly<Record<OverlayStudioCanvasFormat, readonly number[]>> = { landscape: [18, 90], portrait: [60] }
/** How long the last words stay. */
const CLOSING_STAYS = 5000
const LEAVING = 250

export interface CreditsRollPage {
  /** Behind the names. */
  readonly plate: HTMLElement
  readonly rolls: boolean
  /** From the start. Without anybody to name it stays blank. */
  play(rows: readonly CreditRow[], settings: Pick<CreditsSettings, 'seconds' | 'closing'>): void
  /** Writes anew what must not stand there as it came. Everybody else stays where they are. */
  revise(rows: readonly RevisedRow[]): void
  stop(): void
}

/**
 * Lets names pass from below, until the closing line stands in the middle. A preview does so again and again, or shows the
 * first names and stands `still`.
 */
export function createCreditsRoll(
  page: HTMLElement,
  format: OverlayStudioCanvasFormat,
  { preview, still }: { preview: boolean; still: boolean },
): CreditsRollPage {
  page.dataset.format = format
  const plate = element('div', { class: 'panel creditsPlate' })
  let stage: HTMLElement | undefined
  let leaving: ReturnType<typeof setTimeout> | undefined
  /** What passes, by its id. */
  const lines = new Map<string, { item: HTMLElement; title: string; shown: string }>()

  const tellFrame = (rolls: boolean) =>
    window.frameElement?.dispatchEvent(new CustomEvent(CREDITS_ROLLING, { detail: rolls }))

  function stop(): void {
    clearTimeout(leaving)
    stage?.remove()
    stage = undefined
    lines.clear()
    tellFrame(false)
  }

  /** Whom it names, and what they did. */
  function write(item: HTMLElement, title: string): void {
    const name = namedFirst(title)
    const deed = title.slice(name.length).trim()
    item.replaceChildren(
      element('span', { class: 'creditsName', dir: 'auto', text: name }),
      // For whoever copies it or has it read aloud.
      ' ',
      deed && element('span', { text: deed }),
    )
  }

  function createGroup(category: CreditCategory, rows: readonly CreditRow[]): HTMLElement | undefined {
    const own = rows.filter((row) => row.category === category)
    if (own.length === 0) return undefined
    const columns = 1 + COLUMNS[format].filter((most) => own.length > most).length
    // Each is a sentence from the left, also when an Arabic name begins it.
    const names = own.map(({ id, title }) => {
      const item = element('li')
      write(item, title)
      lines.set(id, { item, title, shown: title })
      return item
    })
    const list = element('ul', {}, ...names)
    list.dataset.columns = String(columns)
    list.style.columnCount = String(columns)
    return element('section', {}, element('h2', { text: headings[category] }), list)
  }

  function play(rows: readonly CreditRow[], { seconds, closing }: Pick<CreditsSettings, 'seconds' | 'closing'>): void {
    stop()
    if (rows.length === 0) return
    const groups = creditCategories.map((category) => createGroup(category, rows))
    const last = closing && element('p', { class: 'closing', dir: 'auto', text: closing })
    const sheet = element('main', { class: 'creditsSheet' }, ...groups, last)
    const view = element('div', { class: 'creditsWindow' }, sheet)
    plate.replaceChildren(view)
    const shown = element('div', { class: 'creditsStage' }, plate)
    stage = shown
    page.append(shown)
    tellFrame(true)
    const room = view.clientHeight
    if (last) last.style.height = `${room}px`
    // Nobody looks at an empty panel.
    const from = room / (preview ? 8 : 2)
    const pages = Math.max(1, Math.ceil((sheet.offsetHeight - room + from) / (room * 0.8)))
    // By its own height, which changes once the look's typeface has loaded.
    const way = [`translateY(${from}px)`, `translateY(calc(${room}px - 100%))`]
    const move = sheet.animate(
      { transform: way },
      { duration: seconds * 1000, easing: wantsLessMotion() ? `steps(${pages})` : 'linear', fill: 'forwards' },
    )
    if (still) move.pause()
    move.onfinish = () => {
      leaving = setTimeout(() => {
        if (preview) return play(rows, { seconds, closing })
        shown.dataset.phase = 'out'
        leaving = setTimeout(stop, LEAVING)
      }, CLOSING_STAYS)
    }
  }

  return {
    plate,
    get rolls() {
      return stage !== undefined
    },
    play,
    revise(rows) {
      const revised = new Map(rows.map(({ id, title }) => [id, title]))
      for (const [id, line] of lines) {
        const now = revised.get(id) ?? line.title
        if (now === line.shown) continue
        // Those below it would jump.
        line.item.style.height = `${line.item.offsetHeight}px`
        write(line.item, now)
        line.shown = now
      }
    },
    stop,
  }
}
