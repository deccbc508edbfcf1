/*
 * Holds the form for the encoder and the video settings. draw() fills the fields from the studio's
 * saved status as long as nobody has edited them, and works out the buttons and the status line.
 * An edit marks the form, forgets the last attempt and draws again. Saving reads the fields, hands
 * them to the output setup for verifying, and lifts the mark once that succeeds, so that a later
 * draw shows the saved values again.
 */
import {
  createButton,
  createField,
  createSelect,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  broadcastEncoderSelectionKey,
  broadcastEncoderStatus,
  type EncoderStatusAttempt,
} from '../../encoding/encoder-status.ts'
import {
  BROADCAST_SOFTWARE_ENCODER_LABEL,
  BROADCAST_SOFTWARE_ENCODER_WARNING,
  type BroadcastEncoderChoice,
  broadcastEncoderLabel,
  broadcastVideoEncoders,
  isBroadcastSoftwareEncoder,
} from '../../encoding/encoders.ts'
import { type BroadcastVideoSettings, defaultBroadcastVideoSettings } from '../../encoding/video-settings.ts'
import type { OutputSetup } from './output-setup.ts'
import type { StudioState } from './studio-state.ts'
import { createBroadcastVideoSettingsControls } from './video-settings-controls.ts'

const INVALID = 'Choose 720p or 1080p, 30 or 60 fps, and whole-number bitrates from 500 to 50,000 Kbps.'
const NEXT = 'All stream outputs use these settings. Approve capture when ready; no stream has started.'
const WARNING = `${BROADCAST_SOFTWARE_ENCODER_WARNING} `

/**
 * The encoder is the one that verifying came back with, the choice is what stood in the form. With
 * 'auto' and a software encoder the words tell of the fallback; with the software encoder chosen
 * by hand they tell that it was verified.
 */
function verifiedWords(encoder: string, choice: BroadcastEncoderChoice): string {
  if (!isBroadcastSoftwareEncoder(encoder)) return `Video settings saved and encoder verified. ${NEXT}`
  if (choice === 'auto') {
    return `No hardware encoder passed its check, so Tavrin selected the ${BROADCAST_SOFTWARE_ENCODER_LABEL} at 720p / 30 fps. ${WARNING}${NEXT}`
  }
  return `Video settings saved and ${BROADCAST_SOFTWARE_ENCODER_LABEL} verified. ${WARNING}${NEXT}`
}

/** Which encoder streams use, and how. It is tried on this computer before it is saved. */
export class EncoderForm {
  readonly root: HTMLElement
  readonly choice: HTMLSelectElement
  readonly #studio: StudioState
  readonly #setup: OutputSetup
  readonly #video = createBroadcastVideoSettingsControls()
  readonly #status = element('p', { class: 'help', role: 'status' })
  readonly #verify: HTMLButtonElement
  readonly #renew: HTMLButtonElement
  /**
   * Besides feeding the status line, the object itself marks the save under way: #save compares it
   * by identity after its wait.
   */
  #attempt: EncoderStatusAttempt | undefined
  /** The fields hold what nobody has saved yet. */
  #edited = false
  /**
   * The saved settings object last written into the fields, compared by reference. Undefined makes
   * the next unedited draw fill them again.
   */
  #shown: BroadcastVideoSettings | undefined

  constructor(studio: StudioState, setup: OutputSetup) {
    this.#studio = studio
    this.#setup = setup
    // Its own handler does nothing, since the listeners on root hear the select's bubbling events.
    this.choice = createSelect<BroadcastEncoderChoice>(
      [
        { value: 'auto', label: 'Automatic hardware detection' },
        ...broadcastVideoEncoders.map((value) => ({ value, label: broadcastEncoderLabel(value)! })),
      ],
      () => {},
    )
    this.#verify = createButton('Verify and save video settings', 'secondary', () => void this.#save())
    this.#renew = createButton('Start with new settings', 'quiet', () => void setup.renew('video'))
    this.root = element(
      'section',
      { class: 'broadcastSettingsPart', 'aria-label': 'Encoder' },
      element('h3', { text: 'Encoder and picture' }),
      createField('Encoder', this.choice),
      this.#video.root,
      element('div', { class: 'formFoot' }, this.#verify, this.#status, this.#renew),
    )
    const edit = () => {
      this.#edited = true
      this.#attempt = undefined
      this.draw()
    }
    this.root.addEventListener('input', edit)
    this.root.addEventListener('change', edit)
  }

  /** Shows what is saved, whatever stood in the fields. */
  reset(): void {
    this.#edited = false
    this.#attempt = undefined
    this.#shown = undefined
    this.draw()
  }

  #read(): BroadcastVideoSettings | undefined {
    try {
      return this.#video.read()
    } catch {
      return undefined
    }
  }

  draw(): void {
    const { status, busy } = this.#studio.now
    const saved = status?.videoSettings ?? undefined
    // Missing and null settings both arrive here as undefined. An unedited form then gets the
    // defaults on each draw; with settings saved, it is refilled only when their object has
    // changed.
    if (!this.#edited && (saved !== this.#shown || !saved)) {
      this.#shown = saved
      this.#video.set(saved ?? defaultBroadcastVideoSettings())
      this.choice.value = status?.encoder ?? 'auto'
    }
    const locked = busy || this.#studio.running
    // Nothing can be saved over what can't be read.
    const isLost = status?.videoSettings === null
    // While the studio is running, the button needs an active preview: busy false, running true
    // and preview active give false here, so it stays enabled.
    setFlag(this.#verify, 'disabled', busy || isLost || (locked && !status?.preview.active))
    show(this.#renew, isLost)
    setFlag(this.#renew, 'disabled', busy)
    const words = broadcastEncoderStatus({
      context: this.#studio.creator,
      selectedEncoder: this.choice.value,
      selectedSettings: this.#read(),
      savedEncoder: status?.encoder,
      savedSettings: status?.videoSettings,
      runtimeReady: status?.runtimeReady ?? false,
      attempt: this.#attempt,
    })
    setText(this.#status, status ? words : '')
  }

  async #save(): Promise<void> {
    const settings = this.#read()
    const choice = this.choice.value as BroadcastEncoderChoice
    if (!settings) {
      this.#studio.say(INVALID)
      return
    }
    const attempt: EncoderStatusAttempt = {
      context: this.#studio.creator,
      profileKey: broadcastEncoderSelectionKey(choice, settings),
      state: 'checking',
    }
    this.#attempt = attempt
    const isCurrent = this.#studio.scope()
    const ready = await this.#setup.verify({ encoder: choice, settings })
    // An edit, a reset or a newer save has replaced the attempt, or the studio's scope has moved
    // on: the outcome then belongs to nothing on show and is dropped.
    if (!isCurrent() || this.#attempt !== attempt) return
    this.#attempt = ready ? undefined : { ...attempt, state: 'failed' }
    if (ready) {
      this.#edited = false
      this.#shown = undefined
      this.#studio.say(verifiedWords(ready.encoder, choice))
    } else this.draw()
  }
}
