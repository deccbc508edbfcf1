import './goals.css'
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import type { CounterTroubles } from '../../support-feed/window/index.ts'
import { createGoalProgressSpeech } from '../goal-progress-speech.ts'
import { createGoalSetDesk, createSubscriptionDesk, type GoalsBridge } from './desks.ts'
import { createEarnedNotice, type StartGiveaway } from './earned-notice.ts'
import { createEquivalentsCard } from './equivalents-card.ts'
import { GoalCounting } from './goal-counting.ts'
import { createGoalEditorCard } from './goal-editor-card.ts'
import { createGoalListCard, type GoalListCard } from './goal-list-card.ts'
import { goalTile } from './live-tile.ts'
import { createMilestonesCard } from './milestones-card.ts'
import { goalStudioWidgets, showSubscriptions } from './studio-widgets.ts'
import { createSubscriptionCard } from './subscription-card.ts'
import { createTickerCard } from './ticker-card.ts'

export interface GoalsOptions {
  live: Pick<LiveScreen, 'place'>
  tools: Pick<StreamTools, 'provide'>
  widgets: StudioWidgets
  editing: Editing
  editor: Pick<ProjectEditor, 'addWidget'>
  speech: Pick<MountedSpeech, 'announce' | 'mayAnnounce' | 'pauseChanged' | 'names'>
  stream: Pick<MountedStreamSession, 'atEnd'>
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
  const { live, tools, widgets, editing, editor, speech, stream, troubles } = options
  const creator = () => status.creator
  const goals = createGoalSetDesk(bridge, creator)
  const subscriptions = createSubscriptionDesk(bridge, creator)
  const open = (route: string) => navigation.openSidebarRoute(route)

  const studioWidgets = goalStudioWidgets(open)
  widgets.provide('goal', studioWidgets.goal)
  widgets.provide('ticker', studioWidgets.ticker)

  let list: GoalListCard | undefined
  const notice = createEarnedNotice({
    desk: goals,
    send: async (creatorId, { id }) =>
      goals.take(await bridge.goalSetControl(creatorId, { action: 'giveaway-given', id })),
    say: (words, failed) => list?.line.say(words, failed ? 'bad' : 'good'),
  })

  for (const route of ['goals', 'goals-ticker']) {
    navigation.provide(route, { panel: PANEL, opened: () => void goals.load() })
  }
  navigation.provide('goals-subscriptions', { panel: PANEL, opened: () => void subscriptions.load() })

  const counting = new GoalCounting({ goals, subscriptions, editing })
  const tellTroubles = troubles.provide(() => counting.trouble())
  goals.draws(tellTroubles)
  subscriptions.draws(tellTroubles)
  editing.onChange(tellTroubles)
  const started = () => void counting.start().catch(() => {})

  /** Whether the open project shows it, and the way there. */
  function createPlace(isShown: () => boolean, shown: () => string, label: string, press: () => unknown): HTMLElement {
    const words = element('p', { class: 'help' })
    const button = createButton(label, 'secondary', () => void press())
    const draw = () => {
      setText(words, shown())
      show(words, isShown())
      show(button, !isShown())
    }
    editing.onChange(draw)
    draw()
    return element('div', { class: 'actions' }, words, button)
  }

  frame.place(
    () => {
      const made = createGoalListCard({
        shell,
        desk: goals,
        edit: (goal) => form.edit(goal),
        give: notice.give,
        giveLabel: notice.giveLabel,
        started,
        onStream: createPlace(
          () => editing.layout.goalEnabled,
          () =>
            counting.showsSubscriptions
              ? 'Viewers see them on your open project, under your subscription goal.'
              : 'Viewers see them on your open project, under the goal whose numbers you enter there yourself.',
          'Show them on your open project',
          () => editor.addWidget('goal'),
        ),
      })
      list = made
      const form = createGoalEditorCard(goals, (words) => made.line.say(words, 'good'))
      return element('div', { class: 'goalCards' }, made.root, form.root)
    },
    { panel: PANEL, routes: ['goals'] },
  )
  frame.place(
    () =>
      createTickerCard(
        goals,
        createPlace(
          () => editing.layout.widgets.some(({ id }) => id === 'ticker'),
          () => 'The ticker has its place on your open project.',
          'Put it on your open project',
          () => editor.addWidget('ticker'),
        ),
      ),
    { panel: PANEL, routes: ['goals-ticker'] },
  )
  frame.place(
    () =>
      createSubscriptionCard(shell, subscriptions, {
        started,
        onStream: createPlace(
          () => counting.showsSubscriptions,
          () => 'Viewers see it on your open project, above your other goals.',
          'Show it on your open project',
          () => {
            void editing.change(() => ({ ...showSubscriptions(editing), goalEnabled: true }))
            void editor.addWidget('goal')
          },
        ),
      }),
    { panel: PANEL, routes: ['goals-subscriptions'], order: 10 },
  )
  frame.place(() => createMilestonesCard(shell, subscriptions), {
    panel: PANEL,
    routes: ['goals-subscriptions'],
    order: 20,
  })
  frame.place(() => createEquivalentsCard(subscriptions), { panel: PANEL, routes: ['goals-subscriptions'], order: 30 })
  live.place('earned-giveaways', notice.root)

  const tile = tools.provide(
    'goal',
    goalTile(bridge, () => open('goals-subscriptions')),
  )

  const progress = createGoalProgressSpeech({
    eligible: (creatorId, revision) =>
      creatorId === status.creator && speech.mayAnnounce() && subscriptions.status?.state.revision === revision,
    announce: (text, canSpeak) =>
      speech.announce({
        text: speech.names.safeAnnouncement(text, 'Thank you for the support! Our goal has come closer.'),
        kind: 'goal-progress',
        mostWaiting: 1,
        canSpeak,
      }),
  })
  speech.pauseChanged.add((paused) => paused && progress.cancel())
  stream.atEnd('goals', () => progress.cancel())

  bridge.onGoalSetChanged((changed) => goals.take(changed))
  bridge.onSubscriptionGoalChanged((changed) => {
    subscriptions.take(changed)
    tile.take(changed)
    progress.receive(changed)
  })
  status.draw(({ widgetModules }, { creatorChanged }) => {
    if (!creatorChanged) {
      const enabled = widgetModules.find(({ id }) => id === 'goal')?.enabled
      for (const desk of [goals, subscriptions]) {
        if (enabled !== undefined && desk.status && desk.status.moduleEnabled !== enabled) void desk.load()
      }
      return
    }
    progress.cancel()
    goals.creatorChanged()
    subscriptions.creatorChanged()
  })
  return { provideGiveaway: notice.provideGiveaway }
}
