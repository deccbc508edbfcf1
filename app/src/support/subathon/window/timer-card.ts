/*
 * Builds the card that runs the timer during a stream, out of small parts that each own their
 * elements and a `draw`. A press goes to `desk.act`, the desk then reports a change, and the
 * card's `draw` redraws every part from the new snapshot. The parts keep almost no state: mode,
 * settings and remaining time are read from the desk at each draw. The clock also wakes itself
 * between desk changes, and two parts listen to the window's status as well, because what they
 * show depends on it.
 */
import { openFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createField,
  createNumberField,
  createStateWord,
  createStatusLine,
  element,
  type StateName,
  setButtonKind,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { subsWords } from '../../support-feed/goal-repair.ts'
import { centsMilliseconds, platformSubCents } from '../../support-feed/support-value.ts'
import { NOT_STARTED, timerText } from '../subathon-timer.ts'
import { LONGEST_TIMER } from '../timer-settings.ts'
import { createGoalNews } from './goal-news.ts'
import { createSubSource } from './sub-source.ts'
import { missedSentence, type TimerDesk } from './timer-desk.ts'
import { addsNothing, withUsualTimes } from './timer-trouble.ts'

const intro =
  'Control the timer on this computer. Pause freezes the countdown; enabled supporter events can still add time. Disabling Subathon also stops additions.'
/** A pause of the app's own isn't one of the creator's: nothing is counted. */
const heldIntro = 'Tavrin paused the timer and keeps its time. Support doesn’t add any until you resume it.'
const resetQuestion = 'The time left and the list of recent additions are cleared. Your settings are kept.'

/**
 * The order of the checks matters. A paused timer is called paused even with no time left, while a
 * running one at 0 falls through to the last line: with session 1 it reads `Ended`, with session 0
 * `Not started`.
 */
function standing({ snapshot, clock }: TimerDesk): [state: StateName, word: string] {
  if (!snapshot) return ['quiet', 'Loading']
  if (clock.display.mode === 'paused') return ['waiting', 'Paused']
  if (clock.display.mode === 'running' && clock.remaining > 0) return ['good', 'Running']
  return ['quiet', snapshot.state.session > 0 ? 'Ended' : 'Not started']
}

/** A part of the card, which knows how to show itself. `idle`: the timer can be changed now. */
interface TimerPart {
  readonly root: HTMLElement
  draw(idle: boolean): void
}

/**
 * False as long as there is no snapshot, so whatever needs the feature stays locked while loading.
 */
const isEnabled = ({ snapshot }: TimerDesk) => snapshot?.moduleEnabled === true
/**
 * Without a snapshot the mode counts as `stopped`: Start is the button on view then, but `idle` is
 * false and keeps it disabled.
 */
const modeOf = ({ snapshot }: TimerDesk) => snapshot?.state.mode ?? 'stopped'

/**
 * Says no before the first snapshot, so the offer of the usual times doesn't flash up while
 * loading.
 */
const growsByNothing = ({ snapshot }: TimerDesk) => snapshot !== undefined && addsNothing(snapshot.state.settings)

function createButtons({ frame }: Pick<Shell, 'frame'>, desk: TimerDesk): TimerPart {
  const button = (id: string, label: string, press: () => void) =>
    createButton(label, 'secondary', press, { id, class: 'secondary hurried' })
  // The desk sends unsaved settings ahead of a start, so this one press can make two requests.
  const start = button('startSubathon', 'Start', () => void desk.act({ action: 'start' }))
  const pause = button('pauseSubathon', 'Pause', () => void desk.act({ action: 'pause' }))
  const resume = button('resumeSubathon', 'Resume', () => void desk.act({ action: 'resume' }))
  // Nothing is sent unless the question is confirmed, because a reset clears the time left.
  const reset = button('resetSubathon', 'Reset', async () => {
    if (await frame.confirmInApp(resetQuestion, 'Reset the timer?')) await desk.act({ action: 'reset' })
  })
  const refresh = createButton('Refresh timer', 'quiet', () => void desk.refresh(), { id: 'refreshSubathon' })
  setButtonKind(resume, 'primary')
  const missed = element('p', { class: 'help' })
  return {
    root: element(
      'div',
      { class: 'subathonGroup' },
      element('div', { class: 'actions' }, start, pause, resume, reset, refresh),
      missed,
    ),
    draw(idle) {
      const mode = modeOf(desk)
      // An empty sentence passes through the `&&` below as an empty string, which both clears the
      // text and hides the line.
      const sentence = mode === 'paused' ? missedSentence(desk.snapshot) : ''
      setText(missed, sentence && `${sentence} Resume leaves it out; add it below if it should count.`)
      show(missed, sentence !== '')
      show(start, mode === 'stopped')
      show(pause, mode === 'running')
      show(resume, mode === 'paused')
      // Start and Resume need the feature switched on. Pause and Reset don't, so a timer can still
      // be stopped or cleared while Subathon is off.
      for (const each of [start, resume]) setFlag(each, 'disabled', !idle || !isEnabled(desk))
      for (const each of [pause, reset]) setFlag(each, 'disabled', !idle)
      // What adds time comes before a start.
      setButtonKind(start, growsByNothing(desk) ? 'secondary' : 'primary')
    },
  }
}

function createAdjustment(desk: TimerDesk): TimerPart {
  const minutes = createNumberField('Minutes to add or take away', {
    id: 'subathonAdjustment',
    least: 1,
    most: LONGEST_TIMER,
    step: 'any',
  })
  minutes.write(5)
  // The field holds a positive amount and the button gives the sign: with 5 in the field, Take
  // time away sends -5. A fault is told on the desk's line and nothing is sent.
  function adjust(sign: 1 | -1): void {
    const fault = minutes.fault?.()
    if (fault) desk.say(fault, 'bad')
    else void desk.act({ action: 'adjust', minutes: sign * minutes.read() })
  }
  const buttons = [
    createButton('Add time', 'secondary', () => adjust(1)),
    createButton('Take time away', 'secondary', () => adjust(-1)),
  ]
  return {
    root: element('div', { class: 'subathonGroup' }, minutes.root, element('div', { class: 'actions' }, ...buttons)),
    draw(idle) {
      minutes.enable(idle && isEnabled(desk))
      for (const button of buttons) setFlag(button, 'disabled', !idle || !isEnabled(desk))
    },
  }
}

/**
 * The platform is read when a button is pressed, so a change in the select applies to the next
 * press without a redraw.
 */
function createQuickAdd({ status }: Pick<Shell, 'status'>, desk: TimerDesk): TimerPart {
  const platform = createSubSource(status)
  const subs = [1, 5, 10].map((count) =>
    createButton(`+${subsWords(count)}`, 'secondary', () => {
      void desk.act({ action: 'quick-add', subs: count, platform: platform.value })
    }),
  )
  const worth = element('p', { class: 'help' })
  /** Their time follows from their price, whatever the rules for support say. */
  function tellWorth(): void {
    // Missing settings, or a platform without a price, leave `adds` falsy, and the line then stays
    // empty. While the timer is stopped, `NOT_STARTED` takes its place, since the buttons are
    // locked then.
    const values = desk.snapshot?.state.settings.values
    const cents = values && platformSubCents(values, platform.value)
    const adds = cents && `Each adds ${timerText(centsMilliseconds(values, cents))}, by its price under What Adds Time.`
    setText(worth, modeOf(desk) === 'stopped' ? NOT_STARTED : adds || '')
  }
  platform.addEventListener('change', tellWorth)
  // A status update can move the select to another platform from code, which fires no change
  // event. Without this the line could go on telling the worth of the former platform.
  status.draw(tellWorth)
  return {
    root: element(
      'div',
      { class: 'subathonGroup' },
      createField('Subs that a platform didn’t report', platform),
      element('div', { class: 'actions' }, ...subs),
      worth,
    ),
    draw(idle) {
      tellWorth()
      const locked = !idle || !isEnabled(desk) || modeOf(desk) === 'stopped'
      for (const each of [platform, ...subs]) setFlag(each, 'disabled', locked)
    },
  }
}

/** Leads from a timer that nothing makes longer to one that grows. */
function createUsualTimes({ navigation }: Pick<Shell, 'navigation'>, desk: TimerDesk): TimerPart {
  const useUsual = createButton('Use the usual times', 'primary', () => {
    const settings = desk.snapshot?.state.settings
    // Starts from the saved settings in the snapshot and sends the whole set, as the action
    // replaces settings and doesn't patch them.
    if (settings) void desk.act({ action: 'settings', settings: withUsualTimes(settings) })
  })
  const chooseOwn = createButton('Choose your own', 'quiet', () => navigation.openSidebarRoute('subathon-settings'))
  const root = createEmptyState(
    'No support adds time yet',
    'The usual times are 10 minutes for a sub or a paid message, and a second for each Bit, KICK and coin.',
    element('div', { class: 'actions' }, useUsual, chooseOwn),
  )
  return {
    root,
    draw(idle) {
      // Hidden while the feature is off, where the switched-off notice stands instead.
      show(root, growsByNothing(desk) && isEnabled(desk))
      setFlag(useUsual, 'disabled', !idle)
    },
  }
}

function createSwitchedOff(shell: Pick<Shell, 'navigation'>, desk: TimerDesk): TimerPart {
  const root = createEmptyState(
    'The subathon timer is switched off',
    'It keeps its time, and viewers don’t see it. Switch it on to go on.',
    createButton('Open Feature Library', 'secondary', () => openFeatureSwitch(shell, 'subathon')),
  )
  // Waits for a snapshot, because `isEnabled` is also false while loading and the notice would
  // claim too much.
  return { root, draw: () => show(root, desk.snapshot !== undefined && !isEnabled(desk)) }
}

/** An update doesn't restart the app while a timer holds time, however long ago its stream was. */
function createWayToUpdate(shell: Pick<Shell, 'navigation' | 'status'>, desk: TimerDesk): TimerPart {
  const root = element(
    'div',
    { class: 'actions' },
    element('p', { class: 'help', text: 'To install the update, switch Subathon off first. The time left is kept.' }),
    createButton('Open Feature Library', 'secondary', () => openFeatureSwitch(shell, 'subathon')),
  )
  function draw(): void {
    const { updateAvailable = false, updateRoad, updateFailureDetail = '' } = shell.status.current ?? {}
    // Two cases count as waiting: an update that is there and whose road is `install`, or a failed
    // one that left a detail. An update by another road doesn't show the row.
    const waits = (updateAvailable && updateRoad === 'install') || updateFailureDetail !== ''
    show(root, waits && modeOf(desk) === 'paused' && desk.clock.remaining > 0 && isEnabled(desk))
  }
  // The row depends on the status and on the desk. The card redraws it when the desk changes, and
  // this covers a status that changes by itself.
  shell.status.draw(draw)
  return { root, draw }
}

/** The time that is left, counting down by itself, and the word for how the timer stands. */
function createClock(desk: TimerDesk): { time: HTMLElement; word: HTMLElement; tick(): void } {
  const word = createStateWord('quiet', '')
  const time = element('p', { class: 'subathonClock', role: 'timer' })
  let ticking: ReturnType<typeof setTimeout> | undefined
  // Each call cancels the pending wake-up before it plans the next, so a desk change in between
  // doesn't start a second chain of timeouts. The word is set here too, which lets Running turn
  // into Ended without news from the desk. With no `nextChange` or no snapshot the chain stops
  // until the next desk change.
  function tick(): void {
    clearTimeout(ticking)
    setText(time, desk.snapshot ? desk.clock.text : '--:--:--')
    setState(word, ...standing(desk))
    const next = desk.clock.nextChange
    if (next !== undefined && desk.snapshot) ticking = setTimeout(tick, next)
  }
  return { time, word, tick }
}

/**
 * The clock, and everything that is pressed in the middle of a stream. `place` tells whether the creator's open project
 * shows the timer, and leads there.
 */
export function createTimerCard(shell: Shell, desk: TimerDesk, place: HTMLElement): HTMLElement {
  const clock = createClock(desk)
  // The desk writes its messages to the lines that were added to it, so this must happen before a
  // press has something to say.
  const status = desk.addLine(createStatusLine('subathonStatus'))
  const introLine = element('p', { id: 'subathonIntro', class: 'help' })
  const health = element('p', { class: 'caption' })
  const off = createSwitchedOff(shell, desk)
  const buttons = createButtons(shell, desk)
  const update = createWayToUpdate(shell, desk)
  const usualTimes = createUsualTimes(shell, desk)
  const adjustment = createAdjustment(desk)
  const quickAdd = createQuickAdd(shell, desk)

  function draw(): void {
    const { snapshot, busy } = desk
    clock.tick()
    // `idle` is false during a request, which locks the buttons against a second press until the
    // answer is in.
    for (const part of [off, buttons, update, usualTimes, adjustment, quickAdd])
      part.draw(snapshot !== undefined && !busy)
    // Before a subathon nothing is counted, and there is nothing to say of it.
    const counting = modeOf(desk) === 'stopped' ? '' : (snapshot?.health ?? '')
    const { source, visible } = snapshot?.state.output ?? {}
    // A hold by the app is told only while the feature is on; otherwise the usual introduction
    // stands beside the switched-off notice.
    setText(introLine, snapshot?.state.recoveryRequired && isEnabled(desk) ? heldIntro : intro)
    // The project matters only if the timer is meant to stand there and to be seen.
    show(place, source === 'shared' && visible === true && isEnabled(desk))
    // The call to connect outranks the health text, which belongs to a paired creator.
    setText(health, desk.paired ? counting : 'Connect this computer to a creator to run a subathon.')
  }
  desk.onChange(draw)
  draw()

  return createCard(
    { id: 'subathonCard', title: 'Subathon timer', aside: clock.word, findBy: 'marathon, countdown, extend stream' },
    introLine,
    off.root,
    clock.time,
    buttons.root,
    update.root,
    usualTimes.root,
    status.root,
    createGoalNews(desk, 'quick-add'),
    element('div', { class: 'subathonGroups' }, adjustment.root, quickAdd.root),
    place,
    health,
  )
}
