/*
 * Draws the creator's poll on the stream: question, answers with bars, and a foot line with the
 * invitation and countdown or the outcome. Each update is normalized and drawn into elements that
 * stay in place while the wording is the same. While time is left, the widget sets a timeout that
 * redraws it at the next second, so the countdown needs no news. The exported entry wraps this one
 * and moves the vote off payers and the camera before the placement is used.
 */
import './poll-widget.css'
import { element } from '@qiv/events/element'
import { counted } from '../../../base/core/counted.ts'
import { minutesAndSeconds, untilNextSecond } from '../../../base/core/minutes-and-seconds.ts'
import type { OverlayStudioWidgetId } from '../../../stream/overlay-projects/widget-placement.ts'
import { EDGE, neighboursOf, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { writeTime } from '../../../stream/overlay-widgets/overlay/time-figures.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { normalizeQueueOnStream } from '../../game-queue/game-queue.ts'
import { STREAM_QUEUE } from '../../game-queue/queue-on-stream.ts'
import { normalizePollOnStream, type PollOnStream, percentOf, pollSample, STREAM_POLL } from '../poll-on-stream.ts'
import { isCounting, VOTE } from '../shared-poll.ts'
import { votesBesidePayers } from './vote-place.ts'
import { voteRoom } from './vote-room.ts'

const STAY_CLEAR: readonly OverlayStudioWidgetId[] = ['poll', 'sponsor', 'charity', 'camera']

interface OptionRow {
  readonly root: HTMLElement
  draw(poll: PollOnStream): void
}

/**
 * The label and number are written once, and `draw` changes just the share, the bar and the
 * winner's mark. A row belongs to a place in the list, so a different wording needs new rows.
 */
function createOptionRow(place: number, label: string): OptionRow {
  const share = element('span', { class: 'pollShare' })
  const bar = element('span', { class: 'pollBar' })
  const root = element(
    'li',
    { class: 'pollOption' },
    bar,
    element('span', { class: 'pollNumber', text: String(place + 1) }),
    element('span', { class: 'pollLabel', dir: 'auto', text: label }),
    share,
  )
  return {
    root,
    draw({ options, total, leading, incomplete }) {
      // Where votes are missing, a share would mislead, so the bar is empty and the percentage
      // blank. Otherwise 61 of 100 votes give "61 %" and a scale of 0.61; a total of 0 gives 0
      // instead of a division by zero.
      const votes = incomplete ? 0 : (options[place]?.votes ?? 0)
      share.textContent = incomplete ? '' : `${percentOf(votes, total)} %`
      bar.style.transform = `scaleX(${total > 0 ? votes / total : 0})`
      root.classList.toggle('pollWinner', leading.includes(place))
    },
  }
}

function outcome({ options, leading, incomplete }: PollOnStream): string {
  // Missing votes come first, since neither a tie nor a winner can be told without them.
  if (incomplete) return 'No result: votes lost'
  if (leading.length > 1) return 'It’s a tie'
  const [first] = leading
  return first === undefined ? 'No votes were cast' : `${options[first]?.label} wins`
}

const vote = placedWidget({
  id: 'poll',
  module: 'poll',
  live: [STREAM_POLL, STREAM_QUEUE],
  lettersAcross: 21,
  needsApp: true,
  room: voteRoom,
  create({ stage, panel, redraw, keepFree }) {
    const question = element('p', { class: 'pollQuestion', dir: 'auto' })
    const list = element('ol', { class: 'pollOptions' })
    const how = element('span')
    const time = element('span', { class: 'pollTime' })
    panel.classList.add('solid')
    panel.append(question, list, element('p', { class: 'pollFoot' }, how, time))
    let rows: OptionRow[] = []
    let known = ''
    let ticking: ReturnType<typeof setTimeout> | undefined

    function draw(poll: PollOnStream): void {
      const labels = poll.options.map(({ label }) => label)
      const words = JSON.stringify([poll.question, labels])
      // Rows are rebuilt when the question or an answer changes, not when votes come in. JSON
      // keeps the borders between the answers, which plain joining would lose.
      if (words !== known) {
        known = words
        question.textContent = poll.question
        rows = labels.map((label, place) => createOptionRow(place, label))
        list.replaceChildren(...rows.map(({ root }) => root))
        // Long lists stand closer together, and so do those on a tall picture, where other widgets are near.
        const isTall = stage.format === 'portrait'
        // Three answers are many on a tall picture, six on the others.
        list.classList.toggle('pollMany', labels.length > (isTall ? 2 : 5))
        // There, a dozen letters of an answer are in one line. More answers in two would hide the game.
        list.classList.toggle('pollInLines', isTall && labels.length <= 5)
      }
      for (const row of rows) row.draw(poll)
      const open = poll.status === 'open'
      // The sample's `endsAt` is 0, long past, so without the check for a preview it would look
      // like a vote being counted.
      const counting = !stage.preview && isCounting(poll)
      const invites = open && poll.heard && !counting
      if (counting) how.textContent = 'Counting the votes…'
      else if (invites) how.textContent = `Type ${VOTE} and a number`
      else how.textContent = open ? 'Voting is paused' : outcome(poll)
      // After the vote the total takes the countdown's place, for a winner as for a tie. With
      // nobody leading it stays blank.
      if (invites) writeTime(time, stage.preview ? '0:45' : minutesAndSeconds(poll.endsAt - Date.now()))
      else time.textContent = poll.leading.length > 0 ? counted(poll.total, 'vote') : ''
    }

    return ({ live, state }) => {
      // A redraw may come from news as well as from the timeout, so the pending one is dropped
      // first; otherwise the timeouts would pile up.
      clearTimeout(ticking)
      const poll = stage.preview ? pollSample : normalizePollOnStream(live[STREAM_POLL])
      if (!poll) return false
      draw(poll)
      // With its question in two lines and many answers it would hide who plays, or who pays for the stream.
      const hasQueue = stage.preview || normalizeQueueOnStream(live[STREAM_QUEUE])?.enabled === true
      // The queue's place is kept free only while the stream really has a queue; a preview assumes
      // one.
      const near = state.widgets.filter(({ id }) => STAY_CLEAR.includes(id) || (id === 'queue' && hasQueue))
      keepFree(EDGE, neighboursOf('poll', { ...state, widgets: near, layers: state.assets }, stage))
      const left = poll.endsAt - Date.now()
      // Each draw sets the next, and the chain ends once no time is left. That last draw is the
      // one that turns to counting.
      if (poll.status === 'open' && left > 0) ticking = setTimeout(redraw, untilNextSecond(left))
      return true
    }
  },
})

/** The creator's question and how viewers vote, then what came of it. */
export const pollWidget: WidgetEntry = {
  ...vote,
  create(stage) {
    const widget = vote.create(stage)
    // The preview keeps the place the creator chose, while the live widget may come on the other
    // side.
    return stage.preview ? widget : { ...widget, update: (state) => widget.update(votesBesidePayers(state)) }
  },
}
