/*
 * Turns the studio state and the live modules and goals into a goal count and a countdown text,
 * and tells how long to wait until the countdown reads differently. Both methods take the time
 * from `countdownNow`, so the wait fits the text shown.
 */
import { countText } from '../../../base/core/counted.ts'
import { untilNextSecond } from '../../../base/core/minutes-and-seconds.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { normalizeStreamGoals, STREAM_GOALS } from '../../../support/goals/stream-goals.ts'
import { countdownPresentation } from '../../countdown/countdown-presentation.ts'
import { countdownNow } from '../../countdown/overlay/countdown-clock.ts'
import { LIVE_MODULES } from '../../overlay-widgets/studio-state.ts'
import type { SceneDetails } from '../../scenes/overlay/scene-kit-widget.ts'

/** What the words of a scene can end in: the goal's count, or the countdown. */
export const sceneDetails: SceneDetails = {
  live: [LIVE_MODULES, STREAM_GOALS],
  read(state, live, preview) {
    const { subscription } = normalizeStreamGoals(live[STREAM_GOALS])
    // Live numbers go first only for a goal of subscriptions; without them the saved ones stand.
    const counted = state.goalMetric === 'subscriptions' ? subscription : undefined
    const { current, target } = counted ?? { current: state.goalCurrent, target: state.goalTarget }
    const module = ((live[LIVE_MODULES] ?? []) as WidgetModulePreference[]).find(({ id }) => id === 'countdown')
    const now = countdownNow(state.countdownEndsAt)
    const countdown = countdownPresentation({ ...state, countdownEnabled: true }, module, preview, now)
    return {
      goal: `${countText(current)} / ${countText(target)}`,
      countdown: countdown.visible ? countdown.text : '',
    }
  },
  changesIn({ countdownEndsAt }) {
    const left = Date.parse(countdownEndsAt) - countdownNow(countdownEndsAt)
    // An end that has passed gives nothing, and so does text that is no date, as NaN is not above
    // 0.
    return left > 0 ? untilNextSecond(left) : undefined
  },
}
