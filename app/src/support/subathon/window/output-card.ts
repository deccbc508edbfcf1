/*
 * Builds the card that decides whether the timer shows on stream and where: in the overlay project
 * or in a browser source of its own. Desk changes come in through `draw`, which hands the saved
 * output to the form, the source address and the sample frame. A choice goes the other way,
 * through the form's `save` to `desk.control`. Which of the two explanations is visible follows
 * the values given to `adapt`, while the sample follows what was saved.
 */
import {
  createButton,
  createCard,
  createChoiceField,
  createSettingsForm,
  createToggleField,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { createSourceAddress } from '../../../stream/overlay-widgets/window/index.ts'
import { SUBATHON_PAGE } from '../timer-display.ts'
import type { TimerOutput } from '../timer-settings.ts'
import type { TimerDesk } from './timer-desk.ts'

const intro =
  'Arrange the timer in Project Editor. Changing its appearance keeps the saved time and supporter settings.'
const copied = 'Subathon URL copied. Add it as a browser source.'
const notCopied = 'Could not copy. Select and copy the URL manually.'

export interface OutputCardOptions {
  desk: TimerDesk
  /** Whether the creator's open project shows the timer, and the way there. */
  place: HTMLElement
  copy(text: string): Promise<unknown>
}

/** Where viewers see the timer. */
export function createOutputCard(
  { navigation, settings }: Shell,
  { desk, place, copy }: OutputCardOptions,
): HTMLElement {
  const fields = {
    visible: createToggleField('Show the timer on stream'),
    source: createChoiceField<TimerOutput['source']>('Where it stands', [
      { value: 'shared', label: 'In your overlay project' },
      { value: 'separate', label: 'In a browser source of its own' },
    ]),
  }
  const form = createSettingsForm<TimerOutput>({
    fields,
    texts: {
      unpaired: 'Connect this computer to a creator to show the timer.',
      saved: 'Broadcast output saved. Timer and triggers are unchanged.',
      notSaved: 'Could not update the timer. Refresh and try again.',
    },
    // The desk's own line is cleared once the control call has succeeded, because the form has its
    // own text for a save. If the call rejects, that step is skipped.
    async save(output) {
      await desk.control({ action: 'output', output })
      desk.say('')
    },
    // `separate` and `shared` are declared further down, so this must not run while the form is
    // being built: reading them then would throw a ReferenceError. The first `draw` comes after
    // both.
    adapt({ source }) {
      show(separate, source === 'separate')
      show(shared, source === 'shared')
    },
  })
  const address = createSourceAddress({
    copy,
    outcome: (done) => form.say(done ? copied : notCopied, done ? 'good' : 'quiet'),
  })
  address.link.id = 'subathonUrl'
  const sample = element('iframe', { class: 'subathonSample', title: 'Sample of the timer', tabIndex: -1 })
  const separate = element(
    'div',
    { class: 'subathonPlace' },
    address.root,
    element('p', { class: 'help', text: 'Add a “Browser” source of 384 × 200 to your scene and paste the address.' }),
    sample,
  )
  const shared = element(
    'div',
    { class: 'subathonPlace' },
    element('p', {
      class: 'help',
      text: 'It stands on the project’s “Alerts & Giveaways” page, where you place it, and wears the project’s look.',
    }),
    element(
      'div',
      { class: 'actions' },
      place,
      createButton('Project Outputs', 'quiet', () => navigation.openSidebarRoute('overlay-output')),
    ),
  )

  function draw(): void {
    const { snapshot } = desk
    form.update({ creator: snapshot?.creatorId ?? '', settings: snapshot?.state.output })
    // Empty without a snapshot or a widget URL; the address then gets `undefined` below instead of
    // a bare query string.
    const widgetUrl = snapshot?.widgetUrl ?? ''
    const size = `${widgetUrl}?layer-name=QIV%20Subathon&layer-width=384&layer-height=200`
    address.show(widgetUrl ? { url: widgetUrl, dropAddress: size } : undefined)
    const wanted =
      snapshot?.state.output.source === 'separate' ? `${settings.overlayOrigin}${SUBATHON_PAGE}?preview=1` : ''
    // Compares the attribute as it was written, since the `src` property reads back as a resolved
    // URL. Setting it again on each desk change would reload the frame. An empty `wanted` leaves
    // the loaded page in place.
    if (wanted && sample.getAttribute('src') !== wanted) sample.src = wanted
  }
  desk.onChange(draw)
  draw()
  return createCard(
    { id: 'subathonOutput', title: 'Browser output', findBy: 'subathon browser source, OBS' },
    element('p', { class: 'help', text: intro }),
    fields.visible.root,
    fields.source.root,
    separate,
    shared,
    form.foot,
  )
}
