/*
 * Builds the card that shows the subscription total and holds the buttons to start, pause, reset
 * and correct it, along with a form for title and target. Presses go through the desk and report
 * on one status line, which the notice for a reached milestone shares. The draw callback derives
 * the rest from the desk's state: the standing, the progress bar, the hints and which buttons can
 * be used. Title and target have their own form and save under their own revision.
 */
import type { PlatformId } from '../../../base/core/platforms.ts'
import { whenNeeded } from '../../../base/core/when-needed.ts'
import {
  allowUnless,
  createButton,
  createCard,
  createNumberField,
  createStateWord,
  createStatusLine,
  createTextField,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { LARGEST_TARGET, LONGEST_LABEL } from '../milestone-record.ts'
import { countsTikTokGifts, goalProgress } from '../subscription-goal.ts'
import { countsOnlyByHand, missesTikTokSubs, NO_TIKTOK_SUBS } from '../tiktok-subs.ts'
import type { SubscriptionDesk } from './desks.ts'
import { createReachedMilestone } from './reached-milestone.ts'
import { showStanding } from './standing-word.ts'
import { createSubscriptionForm } from './subscription-form.ts'

/**
 * Up to four decimals, as coins can count as parts of a sub: 12.34567 is shown as 12.3457 and
 * 1234.5 as 1,234.5.
 */
const numbers = whenNeeded(() => new Intl.NumberFormat('en-US', { maximumFractionDigits: 4 }))
const failed = 'Action failed. Your saved total is kept. Refresh before trying again.'
const subscriptions = { metric: 'subs', platforms: [] } as const
const instead = 'Let coins count as parts of a sub below, or add subs on the Live page.'
const resetQuestion = 'Reset the subscription giveaway total to 0? Your target is kept. This cannot be undone.'

export interface SubscriptionCardOptions {
  /** Whether viewers see it, and the way there. */
  onStream: HTMLElement
  /** It counts now: lets the goals of the other pages follow. */
  started(): void
  used(): readonly PlatformId[]
}

/** The count itself, and what is pressed while it grows. */
export function createSubscriptionCard(
  shell: Pick<Shell, 'frame'>,
  desk: SubscriptionDesk,
  { onStream, started, used }: SubscriptionCardOptions,
): HTMLElement {
  const word = createStateWord('quiet', '')
  const total = element('p', { class: 'goalTotal', role: 'status' })
  const fill = element('div', { class: 'goalProgressFill' })
  const health = element('p', { class: 'help' })
  const noSubs = element('p', { class: 'help', text: `${NO_TIKTOK_SUBS} ${instead}` })
  const line = createStatusLine('subscriptionGoalStatus')
  // These three actions carry no revision, unlike a correction: none of them holds a number that
  // was worked out from an earlier total.
  const press = (action: 'start' | 'stop' | 'reset', words: string) => desk.press({ action }, line, words, failed)
  // The goals of the other pages follow only if the press succeeded; after a failure `started`
  // isn't called.
  const start = createButton('Start counting', 'primary', async () => {
    if (await press('start', 'Counting new subscriptions.')) started()
  })
  const stop = createButton('Pause counting', 'secondary', () => void press('stop', 'Counting is paused.'))
  const reset = createButton('Reset total', 'secondary', async () => {
    if (await shell.frame.confirmInApp(resetQuestion, 'Reset the total?')) void press('reset', 'Counting again from 0.')
  })

  const correction = createNumberField('The right total', { least: 0, most: LARGEST_TARGET })
  const correct = createButton('Correct total', 'secondary', () => {
    // The status can be taken for granted here because the correction is shown only once a state
    // has loaded.
    const { state } = desk.status!
    // A number outside the allowed range is reported on the shared line and nothing is sent.
    const fault = correction.fault?.()
    if (fault) line.say(fault, 'bad')
    else {
      // A correction sets the total outright, so it names the revision it was based on.
      const asked = { action: 'correct', total: correction.read(), expectedRevision: state.revision } as const
      void desk.press(asked, line, 'Total corrected.', failed)
    }
  })

  /** Offered only while counting is paused: the number that is typed here would replace a sub that has just come. */
  const corrections = element('div', { class: 'goalCorrection' }, correction.root, correct)

  const fields = {
    label: createTextField('Title', { maxLength: LONGEST_LABEL }),
    target: createNumberField('Target', { least: 1, most: LARGEST_TARGET }),
  }
  const form = createSubscriptionForm(desk, {
    fields,
    button: 'Save title and target',
    texts: { saved: 'Saved.', notSaved: failed },
    // Title and target alone are compared and saved. The growing total stays out, or each new sub
    // would look like a change to the settings made elsewhere.
    read: ({ label, target }) => ({ label, target }),
    save: ({ label, target }, expectedRevision) => ({ action: 'settings', label, target, expectedRevision }),
  })

  desk.draws(() => {
    const { status, busy, trouble, creator } = desk
    const { state, moduleEnabled } = status ?? {}
    const counts = state?.collecting === true
    // Once gifts count, TikTok does move the goal, so both the “Only by hand” standing and the
    // hint about missing subs are dropped.
    const hasGifts = state !== undefined && countsTikTokGifts(state)
    showStanding(word, desk, !hasGifts && countsOnlyByHand(subscriptions, used()))
    show(noSubs, !hasGifts && missesTikTokSubs(subscriptions, used()))
    setText(total, state ? `${numbers().format(goalProgress(state))} / ${numbers().format(state.target)}` : '–')
    // Capped at 1 so that the bar stays within its frame: 25 of 100 gives 0.25, 150 of 100 gives
    // 1. Without a state it is empty.
    fill.style.transform = `scaleX(${state ? Math.min(1, goalProgress(state) / state.target) : 0})`
    // The status's own health text comes first. Without a status, a connected creator reads the
    // desk's trouble, if there is one, and anyone else is asked to connect.
    const waiting = creator ? trouble : 'Connect Tavrin to load your saved subscription counter.'
    setText(health, status?.health ?? waiting)
    show(start, !counts)
    show(stop, counts)
    const unknown = 'Wait for your saved counter to load before changing it.'
    const off = moduleEnabled ? '' : 'Enable Community goal in Feature Library first.'
    // A counter that hasn't loaded is named before a module that is off, since without a state the
    // module's setting isn't known either. An empty text means that nothing stands in the way.
    const obstacle = state ? off : unknown
    for (const button of [start, reset]) allowUnless(button, obstacle, busy)
    // Pausing is held back only while the desk is busy, so a running count can be paused even when
    // the module is switched off.
    setFlag(stop, 'disabled', busy)
    show(corrections, state !== undefined && !counts)
    setFlag(correct, 'disabled', busy)
  })

  return createCard(
    { id: 'subscriptionGoal', title: 'Subscription goal', aside: word, findBy: 'sub goal, membership goal' },
    element('div', {}, total, element('div', { class: 'goalProgress' }, fill)),
    createReachedMilestone(shell, desk, line),
    health,
    noSubs,
    element('div', { class: 'actions' }, start, stop, reset),
    line.root,
    element('div', { class: 'fieldRow' }, fields.label.root, fields.target.root),
    form.foot,
    corrections,
    onStream,
  )
}
