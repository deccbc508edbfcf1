/*
 * Builds the timer's tile for the Live screen. Snapshots reach it through the tool desk; draw
 * hands them to a TimerClock, which counts on between them, and nextChange says when the text
 * needs drawing again. Start, pause and resume go through the shared timer desk, while quick-added
 * subs go straight to the bridge. An answer to a quick add can carry a warning about the goal,
 * which the repair box then shows with a button to add those subs there.
 */
import { counted } from '../../../base/core/counted.ts'
import { createButton, element, secondHand, setText, show } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type {
  StreamTool,
  ToolBody,
  ToolDesk,
  ToolPanel,
  ToolPlace,
} from '../../../evening/stream-tools/window/index.ts'
import { createGoalRepair, subsWords } from '../../support-feed/goal-repair.ts'
import { quickAddPlatforms } from '../../support-feed/support-value.ts'
import type { SubathonSnapshot } from '../bridge.ts'
import { NOT_STARTED } from '../subathon-timer.ts'
import { TimerClock } from '../timer-display.ts'
import { createSubSource } from './sub-source.ts'
import type { AddToGoal, SubathonBridge, TimerDesk } from './timer-desk.ts'
import { isForViewers } from './timer-trouble.ts'

export interface SubathonTileOptions {
  bridge: Pick<SubathonBridge, 'subathonStatus' | 'subathonControl'>
  addToGoal: AddToGoal
  /** What is pressed here is pressed on its page. */
  timer: Pick<TimerDesk, 'press'>
  openSettings(): void
  status: Pick<StatusView, 'draw'>
  panel: ToolPanel
  unseen: ToolPlace<SubathonSnapshot>['unseen']
}

/** Milliseconds for which it says that the goal wasn't changed. */
const GOAL_NEWS = 15_000

const reasons = {
  started: 'A timer is already running or paused. Reset it in Timer settings first.',
  notRunning: 'The timer is not running.',
  notPaused: 'Only a paused timer can resume.',
  notStarted: NOT_STARTED,
}

/**
 * The order decides: a module that is off hides every other state, and a needed recovery comes
 * before the mode. A timer whose mode is still running but whose time has reached 0 reads "Not
 * started".
 */
function standing({ state, moduleEnabled }: SubathonSnapshot, remaining: number): string {
  if (!moduleEnabled) return 'Turned off in Feature Library'
  if (state.recoveryRequired) return 'Paused for review'
  if (state.mode === 'paused') return 'Paused · support still adds time'
  return state.mode === 'running' && remaining > 0 ? 'Running' : 'Not started'
}

function addedWords(subs: number, platform: string): string {
  const label = quickAddPlatforms.find((offered) => offered.platform === platform)?.label ?? ''
  return `Added ${counted(subs, `${label} sub`)}.`
}

/** The timer on the Live screen: its clock, what pauses it, and subs that a platform didn't report. */
export function subathonTile({
  bridge,
  addToGoal,
  timer,
  openSettings,
  status,
  panel,
  unseen,
}: SubathonTileOptions): StreamTool<SubathonSnapshot> {
  function create(desk: ToolDesk<SubathonSnapshot>): ToolBody {
    const clock = new TimerClock()
    const time = element('p', { class: 'subathonTileClock', role: 'timer' })
    const press = (label: string, action: 'start' | 'pause' | 'resume', said: string) =>
      createButton(label, 'secondary', () => desk.act(async () => ({ state: await timer.press({ action }), said })))
    const start = press('Start', 'start', 'New subathon started.')
    const pause = press('Pause', 'pause', 'Timer paused.')
    const resume = press('Resume', 'resume', 'Timer resumed.')

    const message = element('p', { class: 'help', role: 'status' })
    // The click handler names repair before it is declared. That works because it runs on a click,
    // when the constant below has long been set.
    const addToGoalOnly = createButton('Add to goal only', 'secondary', () => void repair.click())
    const repairBox = element('div', { class: 'actions', hidden: true }, message, addToGoalOnly)
    let fading: ReturnType<typeof setTimeout> | undefined
    const repair = createGoalRepair({
      current: () => ({ creatorId: desk.creator, paired: desk.creator !== '' }),
      submit: addToGoal,
      // Each render first drops the earlier timeout, or the one started for an old sentence would
      // hide a newer one too soon.
      render({ message: sentence, canRepair, busy }) {
        setText(message, sentence)
        show(repairBox, sentence !== '')
        show(addToGoalOnly, canRepair || busy)
        addToGoalOnly.disabled = busy
        clearTimeout(fading)
        // What is left to do stays; the rest would soon be untrue.
        if (sentence && !canRepair && !busy) fading = setTimeout(() => show(repairBox, false), GOAL_NEWS)
      },
    })

    const platform = createSubSource(status, 'Add subs from')
    const subs = [1, 5, 10].map((count) =>
      createButton(
        `+${count}`,
        'secondary',
        () =>
          desk.act(async (creatorId) => {
            // Read before the wait, so the request and the sentence name the same platform even if
            // another is chosen meanwhile.
            const from = platform.value
            const state = await bridge.subathonControl({ creatorId, action: 'quick-add', subs: count, platform: from })
            // The creator may change while the answer is on its way. The goal repair is then not
            // offered, as it belongs to the creator who was chosen at the press.
            if (creatorId === desk.creator) repair.offer(state.goalWarning, state.goalRepair)
            return { said: addedWords(count, from), state }
          }),
        { 'aria-label': `Add ${subsWords(count)} to the timer` },
      ),
    )
    // Remembers for whom the tile last drew, so that draw can notice a change of creator and tell
    // the repair about it.
    let owner = desk.creator

    function draw(): string {
      const { state: snapshot } = desk
      if (owner !== desk.creator) {
        owner = desk.creator
        repair.identityChanged()
      }
      // The clock has to take the display before its text and remaining time are read below, or
      // the draw would show the snapshot before this one.
      if (snapshot) clock.take(snapshot.display)
      const mode = snapshot?.state.mode ?? 'stopped'
      setText(time, snapshot ? clock.text : '--:--:--')
      // Resume and pause share one spot, and exactly one of them shows. With a stopped timer that
      // is pause, with the reason why it can't be pressed.
      show(resume, mode === 'paused')
      show(pause, mode !== 'paused')
      desk.allow(start, mode === 'stopped' ? '' : reasons.started)
      desk.allow(pause, mode === 'running' ? '' : reasons.notRunning)
      desk.allow(resume, mode === 'paused' ? '' : reasons.notPaused)
      // Subs can be added while the timer is paused too; just a stopped timer refuses them.
      for (const button of subs) desk.allow(button, mode === 'stopped' ? reasons.notStarted : '')
      return snapshot ? standing(snapshot, clock.remaining) : 'Loading…'
    }

    return {
      value: time,
      actions: [start, pause, resume],
      more: [
        element(
          'div',
          { class: 'toolRow' },
          element('label', { class: 'toolChoice' }, 'Add subs from', platform),
          element('div', { class: 'toolActions' }, ...subs),
        ),
        repairBox,
      ],
      draw,
      nextChange() {
        // The clock keeps its last display even when the desk has no state, so the check stops an
        // earlier countdown from asking for more draws. A paused, stopped or finished timer gives
        // undefined, and the second hand is then left alone.
        const next = desk.state ? clock.nextChange : undefined
        if (next !== undefined) secondHand.follow(next)
        return next
      },
      targets: [...subs, start, pause, resume],
    }
  }

  return {
    title: 'Subathon timer',
    keywords: ['subs', 'subathon', 'marathon', 'timer', 'pause'],
    module: 'subathon',
    waiting: 'Waiting for the saved timer.',
    settings: { label: 'Timer settings', open: openSettings },
    load: (creatorId) => bridge.subathonStatus(creatorId),
    create,
    panel,
    place: { unseen, wanted: ({ state }) => isForViewers(state) },
  }
}
