import './entry-banner.css'
import { element } from '@qiv/events/element'
import { record, text } from '../../../base/core/normalize.ts'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { clearOfEdge, lowerEdge } from '../../../support/goals/overlay/lower-edge.ts'
import { STREAM_GOALS } from '../../../support/goals/stream-goals.ts'
import { LONGEST_PRIZE, USUAL_KEYWORD } from '../giveaway-answers.ts'

/** The live part that says what viewers write to enter. The giveaway's widget gives it, since it also shows the draw. */
export const ENTRY = 'entry'

/** A prize of more letters is written smaller, so that it is whole. */
const LONG_PRIZE = 30

/** What the creator sees of it when they try it out. */
export const entrySample = { keyword: USUAL_KEYWORD, prizeName: 'Your prize' }

/** Calls viewers to enter, for as long as they can. */
export const entryBanner = placedWidget({
  id: 'entry',
  module: 'giveaways',
  live: [STREAM_GOALS],
  lettersAcross: 25,
  needsApp: true,
  create({ stage, panel, keepFree }) {
    const prize = element('p', { class: 'entryPrize', dir: 'auto' })
    const word = element('b')
    const call = element('p', { class: 'entryCall' }, 'Type ', word, ' in chat to enter')
    panel.classList.add('solid')
    panel.append(prize, call)
    return ({ state, live }) => {
      const { keyword, prizeName } = record(live[ENTRY])
      const shown = text(keyword, LONGEST_PRIZE)
      // What leaves the stream keeps its last words on the way.
      if (!shown) return false
      keepFree(clearOfEdge('entry', state, lowerEdge(state, live, stage)))
      word.textContent = shown
      prize.textContent = text(prizeName, LONGEST_PRIZE)
      prize.toggleAttribute('data-long', prize.textContent.length > LONG_PRIZE)
      prize.hidden = prize.textContent === ''
      return true
    }
  },
})
