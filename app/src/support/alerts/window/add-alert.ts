/*
 * Asks for the platform and event of a new alert and hands the answer to the caller as a draft
 * target. A change of platform refills the event list, which in turn decides whether the name
 * field is in sight. Going on checks the choice against the saved rules first; an obstacle keeps
 * the card open with a message, otherwise the card closes before the caller takes over.
 */
import { platformChoices, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import {
  createButton,
  createField,
  createSelect,
  createStatusLine,
  element,
  rememberFocus,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiftField } from '../../../chat/tiktok/window/index.ts'
import { addAlertEvents, newAlertDuplicate, newAlertTrigger } from '../alert-cards.ts'
import { newQuickTarget, type QuickTarget } from '../alert-draft.ts'
import type { AlertBook } from './alert-book.ts'

export interface AddAlert {
  readonly root: HTMLElement
  open(): void
  close(): void
}

/** The step before a new alert: which event it is for. Nothing is saved by it. */
export function createAddAlert(book: AlertBook, name: GiftField, next: (target: QuickTarget) => void): AddAlert {
  let focusOpener = () => {}
  const heading = element('h4', { text: 'Which event is it for?', tabIndex: -1 })
  const platform = createSelect(platformChoices(supportedSourcePlatforms), offerEvents)
  const event = createSelect<string>([], adapt)
  const status = createStatusLine()
  const root = element(
    'section',
    { class: 'card addAlert', hidden: true },
    heading,
    element('div', { class: 'fieldRow' }, createField('Platform', platform), createField('Event', event), name.root),
    element(
      'div',
      { class: 'formFoot' },
      createButton('Choose sound and picture', 'primary', proceed),
      createButton('Cancel', 'quiet', cancel),
      status.root,
    ),
  )

  // Enter that ends an input method's composition only accepts the word, so it must not go on.
  name.control.addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Enter' && !isComposing) proceed()
  })

  const choices = () => addAlertEvents[platform.value as keyof typeof addAlertEvents]
  const chosen = () => choices().find(({ value }) => value === event.value)

  function offerEvents(): void {
    const before = event.value
    event.replaceChildren(...choices().map(({ value, label }) => element('option', { value, text: label })))
    // An event that both platforms have stays chosen. Otherwise the refilled list keeps its first
    // entry, since setting a value it lacks would leave nothing chosen.
    if (choices().some(({ value }) => value === before)) event.value = before
    adapt()
  }

  function adapt(): void {
    // The test is for undefined, so an entry with an empty detail hides the field as well.
    show(name.root, chosen()?.detail === undefined)
    name.offerGifts(platform.value === 'tiktok' && event.value === 'gift')
    status.say('')
  }

  function proceed(): void {
    const trigger = newAlertTrigger(platform.value, event.value, name.read())
    const choice = chosen()
    const obstacle =
      book.config && trigger ? newAlertDuplicate(book.config.rules, trigger) : 'Choose a platform and an event.'
    status.say(obstacle, 'bad')
    if (obstacle || !trigger || !choice) return
    const giftId = name.gift?.giftId
    // Closing moves the focus back to the opener, so it has to come before the caller opens and
    // focuses something of its own.
    cancel()
    next({ ...newQuickTarget(trigger, choice), ...(giftId && { giftId }) })
  }

  function close(): void {
    show(root, false)
  }

  /** The next alert's editor leads back to where this was opened, too. */
  function cancel(): void {
    close()
    focusOpener()
  }

  return {
    root,
    open() {
      // When opened again from within, the earlier opener stays remembered; an element of this
      // card would be hidden by the time it got the focus.
      if (!root.contains(document.activeElement)) focusOpener = rememberFocus()
      name.write('')
      offerEvents()
      show(root, true)
      root.scrollIntoView({ block: 'nearest' })
      heading.focus({ preventScroll: true })
    },
    close,
  }
}
