/*
 * Builds the countdown's inspector in the studio window: a form for minutes and scene start, a
 * start button and a check of scene start. Starting saves the edits, makes sure that the same
 * project is still open, asks the app to start and then loads the result. `starting` is shared by
 * start() and draw(), so that the button stays disabled until a start has ended, well or badly.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createNumberField,
  createStatusLine,
  createToggleField,
  element,
  onceAtATime,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import { withWidgetShown } from '../../overlay-projects/layout-items.ts'
import { createLayoutForm } from '../../overlay-projects/window/index.ts'
import {
  allowStart,
  type FeatureOff,
  type OnStream,
  type StudioWidget,
  type WidgetInspector,
} from '../../overlay-widgets/window/index.ts'
import type { countdownBridge } from '../bridge.ts'
import { LONGEST_COUNTDOWN, USUAL_MINUTES } from '../start-countdown.ts'

/**
 * `notSaved` can promise an unchanged timer because the app is asked to start only after a
 * successful save.
 */
const texts = {
  saving: 'Saving Countdown settings…',
  starting: 'Starting the countdown…',
  started: '✓ Countdown started. It hides automatically when finished.',
  offBroadcast:
    'Countdown started, but viewers of your broadcast don’t see it: a stream keeps the overlays that it began with.',
  notSaved: 'Save Countdown settings before starting. Your current timer is unchanged.',
  moved: 'The selected creator or project changed. Review Countdown before starting.',
  failed: 'The countdown could not start.',
  checking: 'Checking scene start…',
  notChecked: 'Could not check scene start. Manual Start is available.',
} as const

type Bridge = BridgeOf<typeof countdownBridge>

export interface CountdownOptions {
  isOff: FeatureOff
  onStream: Pick<OnStream, 'look' | 'onAir'>
}

function createInspector(editing: Editing, bridge: Bridge, { isOff, onStream }: CountdownOptions): WidgetInspector {
  const fields = {
    countdownMinutes: createNumberField('Minutes', {
      id: 'studioCountdownMinutes',
      least: 1,
      most: LONGEST_COUNTDOWN,
    }),
    countdownStartOnScene: createToggleField('Start with its scene', {
      id: 'studioCountdownMeld',
      help: 'It begins each time your streaming software shows this project. OBS Studio, Streamlabs and Meld Studio can. For Broadcast Studio, press “Start countdown” yourself.',
    }),
  }
  const status = createStatusLine()
  // `start` is a function declaration further down, so it can already be named here.
  const button = createButton('Start countdown', 'primary', start, { id: 'startOverlayCountdown' })
  const check = createButton('Check scene start', 'quiet', () => onceAtATime(check, checkSceneStart))
  const checked = createStatusLine()
  let starting = false

  // `write` gets only the edits made: new minutes alone leave both scene start fields untouched.
  // Switching scene start on also makes the layout show the countdown, while switching it off
  // doesn't hide it.
  const update = createLayoutForm<{ countdownMinutes: number; countdownStartOnScene: boolean }>(editing, {
    fields,
    // Layouts saved without these fields read as 5 minutes and no scene start.
    read: ({ countdownMinutes = USUAL_MINUTES, countdownStartOnScene = false }) => {
      return { countdownMinutes, countdownStartOnScene }
    },
    // Older releases read the second name.
    write: ({ countdownStartOnScene: starts, ...edits }, layout) => ({
      ...edits,
      ...(starts !== undefined && { countdownStartOnScene: starts, countdownStartOnMeldScene: starts }),
      // A countdown that this project doesn't show would start for nobody.
      ...(starts && withWidgetShown(layout, 'countdown', true)),
    }),
  })
  // Creator, project and format in one string, so that a change in any of them can be noticed by
  // comparing.
  const subject = () => [editing.creator, editing.project.id, editing.project.canvasFormat].join(' ')

  async function saveAndStart(): Promise<void> {
    // Taken before the save, during which the selection may move on; starting then would affect a
    // project that the creator didn't mean.
    const asked = subject()
    if (!(await editing.save(texts.saving))) throw new Error(texts.notSaved)
    if (subject() !== asked) throw new Error(texts.moved)
    // Read after the save, so the minutes sent are those of the layout now open.
    await bridge.startOverlayCountdown(editing.layout.countdownMinutes ?? USUAL_MINUTES)
    // The app has written the new end into the saved project; loading brings it into the editor.
    await editing.load()
  }
  /** Streaming software shows it as soon as its source is there. */
  const isOffBroadcast = () =>
    onStream.onAir !== undefined && onStream.look('countdown', ({ id }) => id === editing.project.id) !== 'seen'

  async function start(): Promise<void> {
    // A second press while the first is still saving or starting is dropped.
    if (starting) return
    starting = true
    draw()
    status.say(texts.starting)
    try {
      await saveAndStart()
      if (isOffBroadcast()) status.say(texts.offBroadcast, 'bad')
      else status.say(texts.started, 'good')
    } catch (error) {
      status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
    // Reached after a failure too, since the catch above ends normally; otherwise the button would
    // stay disabled.
    starting = false
    draw()
  }

  async function checkSceneStart(): Promise<void> {
    checked.say(texts.checking)
    // Edits go first, so that the answer covers a scene start that was only just switched on. The
    // check goes on even when the save answers that it didn't succeed.
    await editing.save()
    checked.say(await bridge.countdownSceneStatus().catch(() => texts.notChecked))
  }

  function draw(): void {
    update()
    allowStart(button, editing, isOff('countdown') ? 'Enable Countdown first.' : '')
    // Has to follow allowStart, which decides on the button without knowing of a start under way.
    if (starting) setFlag(button, 'disabled', true)
    // Without scene start there is nothing to check, so the button is hidden.
    show(check, editing.layout.countdownStartOnScene === true)
  }
  const { countdownMinutes, countdownStartOnScene } = fields
  const actions = element('div', { class: 'actions' }, button)
  return {
    root: element(
      'div',
      {},
      countdownMinutes.root,
      actions,
      status.root,
      countdownStartOnScene.root,
      element('div', { class: 'actions' }, check),
      checked.root,
    ),
    update: draw,
  }
}

export function countdownStudioWidget(bridge: Bridge, options: CountdownOptions): StudioWidget {
  return {
    label: 'Countdown',
    help: 'The minutes and seconds until your stream starts.',
    modules: ['countdown'],
    // Each call builds an inspector of its own, with its own fields and `starting` flag.
    inspector: (editing) => createInspector(editing, bridge, options),
  }
}
