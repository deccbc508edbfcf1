/*
 * Describes the poll as a tool of the Live screen: how it is loaded, what its tile shows and which
 * buttons act on it. A press sends its action over the bridge and gives the desk the returned poll
 * as its state, with a sentence to say. `draw` works from that state, in which undefined means not
 * loaded yet and null means no poll.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type {
  StreamTool,
  ToolBody,
  ToolDesk,
  ToolPanel,
  ToolPlace,
} from '../../../evening/stream-tools/window/index.ts'
import type { pollsBridge } from '../bridge.ts'
import { type PollButton, pollHindrance, pollNote } from '../poll-words.ts'
import type { PollView } from '../shared-poll.ts'

export type PollsBridge = BridgeOf<typeof pollsBridge>

export interface PollTileOptions {
  bridge: PollsBridge
  panel: ToolPanel
  unseen: ToolPlace<PollView | null>['unseen']
  /** Who can't vote from a chat now, and why; empty while all can. */
  unheard(): string
}

const said = { close: 'Voting closed.', hide: 'Poll hidden from stream.', show: 'Poll shown on stream.' } as const

/** The poll on the Live screen: how viewers vote, and what ends or hides it. */
export function pollTile({ bridge, panel, unseen, unheard }: PollTileOptions): StreamTool<PollView | null> {
  function create(desk: ToolDesk<PollView | null>): ToolBody {
    const value = element('p', { dir: 'auto' })
    // Starting is left out of the type, since it needs the settings of a whole poll and a press
    // here sends nothing but the action.
    const press = (label: string, action: Exclude<PollButton, 'start'>) =>
      createButton(label, 'secondary', () =>
        desk.act(async (creatorId) => ({
          // The tile says it of one that viewers can't see.
          said: action === 'show' && unseen() ? '' : said[action],
          state: await bridge.sharedPollAction({ creatorId, action }),
        })),
      )
    const close = press('Close voting', 'close')
    const hide = press('Hide poll', 'hide')
    const showOn = press('Show poll', 'show')

    return {
      value,
      actions: [close, showOn, hide],
      draw() {
        const { state: poll } = desk
        setText(value, poll === undefined ? 'Loading…' : (poll?.question ?? 'No poll running'))
        // Passes true where the card passes `isOn()`, so the tile doesn't consult the feature
        // switch before it lets voting be closed.
        desk.allow(close, pollHindrance('close', poll, true))
        desk.allow(hide)
        desk.allow(showOn)
        show(close, Boolean(poll))
        // Compared with true and false instead of being negated, so that without a poll neither
        // this button nor the next one shows. With a poll, exactly one of them does.
        show(hide, poll?.visible === true)
        show(showOn, poll?.visible === false)
        return poll ? pollNote(poll) : ''
      },
      targets: [close, showOn, hide],
    }
  }

  return {
    title: 'Poll',
    keywords: ['poll', 'vote'],
    module: 'poll',
    waiting: 'Waiting for the poll.',
    settings: { label: 'New poll' },
    load: (creatorId) => bridge.sharedPoll(creatorId),
    create,
    panel,
    // Empty for a closed poll or none, where it no longer matters who can't vote.
    unheard: (poll) => (poll?.status === 'open' ? unheard() : ''),
    place: { unseen, wanted: (poll) => poll?.visible === true },
  }
}
