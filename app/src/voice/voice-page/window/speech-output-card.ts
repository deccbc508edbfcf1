/*
 * Lets a creator choose where speech is heard and keeps that choice in page storage under their
 * own key. Loading a creator stops queued speech, applies their saved output and lists the
 * devices; saving tries the output before it is stored and used. Much of this waits for the
 * browser, so `ttsOutputCreator` tells late answers whether they still concern the creator who is
 * shown. Lost devices are reported through the output's `changed`, which leads back to a fresh
 * list.
 */
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { within } from '../../../base/core/wait.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createOfferedField,
  createSettingsForm,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { parseTtsOutput, prepareTtsOutput, type TtsOutput } from '../../speech/tts-output.ts'
import type { Speech, SpeechOutput } from '../../speech/window/index.ts'

export interface SpeechOutputOptions {
  shell: Shell
  speech: Pick<Speech, 'stopQueuedSpeech'>
  output: SpeechOutput
  storage: PageStorage
  devices?: MediaDevices
}

const MISSING = 'Saved output unavailable — reconnect or choose another'
const UNSAVED = 'Listening output could not be saved.'

/** A wireless device may take a while to answer; one that never does must not keep the creator from choosing again. */
const CHECK_LIMIT = 10_000

/**
 * The id is encoded, so characters with a special meaning can't blur the key, and each creator on
 * this computer has a separate entry.
 */
function ttsOutputKey(creatorId: string): string {
  return `qiv-tts-output:${encodeURIComponent(creatorId)}`
}

/** The outputs that are devices of their own; the system's usual ones go by these two names. */
function separateOutputs(devices: readonly MediaDeviceInfo[]): MediaDeviceInfo[] {
  return devices.filter(
    ({ kind, deviceId }) => kind === 'audiooutput' && !['', 'default', 'communications'].includes(deviceId),
  )
}

/** Where this creator hears speech: with everything else, or on headphones that the stream doesn't hear. */
export function createSpeechOutputCard(options: SpeechOutputOptions): HTMLElement {
  const { shell, speech, output, storage, devices = navigator.mediaDevices } = options
  // Undefined until the first status is drawn. That differs from the empty id of nobody connected,
  // so the default settings are loaded in that case too.
  let ttsOutputCreator: string | undefined

  const mode = createChoiceField(
    'Speech plays',
    [
      { value: 'default', label: 'With the sound of this computer' },
      { value: 'separate', label: 'On a separate listening output' },
    ],
    { id: 'ttsOutputMode' },
  )
  const deviceId = createOfferedField('Listening output', {
    id: 'ttsOutputDevice',
    help: 'Choose one that your streaming software does not capture.',
  })
  const refreshButton = createButton('Refresh outputs', 'quiet', () => void askAndRefresh())
  const form = createSettingsForm<TtsOutput>({
    fields: { mode, deviceId },
    button: { label: 'Save output' },
    actions: [refreshButton],
    statusId: 'ttsOutputStatus',
    texts: {
      unpaired: 'Connect a creator profile before saving this setting.',
      saving: 'Trying out the output…',
      saved: (saved) =>
        saved.mode === 'separate'
          ? 'Saved. Preview your voice and check a recording to confirm the broadcast excludes this output.'
          : 'Saved. TTS uses your usual system output.',
      notSaved: UNSAVED,
    },
    save: (wanted, creator) => keep(creator, wanted),
    // The device list and its refresh button matter for a separate output and are hidden in the
    // other mode.
    adapt(chosen) {
      for (const control of [deviceId.root, refreshButton]) show(control, chosen.mode === 'separate')
    },
  })

  function offer(outputs: readonly MediaDeviceInfo[]): void {
    // A browser leaves labels empty until access is granted. Such outputs are numbered by
    // position: the first becomes "Audio output 1".
    const entries = outputs.map((device, index) =>
      element('option', { value: device.deviceId, text: device.label || `Audio output ${index + 1}` }),
    )
    deviceId.offer([element('option', { value: '', text: 'Choose an output' }), ...entries], MISSING)
  }

  async function refreshTtsOutputs(): Promise<void> {
    // Remembered before waiting and compared afterwards, on success and on failure, so that one
    // creator's result isn't shown to the next.
    const creator = ttsOutputCreator
    try {
      const outputs = separateOutputs(await devices.enumerateDevices())
      if (creator !== ttsOutputCreator) return
      offer(outputs)
      // Said when there is nothing to choose and nothing chosen. With a saved device that is
      // missing, the field has its own text for that.
      if (mode.read() === 'separate' && outputs.length === 0 && !deviceId.read()) {
        form.say('No separate audio outputs found. Connect your listening device and refresh outputs.', 'waiting')
      }
      await output.checkDevice()
    } catch {
      if (creator !== ttsOutputCreator) return
      form.say('Audio outputs could not be listed. Reconnect your listening device and refresh outputs.', 'bad')
    }
  }

  /** The page learns the names of outputs only while it may use a microphone. */
  async function askAndRefresh(): Promise<void> {
    const creator = ttsOutputCreator
    try {
      const stream = await devices.getUserMedia({ audio: true })
      // Access is all that is needed here. The tracks are stopped at once, or the microphone would
      // stay in use, and this happens before the creator is compared so that a switch can't leave
      // it open.
      for (const track of stream.getTracks()) track.stop()
      if (creator !== ttsOutputCreator) return
      form.say('Device access checked. Choose your listening output and save.')
      await refreshTtsOutputs()
    } catch {
      if (creator !== ttsOutputCreator) return
      form.say('Device access was not granted. Check system audio permissions, then refresh outputs.', 'bad')
    }
  }

  function loadTtsOutputCreator(creator: string): void {
    // The status is drawn again and again for the same creator; without this, each drawing would
    // stop speech and reload the form.
    if (creator === ttsOutputCreator) return
    ttsOutputCreator = creator
    // Speech queued under the previous creator must not go on over the new one's output. A failure
    // to stop it doesn't hold up the loading.
    void speech.stopQueuedSpeech().catch(() => {})
    const settings = parseTtsOutput(creator && storage.read(ttsOutputKey(creator)))
    output.choose(settings)
    form.update({ creator, settings })
    void refreshTtsOutputs()
  }

  async function tryOut(wanted: TtsOutput, current: () => boolean): Promise<void> {
    // The usual output needs no list of devices. The check gets an audio element of its own, so
    // the one that may be speaking is left alone.
    const present = wanted.mode === 'separate' ? await devices.enumerateDevices() : []
    await prepareTtsOutput(new Audio(), wanted, present, current)
  }

  async function keep(creator: string, wanted: TtsOutput): Promise<void> {
    // Asked again after each wait: if the creator has changed, saving ends without writing or
    // switching anything.
    const current = () => creator === ttsOutputCreator
    // Gives up after 10,000 milliseconds, that is ten seconds. Until this has succeeded, the
    // stored choice and the one in use stay as they were.
    await within(CHECK_LIMIT, tryOut(wanted, current), UNSAVED)
    if (!current()) return
    await speech.stopQueuedSpeech()
    if (!current()) return
    // Stored before it is used: when writing fails, the error leaves the earlier output in place,
    // and what is heard still agrees with what will be loaded next time.
    if (!storage.write(ttsOutputKey(creator), wanted)) throw new Error(UNSAVED)
    output.choose(wanted)
  }

  // An unblocked output needs no message. A blocked one is explained first, then the list is
  // refreshed so that another can be chosen.
  output.changed.add(() => {
    if (!output.blocked) return
    form.say(output.blocked, 'bad')
    void refreshTtsOutputs()
  })
  devices.addEventListener('devicechange', () => void refreshTtsOutputs())
  // Whoever wants a separate output hears at once when there is none.
  mode.control.addEventListener('change', () => void refreshTtsOutputs())
  shell.status.draw((_, { creator }) => loadTtsOutputCreator(creator))

  return createCard(
    {
      title: 'Where you hear it',
      findBy: 'headphones, speakers, audio device',
      help: 'Speech can go to headphones that your stream does not hear.',
    },
    mode.root,
    deviceId.root,
    form.foot,
  )
}
