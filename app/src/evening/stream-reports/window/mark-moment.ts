/*
 * Saves a marker with an optional label in the active recap while the assistant runs. The button
 * and the Enter key both lead to mark, which sends the label over the bridge and then refreshes
 * the book so that the new moment shows. Changes of the book or the status redraw the card, and
 * refresh works out anew whether the button can be pressed.
 */
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { MOST_MARKERS } from '../recap-moments.ts'
import type { RecapTools } from './recap-tools.ts'

/** Milliseconds in which a second press means the same moment. */
const DOUBLE_PRESS = 1000

/** Marks a moment of the running stream, to find it again in the recording. */
export function createMarkMoment({ bridge, book, scope }: RecapTools, { status }: Pick<Shell, 'status'>): HTMLElement {
  const label = element('input', {
    id: 'momentLabel',
    type: 'text',
    maxLength: 120,
    placeholder: 'What just happened? (optional)',
    'aria-label': 'Label of the next moment',
  })
  const line = createStatusLine('momentStatus')
  const button = createButton('Mark this moment', 'primary', () => void mark(), {
    id: 'markMomentButton',
    class: 'primary hurried',
  })
  let momentSavePending = false
  // Lets the first press through: the time since minus infinity is infinite and never below
  // DOUBLE_PRESS.
  let savedAt = Number.NEGATIVE_INFINITY

  function refresh(): void {
    const { active } = book.streamRecapCollection
    const markers = active?.moments.filter(({ type }) => type === 'marker').length ?? 0
    setFlag(button, 'disabled', momentSavePending || !status.assistantRunning || !active || markers >= MOST_MARKERS)
  }

  async function mark(): Promise<void> {
    // Enter in the label field doesn't pass through the button, so its disabled state alone would
    // not stop a second save. The pause counts from the end of the last save: after one at 5000, a
    // press at 5600 is dropped and one at 6000 goes through.
    if (momentSavePending || performance.now() - savedAt < DOUBLE_PRESS) return
    const { active } = book.streamRecapCollection
    if (!active || !status.assistantRunning) {
      line.say('Start Dazivo Dirududov to mark moments for this session.')
      return
    }
    const view = scope()
    momentSavePending = true
    refresh()
    line.say('Saving moment…')
    try {
      await bridge.markStreamMoment({ recapId: active.id, title: label.value })
      // Set before the scope is checked, so the pause also holds when the answer is otherwise
      // dropped.
      savedAt = performance.now()
      if (!view.isCurrent()) return
      label.value = ''
      line.say('Moment saved. Review marked moments and clip commands below.', 'good')
      await book.refreshStreamRecaps()
    } catch {
      if (!view.isCurrent()) return
      line.say('Could not confirm the save. Refresh recaps and check the review list before marking again.', 'bad')
    } finally {
      // Runs after the early returns too; otherwise the button would stay disabled after a change
      // of scope.
      momentSavePending = false
      refresh()
    }
  }

  label.addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Enter' && !isComposing) void mark()
  })
  const card = createCard(
    { title: 'Mark a moment', findBy: 'marker, highlight' },
    element('div', { class: 'momentField' }, label, button),
    line.root,
  )
  const draw = () => {
    show(card, status.assistantRunning)
    refresh()
  }
  book.onChange((force) => {
    // The book tells this combination when the creator changes. A forced refresh has loaded set,
    // so a label being typed survives it.
    if (force && !book.loaded) {
      label.value = ''
      line.say('')
    }
    draw()
  })
  status.draw(draw)
  draw()
  return card
}
