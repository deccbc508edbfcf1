/*
 * Carries out what the creator does with the queue: opening, pausing, calling, reordering,
 * removing and changing settings. An action picks its deed from a table, and the deed changes a
 * copy of the state in place or throws a sentence to show. Once the deed is done, the closing
 * check runs on the copy, which is then returned. Starting anew skips all of this and builds a
 * fresh queue.
 */
import {
  finishClosed,
  type GameQueueState,
  newGameQueue,
  type QueueSettings,
  queueSentences,
  queueSettings,
} from './game-queue.ts'

export type QueueAction =
  | { action: 'settings'; settings: Partial<QueueSettings> }
  | { action: 'open' | 'pause' | 'close' | 'end' | 'next' | 'complete' | 'new' }
  | { action: 'call' | 'remove' | 'up' | 'down'; key: string }

type Deed = (state: GameQueueState, asked: { key?: string; settings?: Partial<QueueSettings>; now: string }) => void

function refuseWhen(hindered: boolean, sentence: string): void {
  if (hindered) throw new Error(sentence)
}

/** What must be so before anybody is called. */
function requireCalling({ enabled, mode, called }: GameQueueState, whom: string, others: string): void {
  refuseWhen(!enabled, queueSentences.openFirst)
  refuseWhen(mode === 'paused', `Resume the queue before calling ${whom}.`)
  refuseWhen(called.length > 0, `Finish or remove the called players before calling another ${others}.`)
}

/**
 * Swaps a waiting player with the neighbour above (-1) or below (1).
 */
const move =
  (by: 1 | -1): Deed =>
  (state, { key }) => {
    const { waiting, called } = state
    const from = waiting.findIndex((player) => player.key === key)
    // A called player isn't in the waiting list either, so this has to come before the check for a
    // missing one, which would otherwise say that they are gone.
    refuseWhen(
      called.some((player) => player.key === key),
      'Only waiting players can be reordered.',
    )
    refuseWhen(from < 0, queueSentences.gone)
    const to = from + by
    const [player, other] = [waiting[from]!, waiting[to]]
    // The first can't go further up, nor the last further down.
    if (other) state.waiting = waiting.with(from, other).with(to, player)
  }

const deeds = {
  settings(state, { settings }) {
    const next = queueSettings({ ...state.settings, ...settings })
    // Checked before the new settings are stored: with three waiting, a maximum of 2 is refused
    // rather than anybody dropped.
    refuseWhen(state.waiting.length > next.maximum, queueSentences.lineup)
    state.settings = next
  },
  open(state, { now }) {
    // Chat lines older than this moment are ignored. Resuming a paused queue keeps it, so that
    // commands sent during the pause still count.
    if (!state.enabled) state.startedAt = now
    state.enabled = true
    state.mode = 'open'
  },
  pause(state) {
    refuseWhen(!state.enabled, queueSentences.openFirst)
    state.mode = 'paused'
  },
  close(state) {
    state.mode = 'closed'
  },
  end(state) {
    state.enabled = false
    state.mode = 'closed'
  },
  next(state) {
    requireCalling(state, 'the next party', 'party')
    refuseWhen(state.waiting.length === 0, 'No players are waiting.')
    const { partySize } = state.settings
    // If fewer wait than the party holds, whoever is there gets called.
    state.called = state.waiting.slice(0, partySize)
    state.waiting = state.waiting.slice(partySize)
  },
  call(state, { key }) {
    requireCalling(state, 'a player', 'player')
    const player = state.waiting.find((one) => one.key === key)
    if (!player) throw new Error('That player is no longer waiting.')
    state.called = [player]
    state.waiting = state.waiting.filter((one) => one !== player)
  },
  complete(state) {
    state.called = []
  },
  remove(state, { key }) {
    const stays = (player: { key: string }) => player.key !== key
    refuseWhen([...state.waiting, ...state.called].every(stays), queueSentences.gone)
    state.waiting = state.waiting.filter(stays)
    state.called = state.called.filter(stays)
  },
  up: move(-1),
  down: move(1),
} satisfies Record<Exclude<QueueAction['action'], 'new'>, Deed>

/** The queue after what the creator did. The given one never changes; a refusal is a sentence for the creator. */
export function queueAction(state: GameQueueState, asked: QueueAction, session: string, now: string): GameQueueState {
  // The lineup goes, the settings stay.
  if (asked.action === 'new') return newGameQueue(session, now, state.settings)
  // A plain lookup would also find inherited names such as "constructor".
  if (!Object.hasOwn(deeds, asked.action)) throw new Error('Unknown game queue action.')
  // Deeds write straight into the state they get, so the copy is what keeps the caller's queue
  // whole when one of them throws.
  const next = structuredClone(state)
  const deed: Deed = deeds[asked.action]
  deed(next, { ...asked, now })
  finishClosed(next)
  return next
}
