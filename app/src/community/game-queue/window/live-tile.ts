/*
 * Shows the viewer queue as a tool with one line for the number waiting, the names of those
 * called, and buttons that change the queue. A press runs through desk.act to the bridge, and the
 * answer supplies both the sentence to say and the state handed back to the desk. Drawing starts
 * again from the desk's state each time, so which buttons show follows the queue as last known
 * there, not which button was pressed.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { countText } from '../../../base/core/counted.ts'
import { createButton, element, onFirstClick, setText, show } from '../../../base/page-tools/window/index.ts'
import type {
  StreamTool,
  ToolBody,
  ToolDesk,
  ToolPanel,
  ToolPlace,
} from '../../../evening/stream-tools/window/index.ts'
import type { gameQueueBridge, QueueView } from '../bridge.ts'
import { newGameQueue } from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import { queueDone, queueNote } from '../queue-words.ts'

export type GameQueueBridge = BridgeOf<typeof gameQueueBridge>

export interface QueueTileOptions {
  bridge: GameQueueBridge
  openQueue(): void
  panel: ToolPanel
  unseen: ToolPlace<QueueView>['unseen']
  /** Who can't join from a chat now, and why; empty while all can. */
  unheard(): string
}

/**
 * Only these two have a fixed sentence. 'next' and 'complete' are absent on purpose of the lookup
 * in press, which then words the result from the returned state.
 */
const said: Partial<Record<QueueAction['action'], string>> = { open: 'Queue open.', pause: 'Queue paused.' }

/** The queue on the Live screen: who plays, and the two or three buttons between two games. */
export function queueTile({ bridge, openQueue, panel, unseen, unheard }: QueueTileOptions): StreamTool<QueueView> {
  // Stands in until the desk has a state, so that draw can read waiting and called without checks.
  // The count still shows '--' then, because it tests desk.state and not this.
  const nobody = newGameQueue('preview', new Date().toISOString())

  function create(desk: ToolDesk<QueueView>): ToolBody {
    const value = element('p', { dir: 'auto' })
    // The creator invites them one by one, and needs each name whole.
    const party = element('p', {})
    const press = (label: string, action: 'open' | 'pause' | 'next' | 'complete') =>
      createButton(
        label,
        'secondary',
        onFirstClick(() =>
          desk.act(async (creatorId) => {
            const asked: QueueAction = { action }
            const state = await bridge.gameQueueAction({ ...asked, creatorId })
            // Pausing says 'Queue paused.' whatever state came back. 'next' has no entry in said,
            // so it takes queueDone's words, or 'Queue saved.' when the answer holds no state.
            return { said: said[action] ?? (state.state ? queueDone(asked, state.state) : 'Queue saved.'), state }
          }),
        ),
      )
    const next = press('Call next', 'next')
    const complete = press('Done', 'complete')
    const open = press('Open queue', 'open')
    const pause = press('Pause queue', 'pause')
    return {
      value,
      actions: [next, complete, open, pause],
      more: [party],
      draw() {
        const state = desk.state?.state ?? nobody
        setText(value, desk.state ? `${countText(state.waiting.length)} waiting` : '--')
        // The two marks isolate each name's writing direction, so a right-to-left name can't
        // reorder the commas or the names beside it.
        setText(party, state.called.map(({ name }) => `\u2068${name}\u2069`).join(', '))
        show(party, state.called.length > 0)
        desk.allow(next, state.waiting.length === 0 ? 'Nobody is waiting.' : '')
        desk.allow(complete)
        desk.allow(open)
        desk.allow(pause)
        show(complete, state.called.length > 0)
        // A party is finished before the next one is called.
        show(next, state.called.length === 0)
        // Exact opposite of the test for pause, so one of the two shows at a time: a queue that is
        // enabled with mode 'closed' offers open and hides pause.
        show(open, !state.enabled || state.mode !== 'open')
        show(pause, state.enabled && state.mode === 'open')
        return desk.state ? queueNote(state) : 'Loading…'
      },
      targets: [next, complete, open, pause],
    }
  }

  return {
    title: 'Viewer queue',
    keywords: ['queue', 'players', 'party', 'line'],
    module: 'queue',
    waiting: 'Waiting for the saved queue.',
    settings: { label: 'Manage queue', open: openQueue },
    load: (creatorId) => bridge.gameQueue(creatorId),
    create,
    panel,
    // A queue that is off or not open gives an empty string without asking, since nobody could
    // join it from a chat anyway.
    unheard: ({ state }) => (state?.enabled && state.mode === 'open' ? unheard() : ''),
    place: { unseen, wanted: ({ state }) => state?.enabled === true },
  }
}
