/*
 * Lists the reviewable moments of a recap, with a label editor for markers and a video attachment
 * for moments that have a reference. A row's key is made of recap id, type, time and reference,
 * but not of title or file, so a redraw keeps the row and whatever is being typed in it. For that
 * reason each row carries its own state and updates itself when the bridge answers. Only a forced
 * draw builds the rows anew.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  element,
  onceAtATime,
  replaceKeyedChildren,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { ClipReviewRequest } from '../bridge.ts'
import { clipAddress, momentKind, momentOffset, reviewableMoments } from '../moment-review.ts'
import type { RecapMoment, StreamRecap } from '../stream-recap.ts'
import type { RecapTools } from './recap-tools.ts'

/**
 * The order counts: createAttachment treats the first key as the button that is shown without a
 * video, and the ones after it as needing a file.
 */
const actionLabels = {
  attach: 'Attach saved video',
  open: 'Play',
  reveal: 'Show in folder',
  remove: 'Remove',
} as const satisfies Record<ClipReviewRequest['action'], string>

/** The video that a moment is tied to. */
function createAttachment({ bridge, scope }: RecapTools, recapId: string, moment: RecapMoment): HTMLElement {
  const { referenceId = '' } = moment
  const words = element('p', { class: 'caption' })
  const line = createStatusLine()
  const actions = Object.keys(actionLabels) as ClipReviewRequest['action'][]
  const buttons = actions.map((action) => createButton(actionLabels[action], 'quiet', () => void review(action)))
  // Kept here because the row isn't rebuilt when only its file changes; draw reads this copy and
  // not the moment.
  let fileName = moment.clipFile?.name ?? ''

  function draw(): void {
    const attached = `Attached file: ${fileName}. Playback has not been verified.`
    setText(words, fileName ? attached : 'No video attached. Choose the file your streaming program saved.')
    // Playing, showing and removing need a file, so these buttons are hidden while the name is
    // empty.
    for (const button of buttons.slice(1)) show(button, fileName !== '')
    setText(buttons[0]!, fileName ? 'Choose another video' : actionLabels.attach)
  }

  async function review(action: ClipReviewRequest['action']): Promise<void> {
    const view = scope()
    // All of the row's buttons are locked, not just the pressed one, so that two actions on the
    // same video can't overlap.
    for (const button of buttons) setFlag(button, 'disabled', true)
    line.say(action === 'attach' ? 'Choose a saved video in the file picker…' : 'Checking attachment…')
    try {
      const answer = await bridge.reviewClipFile({ recapId, referenceId, action })
      if (!view.isCurrent()) return
      // An answer without a name keeps the known one. An empty name does replace it, and draw then
      // returns to the state without a video.
      fileName = answer.fileName ?? fileName
      draw()
      line.say(answer.detail)
    } catch (error) {
      if (view.isCurrent()) line.say(friendlyBridgeError(error, 'Could not complete the action.'), 'bad')
    } finally {
      // Also reached after a failure or a dropped answer, so the buttons can't stay locked.
      for (const button of buttons) setFlag(button, 'disabled', false)
    }
  }

  draw()
  return element('div', { class: 'momentVideo' }, words, element('div', { class: 'actions' }, ...buttons), line.root)
}

/** The label of a marked moment, which the creator may change. */
function createLabel({ bridge, book, scope }: RecapTools, recapId: string, moment: RecapMoment): HTMLElement {
  const { referenceId = '', title = '' } = moment
  const line = createStatusLine()
  const field = element('input', { type: 'text', maxLength: 120, value: title, 'aria-label': 'Label of this moment' })
  // Hidden until something is typed, since there is nothing to save before that.
  const save = createButton('Save label', 'secondary', () => void onceAtATime(save, rename), { hidden: true })
  field.addEventListener('input', () => {
    // Takes back the word Saved, which no longer holds once the text differs.
    setText(save, 'Save label')
    show(save, true)
  })
  field.addEventListener('keydown', ({ key, isComposing }) => {
    // Enter goes through the button so that onceAtATime covers both ways. While the button is
    // hidden nothing was typed, and Enter sends nothing. Enter that only ends the composing of a
    // character is left out as well.
    if (key === 'Enter' && !isComposing && !save.hidden) save.click()
  })

  async function rename(): Promise<void> {
    const { creator } = scope()
    line.say('Saving label…')
    // Compares the creators themselves and doesn't ask isCurrent as review does, so the outcome is
    // told as long as the same creator is chosen.
    const sameCreator = () => scope().creator === creator
    try {
      await bridge.renameStreamMoment({ recapId, referenceId, title: field.value })
      if (!sameCreator()) return
      line.say('Label saved.', 'good')
      setText(save, 'Saved')
      // The search finds it by its new label.
      void book.refreshStreamRecaps().catch(() => {})
    } catch {
      if (sameCreator()) line.say('Could not confirm the label. Refresh recaps before retrying.', 'bad')
    }
  }

  return element('div', { class: 'momentLabel' }, element('div', { class: 'momentField' }, field, save), line.root)
}

function createRow(tools: RecapTools, recap: StreamRecap, moment: RecapMoment): HTMLElement {
  const { type, title, referenceId, occurredAt } = moment
  // Renaming finds the moment by its reference, so a marker without one shows its title as plain
  // text.
  const editable = type === 'marker' && referenceId !== undefined
  const clip = clipAddress(moment)
  return element(
    'li',
    { class: 'moment' },
    element(
      'div',
      { class: 'momentTime' },
      element('b', { text: momentOffset(recap.startedAt, occurredAt) }),
      element('span', { class: 'caption', text: momentKind(moment) }),
    ),
    element(
      'div',
      { class: 'momentBody' },
      editable ? createLabel(tools, recap.id, moment) : element('p', { text: title || 'Untitled moment' }),
      clip && element('a', { href: clip, target: '_blank', rel: 'noopener', text: 'Open the clip' }),
      referenceId !== undefined && createAttachment(tools, recap.id, moment),
    ),
  )
}

export interface MomentRows {
  readonly root: HTMLElement
  /**
   * With force, labels that are typed but not saved are lost, and the rows show what the recap
   * holds.
   */
  draw(recap: StreamRecap, force: boolean): void
}

/** The moments that the creator marked or clipped. */
export function createMomentRows(tools: RecapTools): MomentRows {
  const root = element('ul', { class: 'rows' })
  return {
    root,
    draw(recap, force) {
      // Without any rows left, the keyed replacement below finds none to keep and creates each one
      // again.
      if (force) root.replaceChildren()
      replaceKeyedChildren(
        root,
        reviewableMoments(recap),
        ({ type, occurredAt, referenceId = '' }) => JSON.stringify([recap.id, type, occurredAt, referenceId]),
        (moment) => createRow(tools, recap, moment),
      )
    },
  }
}
