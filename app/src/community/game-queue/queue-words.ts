/*
 * Puts the queue's state into words for the creator: why a button can't be pressed, how the queue
 * stands and what an action has done. Everything is worked out from the state passed in, and
 * nothing is changed. The hindrances follow the same conditions under which the actions refuse, so
 * a change to one side needs a look at the other.
 */
import { counted } from '../../base/core/counted.ts'
import type { GameQueueState } from './game-queue.ts'
import type { QueueAction } from './queue-actions.ts'

export type QueueButton = Exclude<QueueAction['action'], 'settings' | 'remove' | 'up' | 'down'>

/** Why something can't be pressed; empty when it can. */
export function queueHindrance(button: QueueButton, state: GameQueueState, on: boolean): string {
  const { enabled, mode, waiting, called } = state
  // These three wind a queue down, so they stay usable after the feature is switched off.
  const needsFeature = button !== 'close' && button !== 'end' && button !== 'complete'
  if (!on && needsFeature) return 'Enable Viewer Game Queue above first.'
  if (button === 'open') return enabled && mode === 'open' ? 'The queue is open.' : ''
  if (button === 'complete') return called.length === 0 ? 'Nobody is called.' : ''
  if (button === 'new') return ''
  if (!enabled) return 'Open the queue first.'
  if (button === 'pause') return mode === 'paused' ? 'Entries are already paused.' : ''
  if (button === 'close') return mode === 'closed' ? 'Entries are already closed.' : ''
  if (button === 'end') return ''
  // Only "next" and "call" get this far. A closed queue doesn't hinder them, since those who wait
  // may still play.
  if (mode === 'paused') return 'Resume the queue first.'
  if (called.length > 0) return 'Finish the called party first.'
  return waiting.length === 0 ? 'No players are waiting.' : ''
}

export function queueStanding({ enabled, mode, waiting, called }: GameQueueState, on: boolean): string {
  const lineup = [`${counted(waiting.length, 'player')} waiting`, called.length > 0 && `${called.length} called`]
  if (!on) return ['Viewer Game Queue is disabled', ...lineup].filter(Boolean).join(' · ')
  // A queue that isn't open mentions only those who wait, and only if there are some.
  if (!enabled) return waiting.length > 0 ? `Not open · ${lineup[0]}` : 'Not open'
  const entries = { open: 'Entries open', paused: 'Paused', closed: 'Entries closed' }[mode]
  return [entries, ...lineup].filter(Boolean).join(' · ')
}

/** The same in a few words: "Open · next: Ada" */
export function queueNote({ enabled, mode, waiting: [next] }: GameQueueState): string {
  // A queue that isn't enabled reads as closed, whatever its mode says.
  const standing = { open: 'Open', paused: 'Paused', closed: 'Closed' }[enabled ? mode : 'closed']
  return next ? `${standing} · next: ${next.name || 'viewer'}` : standing
}

/** What is said once an action is done. */
export function queueDone({ action }: QueueAction, { called }: GameQueueState): string {
  // Only a player called singly is named. The next party is given as a number, even a party of
  // one.
  if (action === 'call' && called.length === 1) return `Called ${called[0]!.name}.`
  return action === 'call' || action === 'next' ? `Called ${counted(called.length, 'player')}.` : 'Queue saved.'
}
