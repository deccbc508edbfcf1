/*
 * Wires the goals feature into the app: it creates one desk for the set of goals and one for the
 * subscription goal, and hands them to the pages, the widgets, the Live screen tile and the spoken
 * progress. Changes pushed by the bridge enter through `take` on the desks, which the cards draw
 * from. Routes load their desk when opened, and a change of creator resets and reloads both. What
 * viewers see is asked of `onStream`, because that project need not be the one open in the editor.
 */
import './goals.css'
import { element } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { CounterTroubles } from '../../support-feed/window/index.ts'
import { countSupport, goalStandstill } from './count-support.ts'
import { createGoalSetDesk, createSubscriptionDesk, type GoalsBridge } from './desks.ts'
import { createEarnedNotice, type StartGiveaway } from './earned-notice.ts'
import { createEquivalentsCard } from './equivalents-card.ts'
import { GoalCounting } from './goal-counting.ts'
import { createGoalEditorCard } from './goal-editor-card.ts'
import { createGoalListCard, type GoalListCard } from './goal-list-card.ts'
import { GoalPlaces, type GoalsOnStream } from './goal-places.ts'
import { goalTile } from './live-tile.ts'
import { createMilestonesCard } from './milestones-card.ts'
import { type ProgressSpeaker, speakOfProgress } from './speak-of-progress.ts'
import { goalStudioWidgets } from './studio-widgets.ts'
import { createSubscriptionCard } from './subscription-card.ts'
import { createTickerCard, unseenTicker } from './ticker-card.ts'

export interface GoalsOptions {
  live: Pick<LiveScreen, 'place'>
  tools: Pick<StreamTools, 'provide'>
  widgets: StudioWidgets
  editing: Editing
  onStream: GoalsOnStream
  editor: Pick<ProjectEditor, 'createPlace' | 'openDesign' | 'unseen'>
  speech: ProgressSpeaker['speech']
  stream: ProgressSpeaker['stream']
  troubles: CounterTroubles
}

export interface MountedGoals {
  /** Lets a goal's earned giveaway be started from its notice. */
  provideGiveaway(start: StartGiveaway): void
}

const PANEL = 'goalsPanel'

/** The creator's goals: their pages, their place in the editor, and what is said of them aloud. */
export function mountGoals(shell: Shell, bridge: GoalsBridge, options: GoalsOptions): MountedGoals {
  const { frame, navigation, status } = shell
  const { live, tools, widgets, editing, onStream, editor, speech, stream, troubles } = options
  // A function and not a value, so that the desks ask for the creator of the moment and go on
  // working after a switch.
  const creator = () => status.creator
  const used = () => platformsTurnedOn(status.current)
  const goals = createGoalSetDesk(bridge, creator)
  const subscriptions = createSubscriptionDesk(bridge, creator)
  const open = (route: string) => navigation.openSidebarRoute(route)

  const studioWidgets = goalStudioWidgets(subscriptions, open)
  widgets.provide('goal', studioWidgets.goal)
  // Adds to the ticker widget a check that reads the goals desk at each call; before the first
  // status it passes on undefined.
  widgets.provide('ticker', { ...studioWidgets.ticker, unseen: () => unseenTicker(goals.status?.state.ticker) })

  // Filled when the goals page is built. The notice below is created earlier and may speak before
  // that, in which case its words are dropped.
  let list: GoalListCard | undefined
  const notice = createEarnedNotice({
    desk: goals,
    // Records the giveaway as given for the creator it was earned by, and takes the answer into
    // the desk at once, so the row's button follows without waiting for a pushed change.
    send: async (creatorId, { id }) =>
      goals.take(await bridge.goalSetControl(creatorId, { action: 'giveaway-given', id })),
    say: (words, failed) => list?.line.say(words, failed ? 'bad' : 'good'),
  })

  // Both pages draw from the same desk, so opening either one loads the whole set.
  for (const route of ['goals', 'goals-ticker']) {
    navigation.provide(route, { panel: PANEL, opened: () => void goals.load() })
  }
  navigation.provide('goals-subscriptions', { panel: PANEL, opened: () => void subscriptions.load() })

  const counting = new GoalCounting({ goals, subscriptions, onStream })
  // Counting trouble depends on both desks and on what is on stream, so the three subscriptions
  // below each report it anew. Without one of them, a trouble could stay on show after its cause
  // had gone.
  const tellTroubles = troubles.provide(() => counting.trouble())
  goals.draws(tellTroubles)
  subscriptions.draws(tellTroubles)
  onStream.onChange(tellTroubles)
  // Handed to both cards that can start counting. A failure is swallowed here, because the start
  // itself has already succeeded and must not look refused.
  const started = () => void counting.goOn().catch(() => {})

  /** The project on which viewers see the goals: the open one may be another. */
  const seen = () => onStream.editingFor('goal')
  function celebrate(): void {
    const { id } = seen().layout
    // The design to change is that of the project viewers see. It is opened first if another one
    // is open, as the editor would otherwise show the wrong project's design.
    if (id !== editing.project.id) editing.open(id)
    editor.openDesign('goal')
    // Comes last, since the control sits in the design that the line above opens.
    navigation.focusFoundControl('#designCelebrations')
  }
  const followGoals = (draw: () => void) => goals.draws(draw)
  const places = new GoalPlaces(onStream, editor, celebrate)
  navigation.provideControls(() => [
    {
      id: 'celebrate-goals',
      label: 'Celebrate goals',
      keywords: ['goal reached', 'celebration', 'thank viewers'],
      description: 'In the design of your goals.',
      route: 'overlay-editor',
      state: 'ready',
      open: celebrate,
    },
  ])

  frame.place(
    () => {
      const made = createGoalListCard({
        shell,
        desk: goals,
        // `form` is declared further down, so it may be read only when Edit is pressed. Calling
        // this while the list card is being created would throw.
        edit: (goal) => form.edit(goal),
        give: notice.give,
        giveLabel: notice.giveLabel,
        started,
        onStream: places.goals(),
        used,
      })
      // From here on the notice can speak through this card's status line.
      list = made
      const form = createGoalEditorCard(goals, {
        confirmInApp: frame.confirmInApp,
        // The form reports into the list card's line, so both cards of this page share one place
        // for feedback.
        say: (words) => made.line.say(words, 'good'),
        used,
      })
      return element('div', { class: 'goalCards' }, made.root, form.root)
    },
    { panel: PANEL, routes: ['goals'] },
  )
  frame.place(() => createTickerCard(goals, places.ticker(followGoals)), { panel: PANEL, routes: ['goals-ticker'] })
  // The three cards of this route are sorted by `order`; the gaps of ten leave room to put another
  // between them.
  frame.place(() => createSubscriptionCard(shell, subscriptions, { started, used, onStream: places.subscriptions() }), {
    panel: PANEL,
    routes: ['goals-subscriptions'],
    order: 10,
  })
  frame.place(() => createMilestonesCard(subscriptions), {
    panel: PANEL,
    routes: ['goals-subscriptions'],
    order: 20,
  })
  frame.place(() => createEquivalentsCard(subscriptions), { panel: PANEL, routes: ['goals-subscriptions'], order: 30 })
  live.place('earned-giveaways', notice.root)

  const tile = tools.provide(
    'goal',
    goalTile(bridge, {
      openSettings: () => open('goals-subscriptions'),
      // Compared with true so that a desk without a status answers false. A set that is collecting
      // but holds no goals doesn't count either.
      othersCount: () => goals.status?.state.collecting === true && goals.status.state.goals.length > 0,
      // Judged against the project viewers see, like `countSupport` below, so the reason given and
      // the remedy concern the same layout.
      standstill: (shown) => goalStandstill(seen(), shown),
      countSupport: () => countSupport(seen(), subscriptions),
      unseen: () => editor.unseen('goal'),
    }),
  )

  const progress = speakOfProgress(status, { speech, stream, subscriptions })

  bridge.onGoalSetChanged((changed) => goals.take(changed))
  // One pushed change goes to three receivers: the desk for the cards, the tile for the Live
  // screen, and the spoken progress. Dropping one leaves that part on the older state.
  bridge.onSubscriptionGoalChanged((changed) => {
    subscriptions.take(changed)
    tile.take(changed)
    progress.receive(changed)
  })
  status.draw(({ widgetModules }, { creatorChanged }) => {
    if (!creatorChanged) {
      // Undefined when the module isn't listed, and then nothing reloads. Otherwise a desk loads
      // again only if its own status disagrees: with `moduleEnabled` true and the module now
      // disabled, it loads; once both say false, it rests. Without that comparison, every status
      // draw would cause a request.
      const enabled = widgetModules.find(({ id }) => id === 'goal')?.enabled
      for (const desk of [goals, subscriptions]) {
        if (enabled !== undefined && desk.status && desk.status.moduleEnabled !== enabled) void desk.load()
      }
      return
    }
    // Progress of the earlier creator is called off before the desks move on.
    progress.cancel()
    for (const desk of [goals, subscriptions]) {
      // Each desk must hear of the switch before it loads.
      desk.creatorChanged()
      void desk.load()
    }
  })
  return { provideGiveaway: notice.provideGiveaway }
}
