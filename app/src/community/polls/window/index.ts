/*
 * Mounts the polls page and the poll tile of the Live screen on the window shell. Both use the
 * same bridge, but the page works through its own `CreatorDesk`, while the tile gets a desk from
 * the stream tools. The card is built inside the callback handed to `frame.place`, which also
 * fills `card` and `follow`, so both are unset until then. Changes of a feature switch or of the
 * creator are passed on to the page's desk.
 */
import './polls.css'
import { createPageSwitch } from '../../../base/feature-switches/window/index.ts'
import { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { whoCantJoin } from '../../../chat/chat-readers/chats-being-read.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { linkInspector, type StudioWidget } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { PollView } from '../shared-poll.ts'
import { type PollsBridge, pollTile } from './live-tile.ts'
import { createPollCard, type PollOrder } from './poll-card.ts'

export interface PollsOptions {
  tools: Pick<StreamTools, 'provide'>
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'createPlace' | 'unseen'>
}

export const pollStudioWidget = (navigation: Pick<Shell['navigation'], 'openSidebarRoute'>): StudioWidget => ({
  label: 'Poll',
  help: 'Your question, and how viewers vote.',
  modules: ['poll'],
  inspector: linkInspector('Write a poll', () => navigation.openSidebarRoute(ROUTE)),
})

const PANEL = 'pollsPanel'
const ROUTE = 'shared-poll'

/** The page of polls, and their tile on the Live screen. */
export function mountPolls(shell: Shell, bridge: PollsBridge, { tools, studio, editor }: PollsOptions): void {
  const { frame, navigation, status } = shell
  const { switches } = studio.tools
  const desk = new CreatorDesk<PollView | null, PollOrder>({
    creator: () => status.creator,
    load: (creatorId) => bridge.sharedPoll(creatorId),
    act: (creatorId, order) => bridge.sharedPollAction({ creatorId, ...order }),
    notLoaded: 'Could not load the poll. Choose Refresh poll to retry.',
    notDone: 'Could not confirm this poll action. Refresh before repeating.',
  })
  const unseen = () => editor.unseen('poll')
  const unheard = (isOpen: boolean) => whoCantJoin(status.current, isOpen)
  let card: HTMLElement | undefined
  // Does nothing until the card is made, because `opened` calls it without asking whether that has
  // happened.
  let follow = () => {}

  function opened(): void {
    // Loads once by itself, so that the poll is asked for even while `follow` still does nothing.
    void desk.load()
    follow()
  }

  navigation.provide(ROUTE, { panel: PANEL, feature: 'poll', opened })
  frame.place(
    () => {
      const availability = createPageSwitch(shell, switches, 'poll')
      const made = createPollCard({
        desk,
        // A function and not a value: the card asks again at each draw, which is why a redraw is
        // enough when a switch changes.
        isOn: () => !switches.isOff('poll'),
        availability: availability.root,
        isSeen: () => !unseen(),
        unheard,
        place: editor.createPlace('poll', 'Viewers see it on your open project while a poll runs.'),
      })
      follow = made.follow
      card = made.root
      return card
    },
    { panel: PANEL, routes: [ROUTE] },
  )
  tools.provide(
    'poll',
    pollTile({
      bridge,
      panel: {
        title: 'Polls',
        root() {
          // Makes sure that the callback above has run and set `card`. Without it, the `!` in the
          // next line could hand the panel undefined.
          frame.makeCards(ROUTE)
          return card!
        },
        opened,
      },
      unseen,
      // Passes true because the tile asks this only while a poll is open.
      unheard: () => unheard(true),
    }),
  )
  switches.onChange(() => desk.redraw())
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) desk.creatorChanged()
  })
}
