/*
 * Lets the creator report a donation by hand and have it celebrated. confirm() saves pending
 * edits, sends the details with a key over the bridge, and empties the form only on success. The
 * key outlives a failed try but not a change of the details, so a repeat means the same donation
 * and new details mean another. The section is hidden for Extra Life fundraisers.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createMoneyField,
  createStatusLine,
  createTextField,
  element,
  onceAtATime,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayStudioFormatLayout } from '../../../stream/overlay-projects/overlay-project.ts'
import type { StudioCard, StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import { isExtraLife } from '../../fundraiser/charity-goal.ts'
import { openGoal } from '../charity-settings.ts'
import { shownFundraiser } from '../charity-state.ts'
import type { CharityBridge } from './charity-bridge.ts'

const texts = {
  help: 'Only you can see donations to this fundraiser. Confirm one, and it is celebrated on stream. Its total stays as it is.',
  queued: 'Confirmed donation alert queued. Keep this project’s alert/giveaway source visible to show it.',
  failed: 'Could not confirm the alert. Your details are retained.',
} as const

/**
 * Compared with true because the chain gives undefined when the layout shows no fundraiser; that
 * counts as not celebrating.
 */
const celebrates = (layout: OverlayStudioFormatLayout) => shownFundraiser(layout)?.automation.alert.enabled === true

/** Lets the creator celebrate a donation that no program can see. */
export function createConfirmDonation(
  { editing, onStream }: Pick<StudioTools, 'editing' | 'onStream'>,
  bridge: Pick<CharityBridge, 'confirmCharityDonation'>,
): StudioCard {
  const name = createTextField('Donor', { maxLength: 80, dir: 'auto', placeholder: 'Anonymous supporter' })
  const amount = createMoneyField('Amount', { least: 0.01, most: 1_000_000_000 })
  const status = createStatusLine('charityDonationResult')
  const button = createButton('Celebrate it on stream', 'secondary', () => onceAtATime(button, confirm))
  /** Names this one donation until it is confirmed: an answer that got lost must not celebrate it twice. */
  let key = ''
  for (const { root } of [name, amount]) {
    root.addEventListener('input', () => {
      // Other details are another donation, which needs a key of its own.
      key = ''
    })
  }

  async function confirm(): Promise<void> {
    // Makes a key only when there is none: the first press creates it, and a press after a failure
    // sends the same one again.
    key ||= crypto.randomUUID()
    // Taken before anything is awaited, so the donation goes to the project that was open at the
    // press, even if another is opened during the save.
    const { id: projectId, canvasFormat: format } = editing.project
    try {
      // The stream shows the project as it is saved.
      if (editing.state.dirty) await editing.save()
      await bridge.confirmCharityDonation({ projectId, format, id: key, name: name.read(), amount: amount.read() })
      // Reached only once the bridge has answered without an error. From here on, even the same
      // name and amount count as a new donation.
      key = ''
      name.write('')
      // NaN stands for an empty amount; 0 would be below the least the field takes.
      amount.write(Number.NaN)
      // The donation has been confirmed either way. A reason from missed() replaces the usual
      // words, so that the creator is not told to expect an alert that will not show.
      const why = onStream.missed('alert', celebrates)
      status.say(why || texts.queued, why ? 'waiting' : 'good')
    } catch (error) {
      // Name, amount and key are all kept, so pressing again repeats the same request.
      status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
  }

  const root = element(
    'section',
    { class: 'charityFields', 'aria-label': 'Confirm a donation' },
    element('h4', { text: 'A donation came in' }),
    element('p', { class: 'help', text: texts.help }),
    element('div', { class: 'fieldRow' }, name.root, amount.root),
    element('div', { class: 'actions' }, button),
    status.root,
  )
  return { root, update: () => show(root, !isExtraLife(openGoal(editing.layout))) }
}
