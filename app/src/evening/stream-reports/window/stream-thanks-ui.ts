/*
 * Runs the dialog in which a thank-you to a stream's supporters is written, then copied or taken
 * to a destination. Showing a recap picks the first destination and loads a draft: the creator's
 * own words if they were kept, otherwise a generated text. Typing stores the words per creator,
 * report and destination, so switching between destinations loses nothing. The shown recap, the
 * destination and a busy flag are shared by all handlers, and each change to them is followed by a
 * refresh of the controls.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createSegments,
  createStatusLine,
  element,
  setFlag,
  setText,
  setValue,
} from '../../../base/page-tools/window/index.ts'
import { type ThanksDestination, type ThanksShareRequest, thanksDestinations } from '../bridge.ts'
import type { StreamRecap } from '../stream-recap.ts'
import {
  estimatedXLength,
  LONGEST_THANKS,
  LONGEST_X_POST,
  recordedSupporters,
  streamThanksDraft,
  supporterList,
  thanksLabels,
} from '../stream-thanks.ts'
import { ThanksDrafts } from './thanks-drafts.ts'

const NOBODY =
  'No supporter entries were retained for this session. Start Dazivo Dirududov when you go live to collect supported events. Older recaps may not include supporters.'

export interface StreamThanksOptions {
  /** The creator whom the window shows. */
  creator(): string
  share(request: ThanksShareRequest): Promise<{ detail: string }>
}

export interface StreamThanksUi {
  show(recap: StreamRecap): void
  /** The report is gone, and with it what was written for it. */
  forget(recapId: string): void
  /** These are all reports that the creator has. */
  keepOnly(recaps: readonly StreamRecap[]): void
}

/** Where the creator writes their thank-you. It is copied or taken to a site; they alone publish it. */
export function createStreamThanksUi({ creator, share }: StreamThanksOptions): StreamThanksUi {
  const drafts = new ThanksDrafts()
  // Remembers who was signed in when the dialog was filled, which lets `valid` notice a later
  // change of creator.
  let shown: { creatorId: string; recap: StreamRecap; supporters: number } | undefined
  let destination: ThanksDestination = 'x'
  // Set while a share is under way. It locks the text and the destinations and keeps a second
  // action from starting.
  let busy = false

  const title = element('h2', { text: 'Thank your supporters' })
  title.id = 'thanksTitle'
  const session = element('p', { id: 'thanksSession', class: 'help' })
  const choice = createSegments(
    'Where you thank them',
    thanksDestinations.map((value) => ({ value, label: thanksLabels[value] })),
    (value) => {
      // Has to be set before the draft is loaded, because `place` reads it to find the right one.
      destination = value
      loadDraft()
    },
  )
  const message = element('textarea', { rows: 9, maxLength: LONGEST_THANKS, 'aria-label': 'Your thank-you' })
  const length = element('p', { id: 'thanksLength', class: 'caption' })
  const line = createStatusLine()
  const listSummary = element('h3', { id: 'thanksListSummary' })
  const supporters = element('div', { id: 'thanksSupporters', class: 'thanksSupporters', tabIndex: 0 })
  supporters.setAttribute('aria-labelledby', listSummary.id)
  const open = createButton('', 'primary', () => void act('open'), { id: 'openThanksDestination' })
  const copy = createButton('Copy message', 'secondary', () => void act('copy-message'), { id: 'copyThanksMessage' })
  const copyList = createButton('Copy names', 'quiet', () => void act('copy-list'), { id: 'copyThanksList' })
  const regenerate = createButton('Write it anew', 'quiet', writeAnew, { id: 'regenerateThanks' })
  const dialog = element(
    'dialog',
    { class: 'thanksDialog', 'aria-labelledby': title.id },
    element(
      'header',
      { class: 'cardHead' },
      element('div', {}, title, session),
      createButton('Close', 'quiet', () => dialog.close()),
    ),
    element(
      'div',
      { class: 'thanksBody' },
      element('div', { class: 'thanksMessage' }, choice.root, message, length),
      element('div', { class: 'thanksNames' }, listSummary, supporters),
    ),
    line.root,
    element('footer', { class: 'dialogActions' }, regenerate, copyList, copy, open),
  )
  // A dialog must be in the document before `showModal` can open it.
  document.body.append(dialog)

  // The check for an empty id matters: with nobody signed in, two empty ids would otherwise count
  // as a match.
  const valid = () => shown !== undefined && shown.creatorId !== '' && shown.creatorId === creator()
  const place = () => ({ creatorId: shown?.creatorId ?? '', recapId: shown?.recap.id ?? '', destination })

  function refreshControls(): void {
    const weight = estimatedXLength(message.value)
    const forX = destination === 'x'
    const rows = (shown?.supporters ?? 0) > 0
    const text = message.value.trim() !== ''
    // Turns off everything that needs supporters, the right creator and no running action. The
    // message field ignores the creator and looks only at the other two.
    const off = busy || !valid() || !rows
    setText(
      length,
      forX
        ? `${weight} / 280 estimated X characters. X confirms the final limit. Facebook and Club use copy and paste.`
        : 'Copy the draft into your chosen Facebook or Club post.',
    )
    setText(open, forX ? 'Open X draft' : `Copy and open ${thanksLabels[destination]}`)
    setFlag(copy, 'disabled', off || !text)
    setFlag(copyList, 'disabled', off)
    setFlag(regenerate, 'disabled', off)
    // Copying alone has no place to open. The length stops only X: a text that is too heavy for X
    // can still be copied, or opened for another destination.
    setFlag(open, 'disabled', off || !text || destination === 'copy' || (forX && weight > LONGEST_X_POST))
    setFlag(message, 'disabled', busy || !rows)
    for (const input of choice.root.querySelectorAll('input')) setFlag(input, 'disabled', busy)
  }

  function loadDraft(): void {
    // A kept draft wins even when it is an empty string, because `??` passes over only null and
    // undefined. Somebody who cleared the field doesn't get the generated text back.
    setValue(message, drafts.read(place()) ?? (shown ? streamThanksDraft(shown.recap, destination) : ''))
    line.say(shown?.supporters ? 'Review and edit your draft before sharing.' : NOBODY)
    refreshControls()
  }

  function writeAnew(): void {
    if (!shown || !valid()) return
    // The stored words must go first, or `loadDraft` would find them again. Only this destination
    // is affected; drafts for the others stay.
    drafts.forget(shown.creatorId, shown.recap.id, destination)
    loadDraft()
    message.focus()
  }

  async function act(action: ThanksShareRequest['action']): Promise<void> {
    if (!shown || !valid() || busy) return
    // The dialog may show another report, or the creator may change, before the answer arrives.
    // The result is told only if the same report of the same creator is still shown.
    const asked = shown
    const stillShown = () => valid() && shown?.recap.id === asked.recap.id && shown.creatorId === asked.creatorId
    busy = true
    refreshControls()
    line.say(action === 'open' ? 'Opening your destination…' : 'Copying…')
    try {
      const { detail } = await share({ recapId: asked.recap.id, destination, action, text: message.value })
      if (stillShown()) line.say(detail, 'good')
    } catch (error) {
      const kept = 'Could not share this draft. It is still available here.'
      if (stillShown()) line.say(friendlyBridgeError(error, kept), 'bad')
    } finally {
      // Runs after success and failure alike, also when the answer came too late to be told.
      // Otherwise the controls would stay locked.
      busy = false
      refreshControls()
    }
  }

  message.addEventListener('input', () => {
    // Setting the field from code fires no `input` event, so a generated text isn't stored until
    // the creator edits it.
    if (shown) drafts.write(place(), message.value)
    refreshControls()
  })

  return {
    show(recap) {
      const rows = recordedSupporters(recap)
      // The count is taken once per showing. A report that grows meanwhile needs another `show` to
      // update the names and the controls.
      shown = { creatorId: creator(), recap, supporters: rows.length }
      destination = 'x'
      choice.choose(destination)
      setText(session, `${recap.name}${recap.endedAt ? '' : ' · stream still in progress'}`)
      setText(supporters, supporterList(recap))
      setText(listSummary, `Recorded supporter entries (${rows.length})`)
      loadDraft()
      // `show` may be called while the dialog is already open; then only its content changes.
      if (!dialog.open) dialog.showModal()
      // Comes after `loadDraft` has set the field's state, as a disabled field can't take the
      // focus.
      message.focus()
    },
    forget: (recapId) => drafts.forget(creator(), recapId),
    keepOnly: (recaps) => drafts.keepOnly(recaps),
  }
}
