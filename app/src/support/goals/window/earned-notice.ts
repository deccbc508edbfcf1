/*
 * Shows the giveaways that goals have earned and sees each one recorded as given. A change at the
 * desk feeds `EarnedGiveaways`, and `draw` turns its open goals into rows. A press goes through
 * `give`: with a provided `start` it opens the giveaway and records when called back, without one
 * it records at once. Records run one after another, each with its own retries.
 */
import { wait } from '../../../base/core/wait.ts'
import { createButton, createCard, element, replaceKeyedChildren, show } from '../../../base/page-tools/window/index.ts'
import { EarnedGiveaways } from '../earned-giveaways.ts'
import { giveawaysToGive } from '../goal-counting.ts'
import type { TrackedGoal } from '../goal-set.ts'
import { earnedWords } from '../goal-words.ts'
import type { GoalSetDesk } from './desks.ts'

/** Opens the creator's giveaway with the goal's prize. `given` is called once viewers can enter it. */
export type StartGiveaway = (goal: TrackedGoal, given: () => void) => void

export interface EarnedNotice {
  readonly root: HTMLElement
  give(goal: TrackedGoal): void
  giveLabel(goal: TrackedGoal): string
  provideGiveaway(start: StartGiveaway): void
}

export interface EarnedNoticeOptions {
  desk: GoalSetDesk
  /** Records that one of the goal's giveaways was given. */
  send(creatorId: string, goal: TrackedGoal): Promise<unknown>
  say(words: string, failed?: true): void
}

/**
 * The pause grows with each try: 2, 4 and 6 seconds, so it gives up after about 12 seconds of
 * waiting.
 */
const MOST_TRIES = 4
const PAUSE = 2_000

/** Tells the creator of every giveaway that their goals have earned, until it is given. */
export function createEarnedNotice({ desk, send, say }: EarnedNoticeOptions): EarnedNotice {
  const earned = new EarnedGiveaways()
  const list = element('ul', { class: 'rows' })
  // It stands over the tools of a small Live screen, and comes back once there is another one to give.
  const later = createButton('Later', 'quiet', () => {
    for (const { id } of earned.open) earned.putAside(id)
    draw()
  })
  const root = createCard({ id: 'goalGiveawayNotice', title: 'Giveaways to give', aside: later }, list)
  let start: StartGiveaway | undefined
  let recorded: Promise<void> = Promise.resolve()

  // A failed `send` ends in a sentence instead of a rejection, so the queue in `recorded` goes on
  // to the next giveaway.
  async function record(creatorId: string, goal: TrackedGoal): Promise<void> {
    for (let tries = 1; ; tries += 1) {
      try {
        await send(creatorId, goal)
        if (creatorId === desk.creator) say(`Giveaway counted as given for ${goal.label}.`)
        return
      } catch {
        // Once another creator is in force, the former one's giveaway is neither retried nor
        // spoken of.
        if (creatorId !== desk.creator) return
        if (tries === MOST_TRIES) {
          say(
            `Your giveaway opened, but ${goal.label} could not be marked as given. Its count was kept; check the goal.`,
            true,
          )
          return
        }
        await wait(PAUSE * tries)
      }
    }
  }

  function give(goal: TrackedGoal): void {
    const { creator, status } = desk
    // The goal that a button was drawn with may be out of date, so the desk's present one decides
    // whether anything is left to give.
    const known = status?.state.goals.find(({ id }) => id === goal.id)
    if (!known || giveawaysToGive(known) === 0) {
      say('That goal has no giveaway left to give. Its count may have been reset.', true)
      return
    }
    // Creator and goal are fixed at the press, so a callback that comes late is still recorded for
    // the creator who pressed.
    const given = () => {
      recorded = recorded.then(() => record(creator, known))
    }
    if (start) start(known, given)
    else given()
  }

  const giveWords = () => (start ? 'Start giveaway' : 'Mark as given')
  function giveLabel(goal: TrackedGoal): string {
    const left = giveawaysToGive(goal)
    return left > 1 ? `${giveWords()} (${left} to give)` : giveWords()
  }

  function draw(): void {
    const label = (goal: TrackedGoal) => (earned.open.length > 1 ? `${giveWords()}: ${goal.label}` : giveWords())
    // The key holds all that a row shows. A status that changes none of it keeps the row and its
    // button in place.
    replaceKeyedChildren(
      list,
      earned.open,
      (goal) => JSON.stringify([goal.id, earnedWords(goal), label(goal)]),
      (goal) =>
        element(
          'li',
          { class: 'row' },
          element('p', { dir: 'auto', text: earnedWords(goal) }),
          createButton(label(goal), 'primary', () => {
            // With a giveaway to open, the row goes at once. Without one it stays until a new
            // status shows the giveaway as given.
            if (start) earned.putAside(goal.id)
            draw()
            give(goal)
          }),
        ),
    )
    show(root, earned.open.length > 0)
  }
  // No status means that the creator's goals aren't loaded, so nothing open may remain on show.
  desk.draws(() => {
    if (desk.status) earned.take(desk.status)
    else earned.clear()
    draw()
  })

  return {
    root,
    give,
    giveLabel,
    provideGiveaway(next) {
      // The words on the buttons depend on `start`, so rows already shown are drawn again.
      start = next
      draw()
    },
  }
}
