/*
 * Builds the card for the ticker's settings and words the reason why a ticker isn't seen. A saved
 * ticker is one list of mixed lines, while the form has goals to tick and texts to write, so
 * `formOf` splits the list on the way in and `save` joins it again on the way out. Writing the
 * first content also turns the ticker on. The desk supplies both the goals on offer and the saved
 * values.
 */
import {
  createCard,
  createChecksField,
  createChoiceField,
  createLinesField,
  createSettingsForm,
  createToggleField,
  element,
  enter,
  type SettingsFields,
} from '../../../base/page-tools/window/index.ts'
import { LONGEST_LINE, MOST_TICKER_LINES, type Ticker, type TickerSpeed, tickerSpeeds } from '../goal-set.ts'
import { tickerSpeedLabels } from '../goal-words.ts'
import type { GoalSetDesk } from './desks.ts'

interface TickerForm {
  enabled: boolean
  speed: TickerSpeed
  /** Goals by their ids. */
  goals: string[]
  lines: readonly string[]
}

/**
 * Splitting loses how goals and texts were mixed: text A, goal 1, text B becomes the goals [1] and
 * the lines [A, B], and saving that gives goal 1, A, B.
 */
function formOf({ enabled, speed, lines }: Ticker): TickerForm {
  return {
    enabled,
    speed,
    goals: lines.flatMap((line) => (line.kind === 'goal' ? [line.goalId] : [])),
    lines: lines.flatMap((line) => (line.kind === 'text' ? [line.text] : [])),
  }
}

/** Why nothing runs where a project has its place; nothing while it does, or before that is known. */
export function unseenTicker(ticker: Ticker | undefined): string | undefined {
  if (!ticker || (ticker.enabled && ticker.lines.length > 0)) return undefined
  // A ticker without lines is told to write one, whether or not it is switched on; the switch is
  // named only when there is something to show.
  return ticker.lines.length > 0
    ? 'Viewers don’t see it: it is switched off under “Show the ticker”.'
    : 'Nothing runs there yet: write its first line.'
}

/** Why the ticker can't run as it is written. No line is ever shortened. */
function tickerFault(goals: readonly string[], lines: readonly string[]): string | undefined {
  // Only the first line that is too long is reported, counted from 1 among the written lines. A
  // line of exactly `LONGEST_LINE` characters passes.
  const long = lines.findIndex((line) => line.length > LONGEST_LINE)
  if (long >= 0) {
    return `Line ${long + 1} is ${lines[long]!.length} characters. Each ticker line can be up to ${LONGEST_LINE}; shorten it or split it into two lines.`
  }
  // Goals and written lines share one limit, and reaching it exactly is allowed.
  if (goals.length + lines.length <= MOST_TICKER_LINES) return undefined
  return `The ticker can show up to ${MOST_TICKER_LINES} items. Remove some goals or lines.`
}

/** What runs along the bottom of the picture. `place` puts it on the open project. */
export function createTickerCard(desk: GoalSetDesk, place: HTMLElement): HTMLElement {
  const goals = createChecksField('Goals to show', 'Add a goal first to show its live count here.')
  const lines = createLinesField('Your own lines', { help: 'One line for each piece of news.', rows: 5 })
  // The check sits on the `lines` field but reads the goals as well, since ticking one more goal
  // can also exceed the limit.
  const fields: SettingsFields<TickerForm> = {
    enabled: createToggleField('Show the ticker'),
    speed: createChoiceField(
      'Speed',
      tickerSpeeds.map((value) => ({ value, label: tickerSpeedLabels[value] })),
    ),
    goals,
    lines: { ...lines, fault: () => tickerFault(goals.read(), lines.read()) },
  }
  // Whether the draft had any content when `adapt` last ran; it tells the first content from later
  // edits.
  let isWritten = false
  const form = createSettingsForm<TickerForm>({
    fields,
    adapt({ enabled, goals: chosen, lines: written }) {
      // True only for a draft that was empty so far, over a saved ticker without lines. Setting
      // `isWritten` before `enter` keeps this to one time, so someone who then switches the ticker
      // off while the text stands isn't overruled.
      const isBegun = !isWritten && desk.status?.state.ticker.lines.length === 0
      isWritten = chosen.length + written.length > 0
      // Whoever writes its first lines wants viewers to read them.
      if (isBegun && isWritten && !enabled) enter(fields.enabled, true)
    },
    button: { label: 'Save ticker', id: 'tickerSave', kind: 'primary' },
    actions: [],
    texts: {
      unpaired: 'Connect this computer to a creator to set up the ticker.',
      loading: 'Your goals are still loading.',
      saved: 'Ticker saved.',
      notSaved: 'The ticker was not saved.',
    },
    async save({ enabled, speed, goals: chosen, lines: written }) {
      // Ticked goals come first and written lines after them, each group in its own order.
      const shown: Ticker['lines'] = [
        ...chosen.map((goalId) => ({ kind: 'goal' as const, goalId })),
        ...written.map((text) => ({ kind: 'text' as const, text })),
      ]
      // The form gets back what the desk's answer holds, not what was sent.
      const { state } = await desk.change({ action: 'ticker', ticker: { enabled, speed, lines: shown } })
      return formOf(state.ticker)
    },
  })
  desk.draws(() => {
    const { status, creator } = desk
    // Goals are offered before the form is filled, so that the saved ids have choices to match.
    // Without a status the offer is empty.
    goals.offer((status?.state.goals ?? []).map(({ id, label }) => ({ value: id, label })))
    form.update({ creator, settings: status && formOf(status.state.ticker) })
  })
  return createCard(
    { id: 'tickerSettings', title: 'Ticker', findBy: 'news, scrolling text, marquee' },
    element('div', { class: 'fieldRow narrow' }, fields.enabled.root),
    element('div', { class: 'fieldRow narrow' }, fields.speed.root),
    goals.root,
    lines.root,
    form.foot,
    place,
  )
}
