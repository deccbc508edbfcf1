/*
 * Builds the card that decides where a creator hears speech, and keeps that choice in the page's
 * storage under a key for each creator. A change of creator loads the saved choice into the
 * controls and the speech output, then lists the devices. Saving goes the other way: the output is
 * tried first, queued speech is stopped, the choice is written, and only then does the output
 * switch. Since devices may answer late, the steps that wait compare the creator they began with
 * to the current one, and drop their result when it differs.
 */
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { PageStorage } from '../../core/page-storage.ts'
import { within } from '../../core/wait.ts'
import {
  createButton,
  createCard,
  createField,
  createSelect,
  createStatusLine,
  element,
  show,
} from '../../page-tools/window/index.ts'
import { parseTtsOutput, prepareTtsOutput, type TtsOutput } from '../../speech/tts-output.ts'
import type { Speech, SpeechOutput } from '../../speech/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'

export interface SpeechOutputOptions {
  shell: Shell
  speech: Pick<Speech, 'stopQueuedSpeech'>
  output: SpeechOutput
  storage: PageStorage
  /**
   * The page's own media devices are used when none are given.
   */
  devices?: MediaDevices
}

const MISSING = 'Saved output unavailable — reconnect or choose another'
const UNSAVED = 'Listening output could not be saved.'

/** A wireless device may take a while to answer; one that never does must not keep the creator from choosing again. */
const CHECK_LIMIT = 10_000

/**
 * Encoding keeps the id in one piece within the key: "a b" gives qiv-tts-output:a%20b.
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
export function createSpeechOutputCard(parts: SpeechOutputOptions): HTMLElement {
  const { shell, speech, output, storage, devices = navigator.mediaDevices } = parts
  // Undefined until the first draw, so that even an empty creator counts as a change and is loaded
  // once.
  let ttsOutputCreator: string | undefined

  const ttsOutputStatus = createStatusLine('ttsOutputStatus')
  const ttsOutputMode = createSelect<TtsOutput['mode']>(
    [
      { value: 'default', label: 'With the sound of this computer' },
      { value: 'separate', label: 'On a separate listening output' },
    ],
    () => showDevices(),
  )
  const ttsOutputDevice = element('select', { id: 'ttsOutputDevice' })
  const refreshButton = createButton('Refresh outputs', 'quiet', () => void askAndRefresh())
  const saveTtsOutputButton = createButton('Save output', 'secondary', () => void save())
  const ttsOutputDeviceControls = createField(
    'Listening output',
    ttsOutputDevice,
    'Choose one that your streaming software does not capture.',
  )

  function showDevices(): void {
    for (const control of [ttsOutputDeviceControls, refreshButton]) show(control, ttsOutputMode.value === 'separate')
  }

  function fill(outputs: readonly MediaDeviceInfo[], wanted: string): void {
    // The label is empty while the page may not know the device's name; the first such output is
    // then called "Audio output 1".
    const entries = outputs.map(({ deviceId, label }, index) =>
      element('option', { value: deviceId, text: label || `Audio output ${index + 1}` }),
    )
    // A wanted device that isn't connected gets an entry of its own, or the select couldn't keep
    // it. With two outputs present and a third one saved, the select has four entries: the prompt,
    // the two and the missing one.
    const missing = wanted !== '' && !outputs.some(({ deviceId }) => deviceId === wanted)
    ttsOutputDevice.replaceChildren(
      element('option', { value: '', text: 'Choose an output' }),
      ...entries,
      ...(missing ? [element('option', { value: wanted, text: MISSING })] : []),
    )
    ttsOutputDevice.value = wanted
  }

  async function refreshTtsOutputs(): Promise<void> {
    const creator = ttsOutputCreator
    try {
      const outputs = separateOutputs(await devices.enumerateDevices())
      if (creator !== ttsOutputCreator) return
      // What the select shows goes before the saved device, so that plugging something in doesn't
      // undo a choice that isn't saved yet.
      fill(outputs, ttsOutputDevice.value || output.ttsOutput.deviceId)
      // A length of 1 means that only the prompt is there. A saved device that is missing has an
      // entry too, and then this sentence isn't shown.
      if (ttsOutputMode.value === 'separate' && ttsOutputDevice.length === 1) {
        ttsOutputStatus.say(
          'No separate audio outputs found. Connect your listening device and refresh outputs.',
          'waiting',
        )
      }
      await output.checkDevice()
    } catch {
      if (creator !== ttsOutputCreator) return
      ttsOutputStatus.say(
        'Audio outputs could not be listed. Reconnect your listening device and refresh outputs.',
        'bad',
      )
    }
  }

  /** The page learns the names of outputs only while it may use a microphone. */
  async function askAndRefresh(): Promise<void> {
    const creator = ttsOutputCreator
    try {
      const stream = await devices.getUserMedia({ audio: true })
      // The stream was opened only for the permission. Its tracks are stopped at once, so that the
      // microphone isn't kept in use.
      for (const track of stream.getTracks()) track.stop()
      if (creator !== ttsOutputCreator) return
      ttsOutputStatus.say('Device access checked. Choose your listening output and save.')
      await refreshTtsOutputs()
    } catch {
      if (creator !== ttsOutputCreator) return
      ttsOutputStatus.say('Device access was not granted. Check system audio permissions, then refresh outputs.', 'bad')
    }
  }

  function loadTtsOutputCreator(creator: string): void {
    // Each draw of the status comes through here. Without this check, one for the same creator
    // would stop speech and reset the controls.
    if (creator === ttsOutputCreator) return
    ttsOutputCreator = creator
    // Not waited for, and a failure is ignored: the new creator's output is loaded either way.
    void speech.stopQueuedSpeech().catch(() => {})
    const saved = parseTtsOutput(creator && storage.read(ttsOutputKey(creator)))
    output.choose(saved)
    ttsOutputMode.value = saved.mode
    // Emptied so that the refresh below falls back to this creator's saved device instead of
    // keeping the previous creator's.
    ttsOutputDevice.value = ''
    ttsOutputStatus.say('')
    showDevices()
    void refreshTtsOutputs()
  }

  async function tryOut(wanted: TtsOutput, current: () => boolean): Promise<void> {
    // The usual output needs no list of devices. The trial runs on an audio element of its own,
    // not on one that is speaking.
    const present = wanted.mode === 'separate' ? await devices.enumerateDevices() : []
    await prepareTtsOutput(new Audio(), wanted, present, current)
  }

  async function keep(creator: string, wanted: TtsOutput): Promise<void> {
    // Checked again after each wait, so that a choice is neither written nor put to use once
    // another creator is shown.
    const current = () => creator === ttsOutputCreator
    await within(CHECK_LIMIT, tryOut(wanted, current), UNSAVED)
    if (!current()) return
    await speech.stopQueuedSpeech()
    if (!current()) return
    // A write that fails ends the save before the output switches, so speech doesn't move to a
    // device that would be forgotten later.
    if (!storage.write(ttsOutputKey(creator), wanted)) throw new Error(UNSAVED)
    output.choose(wanted)
    const saved =
      wanted.mode === 'separate'
        ? 'Saved. Preview your voice and check a recording to confirm the broadcast excludes this output.'
        : 'Saved. TTS uses your usual system output.'
    ttsOutputStatus.say(saved, 'good')
  }

  async function save(): Promise<void> {
    const creator = ttsOutputCreator
    if (!creator) {
      ttsOutputStatus.say('Connect a creator profile before saving this setting.', 'bad')
      return
    }
    saveTtsOutputButton.disabled = true
    try {
      await keep(creator, parseTtsOutput({ mode: ttsOutputMode.value, deviceId: ttsOutputDevice.value }))
    } catch (error) {
      // An error is told only to the creator whose save it was, while the button below is freed
      // for whoever is shown now.
      if (creator === ttsOutputCreator) {
        ttsOutputStatus.say(friendlyBridgeError(error, UNSAVED), 'bad')
      }
    } finally {
      saveTtsOutputButton.disabled = false
    }
  }

  output.onChange(() => {
    // When set, this is the sentence to show. The list is then read again, so that a lost device
    // appears as missing.
    if (!output.blocked) return
    ttsOutputStatus.say(output.blocked, 'bad')
    void refreshTtsOutputs()
  })
  // Devices that come or go refresh the list without a click.
  devices.addEventListener('devicechange', () => void refreshTtsOutputs())
  shell.status.draw((_, { creator }) => loadTtsOutputCreator(creator))
  // Matches the device controls to the mode even if no status has been drawn yet.
  showDevices()

  return createCard(
    {
      title: 'Where you hear it',
      findBy: 'headphones, speakers, audio device',
      help: 'Speech can go to headphones that your stream does not hear.',
    },
    createField('Speech plays', ttsOutputMode),
    ttsOutputDeviceControls,
    element('div', { class: 'actions' }, saveTtsOutputButton, refreshButton),
    ttsOutputStatus.root,
  )
}
