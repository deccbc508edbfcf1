import { element } from '@qiv/events/element'
import { wantsLessMotion } from '@qiv/events/less-motion'
import type { CanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import type { CreditRow } from '../../stream-reports/credit-rows.ts'
import { type CreditCategory, creditCategories } from '../../stream-reports/stream-recap.ts'
import { CREDITS_ROLLING } from '../credits-roll.ts'
import type { CreditsSettings } from '../credits-settings.ts'

const headings: Readonly<Record<CreditCategory, string>> = {
  followers: 'New followers',
  subscriptions: 'Subscribers & members',
  gifts: 'Gifts',
  donations: 'Donations',
  raids: 'Raids',
}

/** More names than this stand in two columns, then in three, so that they can still be read as they pass. */
const COLUMNS: Readonly<Record<CanvasFormat, readonly number[]>> = { landscape: [24, 120], portrait: [60] }
/** How long the last words stay. */
const CLOSING_STAYS = 5000

export interface CreditsRollPage {
  readonly rolls: boolean
  /** From the start. Without anybody to name it stays blank. */
  play(rows: readonly CreditRow[], settings: Pick<CreditsSettings, 'seconds' | 'closing'>): void
  stop(): void
}

/**
 * Lets names pass from below, until the closing line stands in the middle. A preview does so again and again, or shows the
 * first names and stands `still`.
 */
export function createCreditsRoll(
  page: HTMLElement,
  format: CanvasFormat,
  { preview, still }: { preview: boolean; still: boolean },
): CreditsRollPage {
  page.dataset.format = format
  /** Keeps the names legible over the scene's other widgets. */
  const plate = element('div', { class: 'creditsPlate' })
  let sheet: HTMLElement | undefined
  let leaving: ReturnType<typeof setTimeout> | undefined

  const tellFrame = (rolls: boolean) =>
    window.frameElement?.dispatchEvent(new CustomEvent(CREDITS_ROLLING, { detail: rolls }))

  function stop(): void {
    clearTimeout(leaving)
    sheet?.remove()
    plate.remove()
    sheet = undefined
    tellFrame(false)
  }

  function createGroup(category: CreditCategory, rows: readonly CreditRow[]): HTMLElement | undefined {
    const own = rows.filter((row) => row.category === category)
    if (own.length === 0) return undefined
    const columns = 1 + COLUMNS[format].filter((most) => own.length > most).length
    // Each is a sentence from the left, also when an Arabic name begins it.
    const names = own.map(({ title }) => element('li', { text: title }))
    const list = element('ul', {}, ...names)
    list.style.columnCount = String(columns)
    return element('section', {}, element('h2', { text: headings[category] }), list)
  }

  function play(rows: readonly CreditRow[], { seconds, closing }: Pick<CreditsSettings, 'seconds' | 'closing'>): void {
    stop()
    if (rows.length === 0) return
    const groups = creditCategories.map((category) => createGroup(category, rows))
    const last = element('p', { class: 'closing', dir: 'auto', text: closing })
    const own = element('main', { class: 'creditsSheet' }, ...groups.filter((group) => group !== undefined), last)
    sheet = own
    page.append(plate, own)
    tellFrame(true)
    const room = page.clientHeight
    const end = (room + last.offsetHeight) / 2 - own.offsetHeight
    const from = preview ? room / 4 : room
    const pages = Math.max(1, Math.ceil((from - end) / (room * 0.8)))
    const calm = wantsLessMotion()
    const move = own.animate([{ transform: `translateY(${from}px)` }, { transform: `translateY(${end}px)` }], {
      duration: seconds * 1000,
      easing: calm ? `steps(${pages})` : 'linear',
      fill: 'forwards',
    })
    if (still) move.pause()
    move.onfinish = () => {
      leaving = setTimeout(() => {
        if (preview) play(rows, { seconds, closing })
        else stop()
      }, CLOSING_STAYS)
    }
  }

  return {
    get rolls() {
      return sheet !== undefined
    },
    play,
    stop,
  }
}
