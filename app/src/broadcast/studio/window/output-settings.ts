/*
 * Builds the modal dialog for output settings and keeps it in step with the studio's state. open()
 * picks an output, draws, shows the dialog and has unreadable settings read again; draw() rewrites
 * the steps, forms, output list and notice from what the studio knows now. Saving is left to the
 * two forms, which are handed the OutputSetup. Which output is being changed is held by the
 * destination form: the list and the add button set it there, and #drawOutputs() reads it back.
 */
import {
  createButton,
  createSelect,
  element,
  optionsOf,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { BroadcastSetupStepId } from '../../readiness/setup-steps.ts'
import { MAX_BROADCAST_OUTPUTS } from '../../shared/canvas.ts'
import { DestinationForm } from './destination-form.ts'
import { EncoderForm } from './encoder-form.ts'
import type { OutputSetup } from './output-setup.ts'
import { SetupStepsList } from './setup-steps-list.ts'
import type { StudioState } from './studio-state.ts'

/**
 * Stands in the list for an output that isn't saved yet; the form itself holds the real id.
 */
const NEW = 'new'

/** The dialog in which streams are set up: what is still to do, the encoder, and where the stream goes. */
export class OutputSettings {
  readonly root: HTMLDialogElement
  readonly #studio: StudioState
  readonly #setup: OutputSetup
  readonly #steps: SetupStepsList
  readonly #encoder: EncoderForm
  readonly #destination: DestinationForm
  /**
   * Field initialisers run before the constructor's body, so #destination isn't set yet. It is
   * read only once somebody chooses.
   */
  readonly #outputs = createSelect([], (id) => this.#destination.edit(id), { 'aria-label': 'Output to change' })
  /** In plain sight: whoever only chooses another platform in the fields below replaces the output that they have. */
  readonly #another = createButton('Add another output', 'quiet', () => {
    // A random id matches no saved output, so the form is on a new one and nothing is saved yet.
    // The redraw hides this very button, which is why the focus moves on to the platform.
    this.#destination.edit(crypto.randomUUID())
    this.draw()
    this.#destination.platform.focus()
  })
  readonly #notice = element('p', { class: 'statusLine', role: 'status' })
  /** The output that was asked for, while the saved ones can't be read. */
  #awaited: { route: string | undefined } | undefined

  constructor(studio: StudioState, setup: OutputSetup, goTo: (step: BroadcastSetupStepId) => void) {
    this.#studio = studio
    this.#setup = setup
    this.#encoder = new EncoderForm(studio, setup)
    this.#destination = new DestinationForm(studio, setup)
    this.#steps = new SetupStepsList(studio, (step) => {
      if (step === 'encoder') this.#lead(this.#encoder.root, this.#encoder.choice)
      else if (step === 'destination') this.#lead(this.#destination.root, this.#destination.platform)
      else {
        // The other steps lie outside this dialog, and the page behind a modal one can't be used
        // until it closes.
        this.close()
        goTo(step)
      }
    })
    this.root = element(
      'dialog',
      { id: 'broadcastSettings', 'aria-labelledby': 'broadcastSettingsTitle' },
      element(
        'header',
        { class: 'cardHead' },
        element('h2', { id: 'broadcastSettingsTitle', text: 'Output settings' }),
        createButton('Done', 'primary', () => this.close()),
      ),
      element(
        'div',
        { class: 'broadcastSettingsBody' },
        element('p', {
          class: 'help',
          text: 'Set up once: an encoder that works on this computer, and where your stream goes. Nothing starts here.',
        }),
        this.#steps.root,
        this.#encoder.root,
        element(
          'header',
          { class: 'cardHead' },
          element('h3', { text: 'Stream destination' }),
          element('div', { class: 'actions' }, this.#another, this.#outputs),
        ),
        this.#destination.root,
      ),
      this.#notice,
    )
    // Tidied up on the event and not in close(), because Escape closes a dialog without calling
    // that method. While work is under way its progress notice stays.
    this.root.addEventListener('close', () => {
      this.#destination.forgetKey()
      // What it said was about its own fields.
      if (!studio.now.busy) studio.say('')
    })
  }

  /** Nothing leads to the next step; an empty id to a new output. */
  open(route?: string): void {
    // What the page has said last is no news here.
    if (!this.#studio.now.busy) this.#studio.say('')
    this.#encoder.reset()
    this.#edit(route)
    this.draw()
    if (!this.root.open) this.root.showModal()
    // Not awaited: the dialog is usable at once, and outputs that become readable are picked up by
    // draw() through #awaited.
    void this.#setup.readAgain()
    if (route === undefined) this.#steps.focusNext()
    else this.#lead(this.#destination.root, this.#destination.platform)
  }

  close(): void {
    if (this.root.open) this.root.close()
  }

  /**
   * With saved outputs a and b, undefined gives a, 'b' gives b, and an empty id gives a random new
   * one. With none saved, undefined and an empty id both give 'primary'.
   */
  #edit(route: string | undefined): void {
    const saved = this.#studio.now.status?.routes
    const routes = saved ?? []
    // Wrapped in an object so that waiting for "no particular output" differs from not waiting. A
    // list that was read ends the wait, even an empty one.
    this.#awaited = saved ? undefined : { route }
    this.#destination.edit(route || (route === undefined && routes[0]?.id) || freshId(routes))
  }

  draw(): void {
    // Comes before the form is drawn, so that it shows the right output straight away. #edit()
    // clears #awaited here, and later redraws leave the creator's choice alone.
    if (this.#awaited && this.#studio.now.status?.routes?.length) this.#edit(this.#awaited.route)
    this.#steps.draw()
    this.#encoder.draw()
    this.#destination.draw()
    this.#drawOutputs()
    const { notice } = this.#studio.now
    setText(this.#notice, notice)
    show(this.#notice, notice !== '')
  }

  #drawOutputs(): void {
    const routes = this.#studio.now.status?.routes ?? []
    const entries = routes.map(({ id, name }) => ({ id, name }))
    const editing = this.#destination.editing
    // Also true for an empty list, where the form is on the first output to be.
    const isNew = routes.every(({ id }) => id !== editing)
    if (isNew) entries.push({ id: NEW, name: 'New output' })
    const known = [...this.#outputs.options].map(({ value, text }) => ({ id: value, name: text }))
    // The options are replaced only when ids or names differ, so an ordinary redraw doesn't
    // disturb a list that somebody has open.
    if (JSON.stringify(known) !== JSON.stringify(entries)) {
      this.#outputs.replaceChildren(...optionsOf(entries))
    }
    // Set after the options, since a select can't take a value that none of them has.
    setValue(this.#outputs, isNew ? NEW : editing)
    show(this.#outputs, routes.length > 0)
    show(this.#another, !isNew && routes.length < MAX_BROADCAST_OUTPUTS)
  }

  #lead(section: HTMLElement, control: HTMLElement): void {
    section.scrollIntoView({ block: 'start' })
    // A plain focus() could scroll again and move the section's start away from the top.
    control.focus({ preventScroll: true })
  }
}

const freshId = (routes: readonly unknown[]) => (routes.length === 0 ? 'primary' : crypto.randomUUID())
