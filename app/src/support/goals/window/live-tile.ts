/*
 * Puts the subscription goal on the Live screen, with buttons that add 1 or 5 subs and one that
 * lets support count. A press goes through the desk to `GoalAdds`, which gives it an id and
 * remembers it until its outcome is known. The tile then joins the answer with the reason, if
 * there is one, why support doesn't move the goal that viewers see. Drawing reads only the desk's
 * state and the callbacks, so it can be repeated at will.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { countText } from '../../../base/core/counted.ts'
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Done, StreamTool, ToolBody, ToolDesk, ToolPlace } from '../../../evening/stream-tools/window/index.ts'
import type { SubscriptionGoalStatus } from '../bridge.ts'
import { goalProgress, MOST_QUICK_ADDS } from '../subscription-goal.ts'
import type { Standstill } from './count-support.ts'
import type { GoalsBridge } from './desks.ts'

type TileBridge = Pick<GoalsBridge, 'subscriptionGoalStatus' | 'subscriptionGoalControl'>

/**
 * A press whose outcome isn't known yet. The id makes a second sending recognisable as the same
 * press, and the creator keeps it from being retried on someone else's goal.
 */
interface Attempt {
  creatorId: string
  operationId: string
}

const notCounting = 'Start goal counting in Goal settings first.'

/**
 * Adds subs to the goal, once for each press that the creator means. When nobody knows what became of a press, the next
 * one looks first whether those subs are there.
 */
export class GoalAdds {
  readonly #bridge: TileBridge
  /** By the amount that the button adds. */
  readonly #unclear = new Map<number, Attempt>()

  constructor(bridge: TileBridge) {
    this.#bridge = bridge
  }

  async add(creatorId: string, total: number): Promise<Done<SubscriptionGoalStatus>> {
    // Attempts are kept by amount, so an unclear +1 doesn't get in the way of a +5.
    const kept = this.#unclear.get(total)
    const again = kept?.creatorId === creatorId
    // The old id is used again only for the same creator; otherwise the press is new, and its
    // attempt replaces the one kept for this amount.
    const attempt = again ? kept : { creatorId, operationId: crypto.randomUUID() }
    // Kept before anything is sent. If it were stored after the call, a lost answer would leave no
    // id to look for, and the next press could add twice.
    this.#unclear.set(total, attempt)
    // Only a retry looks first. Suppose +5 went out with an id and its answer got lost: if the
    // goal lists that id, `add` returns here without sending; if not, the same id goes out again.
    // When the look throws, nothing is sent.
    const known = again ? await this.#lookFor(attempt, total) : undefined
    if (known) return { said: `Your earlier +${total} was already added. Nothing was added twice.`, state: known }
    const { operationId } = attempt
    try {
      const state = await this.#bridge.subscriptionGoalControl({ creatorId, action: 'quick-add', total, operationId })
      // Only a confirmed add is forgotten here. After an error the attempt stays, which the
      // promise in the message below relies on.
      this.#unclear.delete(total)
      return { said: `Added ${total} to the goal.`, state }
    } catch (error) {
      const reason = friendlyBridgeError(error, 'The goal did not confirm this add.')
      throw new Error(`${reason} Press +${total} again to retry; it cannot add twice.`)
    }
  }

  /** How the goal stands when it holds the attempt. Throws when nobody can tell any more. */
  async #lookFor({ creatorId, operationId }: Attempt, total: number): Promise<SubscriptionGoalStatus | undefined> {
    const status = await this.#bridge.subscriptionGoalStatus(creatorId).catch((error) => {
      const reason = friendlyBridgeError(error, 'The goal could not be checked.')
      throw new Error(`${reason} Your earlier +${total} is kept; press +${total} again to check and retry.`)
    })
    // A state without the list counts as one without quick adds.
    const { quickAdds = [] } = status.state
    // A missing id proves that the press never arrived only while the list is below its limit. At
    // the limit, the id may have been there and gone, so the code goes on and refuses to guess.
    if (!quickAdds.includes(operationId) && quickAdds.length < MOST_QUICK_ADDS) return undefined
    // Settled either way, found or beyond finding out, so the next press of this amount starts as
    // a new one with a new id. Without this, a full list would block the button for good.
    this.#unclear.delete(total)
    if (quickAdds.includes(operationId)) return status
    throw new Error(
      `Tavrin can no longer confirm whether your earlier +${total} was added, so it was not added again. ` +
        'Check the goal total; correct it in Goal settings if it is missing.',
    )
  }
}

export interface GoalTileOptions {
  openSettings(): void
  /** Whether the creator's further goals count, which this tile doesn't show. */
  othersCount(): boolean
  /** Why support doesn't move the goal that viewers see; nothing while it does. */
  standstill(status: SubscriptionGoalStatus): Standstill | undefined
  /** Lets it. */
  countSupport(): Promise<SubscriptionGoalStatus>
  unseen: ToolPlace<unknown>['unseen']
}

/** The subscription goal on the Live screen, and subs that no platform reported. */
export function goalTile(
  bridge: TileBridge,
  { openSettings, othersCount, standstill, countSupport, unseen }: GoalTileOptions,
): StreamTool<SubscriptionGoalStatus> {
  const adds = new GoalAdds(bridge)

  function create(desk: ToolDesk<SubscriptionGoalStatus>): ToolBody {
    const total = element('span')
    const fill = element('span', { class: 'goalProgressFill' })
    const value = element('p', { class: 'goalTileTotal' }, total, element('span', { class: 'goalProgress' }, fill))
    // Silent while the goal isn't visible at all, since a reason why it doesn't move would then
    // mislead. Called without a state, it judges the one the desk holds.
    const unmoved = (state = desk.state) => (state && !unseen() ? standstill(state) : undefined)
    // Adds the standstill to what was done, judged by the state that came back and not by the
    // older one on the desk. 'Added 5 to the goal.' stays alone when nothing stands still.
    const withStandstill = (done: Done<SubscriptionGoalStatus>) => ({
      ...done,
      said: [done.said, unmoved(done.state)?.sentence].filter(Boolean).join(' '),
    })
    const buttons = [1, 5].map((count) =>
      createButton(
        `+${count}`,
        'secondary',
        () => desk.act(async (creatorId) => withStandstill(await adds.add(creatorId, count))),
        { 'aria-label': `Add ${count} to the goal` },
      ),
    )
    const start = createButton('', 'secondary', () =>
      desk.act(async () => withStandstill({ said: 'Counting new subscriptions.', state: await countSupport() })),
    )

    function draw(): string {
      const { state } = desk.state ?? {}
      // 30 of 120 gives 0.25 and 130 of 120 is capped at 1. A target of 0 or a state still loading
      // gives 0, which avoids a division by zero.
      const share = state && state.target > 0 ? Math.min(1, goalProgress(state) / state.target) : 0
      setText(total, state ? `${countText(goalProgress(state))} / ${countText(state.target)}` : '--')
      fill.style.transform = `scaleX(${share})`
      // The quick adds need the subscription goal itself to be counting; other goals that count
      // don't unlock them.
      for (const button of buttons) desk.allow(button, state?.collecting ? '' : notCounting)
      const still = unmoved()
      setText(start, still?.action ?? '')
      desk.allow(start)
      // A standstill can have a sentence and no action. The button then hides, as there is nothing
      // it could do.
      show(start, still?.action !== undefined)
      if (!state) return 'Loading…'
      // Checked before the other goals, which are mentioned only while this one rests.
      if (state.collecting) return `${state.label} · buttons add to goal only`
      return othersCount() ? 'Only your other goals count' : `${state.label} · not counting`
    }
    return { value, actions: [...buttons, start], draw, targets: buttons }
  }

  return {
    title: 'Community goal',
    keywords: ['goal', 'subs', 'sub goal'],
    module: 'goal',
    waiting: 'Waiting for the saved goal.',
    settings: {
      label: 'Goal settings',
      open: openSettings,
      onlyInFullApp: 'Opens the full app. Goal +1 and +5 work here in Live Mode.',
    },
    load: (creatorId) => bridge.subscriptionGoalStatus(creatorId),
    place: { unseen, wanted: ({ state }) => state.collecting },
    create,
  }
}
