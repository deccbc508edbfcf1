/*
 * Checks the voice settings from the creator's side, on the real page markup with faked audio
 * devices, bridge and live screen. `beforeEach` lays out a fresh page, `mount` puts the voices on
 * it and starts the shell, and the tests then work the controls by their visible names. New
 * statuses come in through `applyStatusSnapshot`, which is also how one creator takes over from
 * another. What counts is what the page says and what reached the bridge, the speech queue or the
 * output. Slow and failing answers are played by replacing a single answer of a mock.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import { byId } from '../../../base/page-tools/window/index.ts'
import { createShell } from '../../../base/window-shell/window/index.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import type { SpeechQueueItem } from '../../speech/speech-queue.ts'
import { createSpeechOutput, type SpeechOutput } from '../../speech/window/dispatcher/speech-output.ts'
import { offeredVoices } from '../../voices/natural-voice-catalog.ts'
import { mountVoices } from './index.ts'

const page = readFileSync(join(import.meta.dirname, '../../../index.html'), 'utf8')
/**
 * A paired creator whose natural voice is ready to speak. Tests spread this and change just what
 * they are about.
 */
const nina: BridgeStatus = { ...quietStatus(), paired: true, creatorId: 'nina', naturalVoicesInstalled: true }
/**
 * The empty label is on purpose: the page then has to make up a name for this output.
 */
const HEADPHONES = { kind: 'audiooutput', deviceId: 'headphones', label: '' }

/**
 * Read anew with every `enumerateDevices` call, so a test can unplug everything by assigning an
 * empty list, even after mounting.
 */
let devices: { kind: string; deviceId: string; label?: string }[]

// Whatever one test stored or changed in the page must not reach the next one.
beforeEach(() => {
  localStorage.clear()
  document.body.innerHTML = /<body>([\s\S]*)<\/body>/.exec(page)![1]!
  // One output that can be chosen separately, between two entries that must not be offered: the
  // system default and a microphone.
  devices = [{ kind: 'audiooutput', deviceId: 'default' }, HEADPHONES, { kind: 'audioinput', deviceId: 'microphone' }]
  // Without `configurable` the second test would fail here, because a fixed property can't be
  // defined again with another value.
  Object.defineProperty(navigator, 'mediaDevices', {
    configurable: true,
    value: { enumerateDevices: async () => devices, addEventListener() {} },
  })
  vi.stubGlobal(
    'Audio',
    class {
      sinkId = ''
      /**
       * A method of the class and not a field, so that a test can spy on it through
       * `Audio.prototype`.
       */
      async setSinkId(deviceId: string) {
        this.sinkId = deviceId
      }
      pause() {}
    },
  )
})

/**
 * Lets handlers of promises that are already settled run before the test looks at the page.
 */
const settle = () => wait(0)

/**
 * Builds the voices around a status that never changes by itself: `onStatus` ignores its listener,
 * so later statuses come from the test. The bridge answers as the service would, with the current
 * status plus the saved choice. The output is the real one; the speech queue only collects.
 */
async function mount(first: BridgeStatus = nina) {
  const source = { status: async () => first, refreshHealth: async () => first, onStatus() {} }
  const shell = createShell({ controlCenterOrigin: '', overlayOrigin: '' }, source)
  const bridge = {
    naturalVoices: vi.fn(async () => offeredVoices()),
    installNaturalVoices: vi.fn(async () => shell.status.current!),
    setDesktopVoice: vi.fn(async (desktopVoiceName: string) => ({ ...shell.status.current!, desktopVoiceName })),
    setPlatformVoices: vi.fn(async (platformVoices: object) => ({
      ...shell.status.current!,
      tavrinProfile: { platformVoices },
    })),
  }
  const output: SpeechOutput = createSpeechOutput()
  const speech = {
    output,
    speechQueue: [] as SpeechQueueItem[],
    activeSpeech: undefined as SpeechQueueItem | undefined,
    // Nothing here speaks or empties the queue, so a test decides when an item becomes the active
    // one.
    queueSpeech: (item: SpeechQueueItem) => void speech.speechQueue.push(item),
    stopQueuedSpeech: vi.fn(async () => {}),
    voiceNotice: new Listeners<string>(),
  }
  const attention = { addLiveAttention: vi.fn() }
  const hostedPages = {
    provideContextBar: (_: string, { controls }: { controls: HTMLElement }) => document.body.append(controls),
    provideSpeech() {},
  }
  const mounted = mountVoices(shell, bridge as never, {
    live: fakeLiveScreen(shell),
    speech: speech as never,
    attention,
    hostedPages,
  })
  // Comes after `mountVoices`, so that the first status finds the voices already in place.
  shell.start()
  await settle()
  return { shell, bridge, output, speech, attention, ...mounted }
}

/**
 * Finds a control through its label's exact text and `htmlFor`. If the text occurs more than once,
 * the last label in the page counts.
 */
const labelled = (label: string) => {
  const found = [...document.querySelectorAll('label')].findLast(({ textContent }) => textContent === label)!
  return byId<HTMLSelectElement>(found.htmlFor)
}
/**
 * Setting `value` from a script fires no event, so the change has to be announced by hand.
 */
const pick = async (label: string, value: string) => {
  labelled(label).value = value
  labelled(label).dispatchEvent(new Event('change'))
  await settle()
}
const press = async (label: string) => {
  ;[...document.querySelectorAll('button')].findLast(({ textContent }) => textContent === label)!.click()
  await settle()
}
const line = (id: string) => byId(id).textContent

test('the first natural voice on a computer gets its engine before it is saved', async () => {
  const { bridge } = await mount({ ...nina, naturalVoicesInstalled: false })
  // Holds for one call. The second pick gets the mock's usual answer, a successful install.
  bridge.installNaturalVoices.mockRejectedValueOnce(new Error('The model could not be fetched.'))
  await pick('Desktop voice', 'natural:bm_george')
  expect(bridge.setDesktopVoice).not.toHaveBeenCalled()
  expect(line('naturalVoiceRecoveryStatus')).toBe('The model could not be fetched.')
  // The failed install takes the selection back to the voice that was shown before the pick.
  expect(labelled('Desktop voice').value).toBe('natural:af_heart')

  await pick('Desktop voice', 'natural:bm_george')
  expect(bridge.setDesktopVoice).toHaveBeenCalledWith('natural:bm_george')
  // The select found by its label and the one with the id `desktopVoice` have to agree.
  expect([labelled('Desktop voice').value, byId<HTMLSelectElement>('desktopVoice').value]).toEqual([
    'natural:bm_george',
    'natural:bm_george',
  ])
})

// A select fires no change event when the option it already shows is chosen again. Without the
// button this voice could be heard but not saved.
test('whoever likes the voice that speaks from the start chooses it at one press', async () => {
  const { bridge } = await mount()
  expect(labelled('Desktop voice').value).toBe('natural:af_heart')
  await press('Use this voice')
  expect(bridge.setDesktopVoice).toHaveBeenCalledWith('natural:af_heart')
  expect(byId('keepVoice').hidden).toBe(true)
})

test('voices can be tried out while the service is silent, and a refusal shows the saved one', async () => {
  const { bridge } = await mount({ ...nina, desktopVoiceName: 'natural:af_bella' })
  const described = () => document.querySelector('.voiceWords .help')!.textContent
  const saved = described()
  // Keeps the first save open until the test rejects it, so the next two picks arrive while it is
  // under way.
  const silent = Promise.withResolvers<never>()
  bridge.setDesktopVoice.mockReturnValueOnce(silent.promise)
  await pick('Desktop voice', 'natural:bm_george')
  await pick('Desktop voice', 'natural:am_adam')
  await pick('Desktop voice', 'natural:am_liam')
  // The select stays usable during a save and shows the latest pick, not the one being saved.
  expect([labelled('Desktop voice').disabled, labelled('Desktop voice').value]).toEqual([false, 'natural:am_liam'])
  expect(described()).not.toBe(saved)
  // Meant for the save of the third pick, which starts only after the first has failed.
  bridge.setDesktopVoice.mockRejectedValueOnce(new Error('Not now.'))
  silent.reject(new Error('No answer.'))
  await settle()
  // Three picks, two saves: while the first was open, the second pick became `wanted` and was then
  // overwritten by the third. The loop in `VoiceSaving` compares what it tried with `wanted` and
  // goes round once more.
  expect(bridge.setDesktopVoice.mock.calls).toEqual([['natural:bm_george'], ['natural:am_liam']])
  // The last refusal replaces the first one's sentence, and both the select and the description
  // return to the saved voice.
  expect([line('naturalVoiceRecoveryStatus'), labelled('Desktop voice').value, described()]).toEqual([
    'Not now.',
    'natural:af_bella',
    saved,
  ])
})

test('a Windows voice of an earlier release shows as the voice that speaks for it, with a word about it', async () => {
  const { bridge, attention } = await mount({ ...nina, desktopVoiceName: 'native:Microsoft Zira Desktop' })
  expect(labelled('Desktop voice').value).toBe('natural:af_heart')
  expect(line('naturalVoiceRecoveryStatus')).toMatch(/^Your Tavrin now uses the natural Heart voice\./)
  expect(attention.addLiveAttention).toHaveBeenCalledTimes(1)
  // Showing another voice must not overwrite the stored choice; that takes a pick by the creator.
  expect(bridge.setDesktopVoice).not.toHaveBeenCalled()
})

test("a preview is queued once, without a chat's pause or voice", async () => {
  const { speech, previewDesktopVoice } = await mount({ ...nina, tavrinProfile: { voiceRate: 1.2 } })
  await press('Preview voice')
  // Dropped, because the sample from the button is still in the queue. The list below would
  // otherwise hold a second item with "Hello!".
  previewDesktopVoice('Hello!')
  expect(speech.speechQueue).toEqual([
    {
      text: 'This is how your desktop Tavrin will sound.',
      kind: 'preview',
      priority: true,
      queuedAt: expect.any(Number),
      profile: { voiceRate: 1.2, chatCooldownSeconds: 0 },
    },
  ])
  // Moves the sample from waiting to speaking. The queue is empty now, so only the check of
  // `activeSpeech` can turn the next preview away.
  speech.activeSpeech = speech.speechQueue.pop()
  previewDesktopVoice()
  expect(speech.speechQueue).toEqual([])
})

test('platform voices wait for their creator to save them', async () => {
  const { shell, bridge } = await mount()
  const unsaved = 'Unsaved platform voice changes. Select Save platform voices when you are ready.'
  await pick('Twitch', 'natural:af_bella')
  // A status for the same creator, such as a piece of news, must not wipe out a choice that isn't
  // saved yet.
  shell.status.applyStatusSnapshot({ ...nina, detail: 'News' })
  expect([labelled('Twitch').value, line('platformVoiceStatus')]).toEqual(['natural:af_bella', unsaved])

  // With another creator the unsaved choice has to go, or it could be saved to the wrong profile.
  shell.status.applyStatusSnapshot({ ...nina, creatorId: 'omar' })
  await settle()
  expect([labelled('Twitch').value, line('platformVoiceStatus')]).toEqual([
    '',
    'Unassigned platforms use the shared voice.',
  ])

  await pick('Twitch', 'natural:af_bella')
  await press('Save platform voices')
  // Only the voice was picked; rate and pitch are sent as 1.
  const twitch = { voiceName: 'natural:af_bella', voiceRate: 1, voicePitch: 1 }
  expect(bridge.setPlatformVoices).toHaveBeenCalledWith({ twitch })
  expect(line('platformVoiceStatus')).toBe('✓ Platform voice assignments saved to this creator profile.')

  // A Windows voice in the saved profile. The select has nothing to show for it and stays empty,
  // and the summary names Twitch alone.
  const tiktok = { ...twitch, voiceName: 'native:Microsoft David Desktop' }
  shell.status.applyStatusSnapshot({ ...nina, tavrinProfile: { platformVoices: { twitch, tiktok } } })
  await settle()
  expect(labelled('TikTok').value).toBe('')
  expect(line('platformVoiceStatus')).toBe('Active assignments — Twitch: Bella.')
  await pick('Twitch', '')
  await press('Save platform voices')
  // Clearing Twitch removes its entry, while the TikTok voice that the page can't show is sent
  // back unchanged. Saving one platform must not lose another's assignment.
  expect(bridge.setPlatformVoices).toHaveBeenLastCalledWith({ tiktok })
})

test('a late answer about platform voices leaves the next creator’s choice alone', async () => {
  const { shell, bridge } = await mount()
  await pick('Twitch', 'natural:af_bella')
  const saving = Promise.withResolvers<never>()
  bridge.setPlatformVoices.mockReturnValueOnce(saving.promise)
  await press('Save platform voices')
  // The creator changes while the first one's save is still open. Its failure below then belongs
  // to someone who is no longer on the page.
  shell.status.applyStatusSnapshot({ ...nina, creatorId: 'omar' })
  await pick('Kick', 'natural:af_bella')
  saving.reject(new Error('Creator changed.'))
  await settle()
  expect([labelled('Kick').value, line('platformVoiceStatus')]).toEqual([
    'natural:af_bella',
    'Unsaved platform voice changes. Select Save platform voices when you are ready.',
  ])
})

test('a separate output is kept for its creator, and only once it works', async () => {
  const { shell, output, speech } = await mount()
  await pick('Speech plays', 'separate')
  await press('Save output')
  expect(line('ttsOutputStatus')).toMatch(/^Your selected TTS output is unavailable\./)
  // The text of both options run together: the prompt, and the headphones under a made-up name.
  // The default output and the microphone are left out.
  expect(labelled('Listening output').textContent).toBe('Choose an outputAudio output 1')

  await pick('Listening output', 'headphones')
  // Forgets earlier stops, so that the count below covers this save alone.
  speech.stopQueuedSpeech.mockClear()
  await press('Save output')
  expect(output.ttsOutput).toEqual({ mode: 'separate', deviceId: 'headphones' })
  expect(speech.stopQueuedSpeech).toHaveBeenCalledTimes(1)

  shell.status.applyStatusSnapshot({ ...nina, creatorId: 'omar' })
  await settle()
  expect(output.ttsOutput.mode).toBe('default')
  // The headphones are gone before their creator returns, so the saved choice meets a list without
  // them.
  devices = []
  shell.status.applyStatusSnapshot(nina)
  await settle()
  // The missing output keeps its place in the select, and speech is blocked with a reason instead
  // of moving to another output unasked.
  expect(labelled('Listening output').selectedOptions[0]!.textContent).toMatch(/^Saved output unavailable/)
  expect(output.blocked).toMatch(/^Your TTS listening output disconnected\./)
  expect(line('ttsOutputStatus')).toBe(output.blocked)
  expect(line('tavrinVoiceControls')).toContain(output.blocked)
  expect(line('naturalVoiceReadiness')).toBe('')

  // Going back to the system output is the way out of the block, and it needs no device from the
  // list.
  await pick('Speech plays', 'default')
  await press('Save output')
  expect([output.blocked, line('ttsOutputStatus')]).toEqual(['', 'Saved. TTS uses your usual system output.'])
})

test('whoever wants a separate output hears at once when there is none', async () => {
  devices = []
  await mount()
  // A missing output is no news to someone who hasn't asked for one.
  expect(line('ttsOutputStatus')).toBe('')
  await pick('Speech plays', 'separate')
  expect(line('ttsOutputStatus')).toMatch(/^No separate audio outputs found\./)
})

test('a listening output that never answers can be chosen anew', async () => {
  const { output } = await mount()
  await pick('Speech plays', 'separate')
  await pick('Listening output', 'headphones')
  // Only the first attempt hangs; the second gets the stub's own method, which answers.
  vi.spyOn(Audio.prototype, 'setSinkId').mockReturnValueOnce(new Promise(() => {}))
  vi.useFakeTimers()
  // Not awaited, since `settle` inside it waits on the faked clock, which moves only with the next
  // line.
  void press('Save output')
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  // Within the minute the save has given up, and the mode is still the old one because the output
  // never answered.
  expect([output.ttsOutput.mode, line('ttsOutputStatus')]).toEqual(['default', 'Listening output could not be saved.'])
  await press('Save output')
  expect(output.ttsOutput.mode).toBe('separate')
})
