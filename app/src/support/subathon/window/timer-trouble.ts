import type { Unseen } from '../../../stream/project-editor/window/index.ts'
import type { CounterTrouble } from '../../support-feed/window/index.ts'
import type { SubathonSnapshot } from '../bridge.ts'
import { allRulesOn, type TimerOutput, type TimerSettings } from '../timer-settings.ts'
import { missedSentence, type TimerDesk } from './timer-desk.ts'

/** Whether nothing that viewers pay for makes the timer longer. */
export function addsNothing({ values, rules }: TimerSettings): boolean {
  return !values.enabled && !rules.some(({ enabled }) => enabled)
}

export function withUsualTimes(settings: TimerSettings): TimerSettings {
  return { ...settings, rules: allRulesOn(settings.rules) }
}

/** Why the projects don't show the timer, whether or not it runs; nothing when they are to. */
export function unseenTimer({ visible, source }: TimerOutput): string | undefined {
  if (!visible) return 'Viewers don’t see it: it is switched off under “Show the timer on stream”.'
  return source === 'separate' ? 'It is shown in a browser source of its own, and not here.' : undefined
}

/** Whether the projects are to show the timer now. */
export function isForViewers({ mode, output }: SubathonSnapshot['state']): boolean {
  return mode === 'running' && !unseenTimer(output)
}

/** What keeps support from adding time, or viewers from seeing it, although the creator means them to. */
export function timerTrouble(
  desk: Pick<TimerDesk, 'snapshot' | 'clock' | 'press'>,
  unseen: () => Pick<Unseen, 'action' | 'mend'> | undefined,
): CounterTrouble | undefined {
  const { snapshot, clock } = desk
  if (!snapshot?.moduleEnabled) return undefined
  const { mode, recoveryRequired, settings } = snapshot.state
  if (mode === 'paused' && recoveryRequired) {
    const paused = `Tavrin paused your subathon with ${clock.text} left. Support doesn’t add time until you resume it.`
    return {
      sentence: [paused, missedSentence(snapshot)].filter(Boolean).join(' '),
      action: 'Resume the timer',
      mend: () => desk.press({ action: 'resume' }),
    }
  }
  if (mode !== 'running') return undefined
  if (addsNothing(settings)) {
    return {
      sentence: 'Your subathon runs, but no support adds time to it.',
      action: 'Use the usual times',
      mend: () => desk.press({ action: 'settings', settings: withUsualTimes(settings) }),
    }
  }
  const { action, mend } = (isForViewers(snapshot.state) && unseen()) || {}
  if (!action || !mend) return undefined
  return { sentence: 'Your subathon runs, but viewers don’t see its timer.', action, mend: async () => mend() }
}
