/*
 * Joins the subathon's parts to the window: four card routes in one panel, a tile among the stream
 * tools, a widget, and a source of troubles. One TimerDesk holds the snapshot that the cards, the
 * headline and the troubles read, and its changes make them draw again. The tile gets its
 * snapshots from the bridge's events and sends its presses through the same desk.
 */
import './subathon.css'
import { createPageSwitch } from '../../../base/feature-switches/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { CounterTroubles } from '../../support-feed/window/index.ts'
import { createHistoryCard } from './history-card.ts'
import { subathonTile } from './live-tile.ts'
import { createOutputCard } from './output-card.ts'
import { createSettingsCard } from './settings-card.ts'
import { createTimerCard } from './timer-card.ts'
import { type AddToGoal, type SubathonBridge, TimerDesk } from './timer-desk.ts'
import { timerTrouble, unseenTimer } from './timer-trouble.ts'

export interface SubathonOptions {
  tools: Pick<StreamTools, 'provide'>
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'createPlace' | 'unseen'>
  copy(text: string): Promise<unknown>
  addToGoal: AddToGoal
  troubles: CounterTroubles
}

const PANEL = 'subathonPanel'

/** The subathon's pages: the timer itself, what adds time, where viewers see it, and what was added. */
export function mountSubathon(
  shell: Shell,
  bridge: SubathonBridge,
  { tools, studio, editor, copy, addToGoal, troubles }: SubathonOptions,
): void {
  const { frame, navigation, status } = shell
  const { switches, onStream, widgets } = studio.tools
  // The creator is passed as a function, so the desk reads who is chosen at the time of asking and
  // not who was chosen at mounting.
  const desk = new TimerDesk(bridge, () => status.creator, addToGoal)
  const unseen = () => desk.snapshot && unseenTimer(desk.snapshot.state.output)
  // Makes a new place at each call, because the timer card and the output card each need their
  // own: one element can't stand in two parents.
  const createPlace = () =>
    editor.createPlace('subathon', {
      shown: () => 'Viewers see it on your open project while a subathon runs.',
      follow: (draw) => desk.onChange(draw),
    })
  widgets.provide('subathon', {
    label: 'Subathon timer',
    help: 'The time that is left, while a subathon runs.',
    modules: ['subathon'],
    shape: 2.2,
    unseen,
  })

  // Without a snapshot the mode isn't known yet, so the page's plain label stands in for a
  // headline.
  function headline(): string {
    const { snapshot, clock } = desk
    if (!snapshot) return navigation.label
    if (clock.display.mode === 'paused') return `The subathon is paused with ${clock.text} left`
    return clock.display.mode === 'running' ? 'The subathon is running' : 'Start a subathon when you go live'
  }

  navigation.provide('subathon', { panel: PANEL, feature: 'subathon', headline, opened: () => void desk.refresh() })
  for (const route of ['subathon-settings', 'subathon-output', 'subathon-history']) {
    navigation.provide(route, { panel: PANEL })
  }

  // Kept outside the factory so that the tile's panel can show the very card that the page uses,
  // not a second one.
  let timerCard: HTMLElement | undefined
  frame.place(
    () => {
      timerCard = createTimerCard(shell, desk, createPlace())
      return timerCard
    },
    { panel: PANEL, routes: ['subathon'] },
  )
  frame.place(() => createSettingsCard(desk, createPageSwitch(shell, switches, 'subathon').root), {
    panel: PANEL,
    routes: ['subathon-settings'],
  })
  frame.place(() => createOutputCard(shell, { desk, place: createPlace(), copy }), {
    panel: PANEL,
    routes: ['subathon-output'],
  })
  frame.place(() => createHistoryCard(desk), { panel: PANEL, routes: ['subathon-history'] })

  const openSettings = () => navigation.openSidebarRoute('subathon')
  const unseenNow = () => editor.unseen('subathon')
  const tile = tools.provide(
    'subathon',
    subathonTile({
      bridge,
      addToGoal,
      timer: desk,
      openSettings,
      status,
      panel: {
        title: 'Subathon',
        // The cards have to be made before the return: the factory above sets timerCard, and the
        // assertion relies on its having run.
        root() {
          frame.makeCards('subathon')
          return timerCard!
        },
        opened: () => void desk.refresh(),
      },
      unseen: unseenNow,
    }),
  )
  bridge.onSubathon((snapshot) => tile.take(snapshot))

  // What this tells depends on the desk and on what is on stream, so a change of either has to
  // tell it again.
  const tellTroubles = troubles.provide(() => timerTrouble(desk, unseenNow))
  desk.onChange(tellTroubles)
  onStream.onChange(tellTroubles)
  // The headline names the mode and the time left, but it is refreshed just while its own route is
  // open.
  desk.onChange(() => navigation.route === 'subathon' && frame.refreshHeadline())
  status.draw(({ widgetModules }, { creatorChanged }) => {
    const module = widgetModules.find(({ id }) => id === 'subathon')
    // A new creator comes first, as the old snapshot is then no measure. Otherwise it asks again
    // only when the module's switch differs from the one in the snapshot, so an unrelated status
    // draw causes no request.
    if (creatorChanged) desk.creatorChanged()
    else if (module && desk.snapshot && module.enabled !== desk.snapshot.moduleEnabled) void desk.refresh()
  })
}
