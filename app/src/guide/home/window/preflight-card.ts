/*
 * Runs the pre-stream check when its button is pressed and shows the outcome as a card that stays
 * hidden until then. A run reads the current snapshot and the setup record once and builds the
 * rows anew; later snapshots don't alter them, which is why the time of the check is printed. The
 * button and the card are returned apart, for the caller to place.
 */
import { clockTime, createButton, element, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'
import { type PreflightCheck, preflightChecks, preflightSummary } from '../preflight.ts'

/**
 * Being ready is asked first, so an optional check that is met gets the same tick as a required
 * one. The other two marks tell what can wait from what can't.
 */
function markOf({ ready, optional }: PreflightCheck): string {
  if (ready) return '✓'
  return optional ? '○' : '!'
}

/** The private check before a stream: a button, and the list that it brings. */
export function createPreflight({ status, navigation }: Shell, record: Pick<SetupRecord, 'done'>) {
  const result = element('section', { id: 'preflight', class: 'card', 'aria-label': 'Pre-stream check', hidden: true })
  const button = createButton('Run pre-stream check', 'secondary', run, { id: 'runPreflight' })

  function createRow(check: PreflightCheck): HTMLElement {
    // Made for every row, but handed to the row only where the check isn't met.
    const fix = createButton(check.action, 'secondary', () => navigation.openSidebarRoute(check.route))
    return element(
      'li',
      { class: 'row' },
      element(
        'span',
        { class: 'preflightCheck' },
        element('b', { text: markOf(check), 'data-ready': String(check.ready) }),
        element('span', { text: check.label + (check.optional && !check.ready ? ' (optional)' : '') }),
      ),
      !check.ready && fix,
    )
  }

  function run(): void {
    // Before the first snapshot there is nothing to judge, so a press does nothing and the card
    // stays as it is.
    if (!status.current) return
    const checks = preflightChecks(status.current, record)
    // The negative tab index lets the script move the focus here without making the heading a stop
    // for the Tab key.
    const summary = element('h3', { role: 'status', tabIndex: -1, text: preflightSummary(checks) })
    const closing = `Checked ${clockTime(Date.now())}. Nothing was posted publicly.`
    result.replaceChildren(
      summary,
      element('ul', { class: 'rows' }, ...checks.map(createRow)),
      element('p', { class: 'caption', text: closing }),
    )
    // The card has to be visible first, as a hidden element takes no focus. Focusing doesn't
    // scroll, so that the next line alone decides where the page stops: at the top of the card.
    show(result, true)
    summary.focus({ preventScroll: true })
    result.scrollIntoView({ block: 'start' })
  }

  // A result belongs to the creator it was made for, so it goes away when another one takes over.
  // Other changes leave it standing.
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) show(result, false)
  })
  return { button, result }
}
