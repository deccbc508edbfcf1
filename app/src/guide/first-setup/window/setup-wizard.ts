/*
 * Builds the frame around the steps of the setup and moves between them. The bodies of the steps
 * are put into the page once, and `update()` shows the one that the record names. The buttons
 * write to the record and draw nothing themselves, so `update()` has to run after a change of the
 * record or the status. The record's scope tells when another creator has taken over.
 */
import {
  allowUnless,
  createButton,
  element,
  onFirstClick,
  setAttribute,
  setButtonKind,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { setupEssentialsReady, setupFinishAction, setupLeaveLabel } from '../first-run-setup.ts'
import type { SetupRecord } from '../setup-record.ts'
import { setupSteps } from '../setup-steps.ts'
import { essentialsOf } from './review-step.ts'
import type { SetupStep } from './setup-step.ts'

/** Pixels between the header, where it covers the panel, and the step's heading. */
const ROOM_ABOVE = 16

export interface SetupWizard {
  readonly root: HTMLElement
  update(): void
}

/** Leads through `setupSteps`, one after another. `close` is called once the creator finishes or leaves. */
export function createSetupWizard(
  { status: view }: Pick<Shell, 'status'>,
  record: SetupRecord,
  steps: readonly SetupStep[],
  close: () => void,
): SetupWizard {
  const last = steps.length - 1
  let scope = record.scope
  // A record that names a step beyond the list is held to the last one: with three steps, 5
  // becomes index 2.
  const current = () => Math.min(record.step, last)
  const count = element('p', { class: 'eyebrow' })
  const title = element('h2', { tabIndex: -1 })
  // Marks and titles come from `setupSteps`, the bodies from `steps`. One index serves both, so
  // the two lists have to keep the same order.
  const marks = setupSteps.map(({ label }, index) => createButton(label, 'quiet', () => open(index)))
  const reason = element('p', { class: 'help', id: 'setupReason' })
  const leave = createButton('', 'quiet', leaveSetup, { id: 'setupLeave' })
  // The second of two quick clicks was meant for the step before: it would skip one that nobody has seen.
  const next = createButton('Continue', 'primary', onFirstClick(goOn), { id: 'setupContinue' })
  const root = element(
    'section',
    { id: 'setupWizard', class: 'card setupWizard', 'aria-label': 'Guided setup' },
    element(
      'header',
      { class: 'setupHead' },
      element('div', {}, count, title),
      element('ol', { class: 'setupMarks', 'aria-label': 'Steps' }, ...marks.map((mark) => element('li', {}, mark))),
    ),
    ...steps.map((step) => step.root),
    element('footer', { class: 'setupFoot' }, leave, reason, next),
  )

  function open(index: number): void {
    record.openStep(index)
    bringIntoView()
  }

  /** The heading is read first, and lies below whatever of the header covers the panel. */
  function bringIntoView(): void {
    const panel = root.closest('.panel')
    const header = document.querySelector('.brand')
    // With the header ending at 80 and the panel starting at 20, 60 pixels are covered and the
    // margin becomes 76. A header that ends above the panel gives a negative number, which counts
    // as 0.
    const covered = panel && header ? header.getBoundingClientRect().bottom - panel.getBoundingClientRect().top : 0
    root.style.scrollMarginTop = `${Math.max(0, covered) + ROOM_ABOVE}px`
    // Focusing would scroll in its own way; `preventScroll` leaves that to `scrollIntoView`, which
    // heeds the margin set above.
    title.focus({ preventScroll: true })
    root.scrollIntoView({ block: 'start' })
  }

  // Worked out anew for the label and for the click, so both follow the status of their moment.
  // Without a status, the essentials count as not ready.
  function finishAction() {
    const ready = view.current !== undefined && setupEssentialsReady(essentialsOf(record, view.current))
    return setupFinishAction(record.complete, ready)
  }

  function goOn(): void {
    if (current() < last) {
      open(current() + 1)
    } else {
      record.finish(finishAction().completes)
      close()
    }
  }

  function leaveSetup(): void {
    // Whoever looks through a completed setup again and leaves doesn't change the record.
    if (!record.complete) record.finish(false)
    close()
  }

  function drawMarks(open: number): void {
    for (const [index, mark] of marks.entries()) {
      setAttribute(mark, 'aria-current', index === open ? 'step' : undefined)
      // Only "Continue" leads on; what was done can be looked at again.
      setFlag(mark, 'disabled', index > open)
    }
  }

  return {
    root,
    update() {
      const { current: status } = view
      // Returns before the scope is taken over, so a change of creator is still noticed by the
      // first call that has a status.
      if (!status) return
      // Hidden steps forget too, and before anything is drawn for the new creator: they would
      // otherwise show the old answers once opened.
      if (scope !== record.scope) for (const each of steps) each.forget?.()
      scope = record.scope
      const index = current()
      const step = steps[index]!
      const obstacle = step.obstacle?.(status) ?? ''
      setText(count, `GUIDED SETUP · STEP ${index + 1} OF ${steps.length}`)
      setText(title, setupSteps[index]!.title)
      drawMarks(index)
      for (const each of steps) show(each.root, each === step)
      // Hidden steps aren't updated; they catch up when they are the current one.
      step.update(status)
      setText(reason, obstacle)
      setText(leave, setupLeaveLabel(record.complete))
      show(leave, index < last)
      setText(next, index < last ? 'Continue' : finishAction().label)
      allowUnless(next, obstacle)
      setAttribute(next, 'aria-describedby', obstacle ? reason.id : undefined)
      setButtonKind(next, step.hasOwnNext?.(status) ? 'secondary' : 'primary')
    },
  }
}
