/*
 * Puts the queue's page together from three cards and adds a tile to the Live screen. One desk
 * holds the current creator's queue: the cards read from it and send actions through it over the
 * bridge. Changes also arrive unasked from the bridge and go to both the desk and the tile.
 * Switches and status only cause a redraw, unless the creator has changed.
 */
import './game-queue.css'
import { createPageSwitch } from '../../../base/feature-switches/window/index.ts'
import { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { whoCantJoin } from '../../../chat/chat-readers/chats-being-read.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { linkInspector, type StudioWidget } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { QueueView } from '../bridge.ts'
import type { QueueAction } from '../queue-actions.ts'
import { type GameQueueBridge, queueTile } from './live-tile.ts'
import { createQueueCard } from './queue-card.ts'
import { createQueueSettingsCard } from './queue-settings.ts'
import { createQueueSourceCard } from './queue-source.ts'

/**
 * Each neighbour is narrowed to the few members used here, so little has to be supplied to mount
 * the page.
 */
export interface GameQueueOptions {
  tools: Pick<StreamTools, 'provide'>
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'createPlace' | 'unseen'>
  copy(text: string): Promise<unknown>
}

/**
 * The route's constant is declared further down. That works because it is read only on a click,
 * long after the module has loaded.
 */
export const queueStudioWidget = (navigation: Pick<Shell['navigation'], 'openSidebarRoute'>): StudioWidget => ({
  label: 'Viewer game queue',
  help: 'Who plays with you, and who comes next.',
  modules: ['queue'],
  inspector: linkInspector('Open your queue', () => navigation.openSidebarRoute(ROUTE)),
})

const PANEL = 'gameQueuePanel'
const ROUTE = 'viewer-game-queue'

/** The page of the viewers' queue, and its tile on the Live screen. */
export function mountGameQueue(
  shell: Shell,
  bridge: GameQueueBridge,
  { tools, studio, editor, copy }: GameQueueOptions,
): void {
  const { frame, navigation, status } = shell
  const { switches } = studio.tools
  const desk = new CreatorDesk<QueueView, QueueAction>({
    // Asked anew through a function, since the creator can change while the page stands.
    creator: () => status.creator,
    load: (creatorId) => bridge.gameQueue(creatorId),
    act: (creatorId, action) => bridge.gameQueueAction({ ...action, creatorId }),
    notLoaded: 'Could not load the queue. Your saved lineup has been kept. Try Refresh queue.',
    notDone: 'Could not update the queue. Try Refresh queue before repeating an action.',
  })
  // Takes whether the queue is open as an argument, because the tile asks as if it were, whatever
  // the state.
  const unheard = (isOpen: boolean) => whoCantJoin(status.current, isOpen)
  // Filled when the frame makes the first card. The tile's panel shows this same element, not a
  // second one.
  let card: HTMLElement | undefined
  const opened = () => void desk.load()

  navigation.provide(ROUTE, { panel: PANEL, feature: 'queue', opened })
  frame.place(
    () => {
      const availability = createPageSwitch(shell, switches, 'queue')
      card = createQueueCard({
        shell,
        desk,
        // Read at each call, so the redraw on a changed switch finds the new answer.
        isOn: () => !switches.isOff('queue'),
        unheard,
        availability: availability.root,
        place: editor.createPlace('queue', 'Viewers see it on your open project while the queue runs.'),
      })
      return card
    },
    { panel: PANEL, routes: [ROUTE], order: 10 },
  )
  frame.place(() => createQueueSettingsCard(desk), { panel: PANEL, routes: [ROUTE], order: 20 })
  frame.place(() => createQueueSourceCard(desk, copy), { panel: PANEL, routes: [ROUTE], order: 30 })

  const tile = tools.provide(
    'queue',
    queueTile({
      bridge,
      openQueue: () => navigation.openSidebarRoute(ROUTE),
      panel: {
        title: 'Viewer queue',
        root() {
          // The creator may open the tile's panel before ever visiting the page. The cards have to
          // be made first, or there would be no card to return.
          frame.makeCards(ROUTE)
          return card!
        },
        opened,
      },
      unseen: () => editor.unseen('queue'),
      unheard: () => unheard(true),
    }),
  )
  bridge.onGameQueue((view) => {
    // News about another creator's queue, such as one just switched away from, must not land on
    // this desk.
    if (view.creatorId !== status.creator) return
    // A failure comes without the lineup, which still holds.
    desk.take({ ...desk.state, ...view, error: view.error ?? '' })
    // The tile has no earlier lineup merged in here, so a view without one is kept from it.
    if (view.state) tile.take(view)
  })
  switches.onChange(() => desk.redraw())
  status.draw((_, { creatorChanged }) => {
    // The desk holds one creator's lineup, and a mere redraw would go on showing the previous
    // creator's.
    if (creatorChanged) desk.creatorChanged()
    else desk.redraw()
  })
}
