/*
 * Drives a NaturalVoiceHost against a fake engine process under fake timers, so that loading,
 * queueing, timeouts, stops and restarts run without a model or real waiting. A line started with
 * say fills in its result later, so settle or seconds must let work and time go on before the
 * expectations read it. A willing engine answers by itself; otherwise the test replies by hand.
 * Request ids start at 1 with the load, so the first line is 2.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import type { Profile } from '../../../base/core/service-contract.ts'
import { FakeEngineProcess } from './fake-engine-process.ts'
import { NaturalVoiceHost } from './natural-voice-host.ts'
import { NaturalVoiceProcess } from './natural-voice-process.ts'

const nina = { creatorId: 'nina' }
const HEART = 'natural:af_heart'

async function startHost({ saved, willing = true }: { saved?: Partial<SavedSettings>; willing?: boolean } = {}) {
  const core = await createFakeCore({ saved })
  const profile: { tavrinProfile: Partial<Profile> } = { tavrinProfile: {} }
  const engines: FakeEngineProcess[] = []
  const host = new NaturalVoiceHost(core, profile, {
    startProcess() {
      const engine = Object.assign(new FakeEngineProcess(), { willing })
      engines.push(engine)
      return new NaturalVoiceProcess(engine.asChild(), () => {})
    },
    runtime: { specifier: 'engine', transformersSpecifier: 'runtime', cacheDir: '/cache' },
    prepareFolder: async () => {},
  })
  const say = (text: string, voice = HEART, rate = 1) => outcome(host.speakNatural(text, voice, rate))
  return { core, host, profile, engines, say, engine: () => engines.at(-1)! }
}

/** What became of it: its sound's number, or the sentence of its failure; nothing while it is pending. */
function outcome(speech: Promise<Uint8Array>): { now?: number | string } {
  // The object is handed out at once and filled in later, so a test can see that a line is still
  // pending. Failures land in it too, and no rejection stays unhandled.
  const result: { now?: number | string } = {}
  speech.then(
    ([byte]) => {
      result.now = byte!
    },
    (error: Error) => {
      result.now = error.message
    },
  )
  return result
}

const settle = () => vi.advanceTimersByTimeAsync(0)
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A host whose engine is loaded and now answers only when it is told to. */
async function warmHost(saved?: Partial<SavedSettings>) {
  const started = await startHost({ saved })
  await started.host.loadNaturalTts()
  // Only this engine falls silent; one that replaces it is willing again.
  started.engine().willing = false
  return started
}

test('loads the engine before the first line, and repeats a line without asking again', async () => {
  const { host, say, engine, core } = await startHost({ saved: nina })
  const first = say('Hello')
  await settle()
  expect(first.now).toBe(2)
  expect(engine().asked).toEqual(['warm', 'speak Hello'])
  expect(engine().received[1]).toMatchObject({ voice: 'af_heart', rate: 1, specifier: 'engine', cacheDir: '/cache' })

  // The cache key holds the resolved voice and speed: a voice of another kind becomes the default
  // one and rate 0 gives the same speed as 1, so both lines get the stored sound 2.
  const again = [say('Hello'), say('Hello', 'native:Zira', 0)]
  await settle()
  expect(again).toEqual([{ now: 2 }, { now: 2 }])

  const others = [say('Hello', HEART, 1.2), say('Hello', 'natural:qiv_robot'), say('Hello', 'natural:qiv_arcade')]
  await settle()
  expect(others.map(({ now }) => now)).toEqual([3, 4, 5])
  // The stop empties the cache, so the same line is asked for again and gets 6 instead of the
  // stored 2.
  host.stopNaturalSpeech()
  const afterStop = say('Hello')
  await settle()
  expect(afterStop.now).toBe(6)
  expect(core.status.status().detail).toBe("Your Tavrin's natural voice is ready.")
  expect(core.settings.saved?.naturalVoicesInstalled).toBe(true)
})

describe('an engine that misbehaves', () => {
  test('exits: every line hears of it, and the next one starts a new engine', async () => {
    const { say, engine, engines, host } = await warmHost()
    // One line is with the engine and three wait, which is the most; the fifth is refused at once.
    const lines = ['a', 'b', 'c', 'd', 'e'].map((text) => say(text))
    await settle()
    expect(lines.map(({ now }) => now)).toEqual([undefined, undefined, undefined, undefined, 'Natural voice is busy.'])
    engine().emit('exit', 0)
    await settle()
    expect(lines[3]!.now).toBe('Natural voice worker stopped unexpectedly (0).')
    expect(host.naturalVoiceState).toBe('idle')
    expect(vi.getTimerCount()).toBe(0)

    // The exit made the host forget its finished load, so this line loads the new engine before it
    // speaks.
    const next = say('f')
    await settle()
    expect(engines.map(({ asked }) => asked)).toEqual([
      ['warm', 'speak a'],
      ['warm', 'speak f'],
    ])
    expect(next.now).toBeTypeOf('number')
  })

  test('answers late, and twice: the next line gets its own time and its own sound', async () => {
    const { say, engine, engines } = await warmHost()
    const slow = say('slow')
    await settle()
    await seconds(20)
    const next = say('next')
    await seconds(10)
    expect(slow.now).toBe('Natural voice took too long for this message.')
    expect(engine().asked).toEqual(['warm', 'speak slow'])
    // The first answer comes too late for its line but frees the engine for the next one; the
    // second must not pass for the next line's sound.
    engine().answer(engine().received[1]!)
    engine().answer(engine().received[1]!)
    // By now 39 seconds have passed since next was asked, yet it is still pending: its time runs
    // only from when the engine turns to it.
    await seconds(29)
    expect(next.now).toBeUndefined()
    engine().answer(engine().received[2]!)
    await settle()
    expect(next.now).toBe(3)
    expect(engines).toHaveLength(1)
    expect(vi.getTimerCount()).toBe(0)
  })

  test('hangs: it is replaced once, and not in the background', async () => {
    const { say, engine, engines, host } = await warmHost(nina)
    say('hangs')
    await seconds(60)
    const waiting = say('waits too long')
    await seconds(45)
    expect(waiting.now).toBe('Natural voice is busy.')
    const last = say('last')
    // At 120 seconds in all the engine itself is given up, which also fails a line that has waited
    // for only 15.
    await seconds(15)
    expect(last.now).toBe('Natural voice stopped responding.')
    expect(engine().kills).toBe(1)

    // The hang began a pause of five minutes for background loading, so nothing starts here. A
    // line ignores that pause.
    host.warmInBackground()
    await settle()
    expect(engines).toHaveLength(1)
    const fresh = say('fresh')
    await settle()
    // The old process exits only after its replacement is at work. That must not reset the new
    // engine, but it does end the timer that waits for the exit.
    engines[0]!.emit('exit', 1)
    await settle()
    expect(fresh.now).toBeTypeOf('number')
    expect(host.naturalVoiceState).toBe('ready')
    expect(vi.getTimerCount()).toBe(0)
  })

  test('reports an error, or answers without sound', async () => {
    const { say, engine } = await warmHost()
    const [silent, refused, unnamed] = [say('a'), say('b'), say('c')]
    await settle()
    // Ids 2 to 4 belong to the three lines, as the load was 1. Success without bytes is turned
    // into a failure by speakNatural, and an empty error text gives way to a general sentence.
    engine().reply({ id: 2, ok: true })
    engine().reply({ id: 3, ok: false, error: 'Unknown voice.' })
    engine().reply({ id: 4, ok: false, error: '' })
    await settle()
    expect([silent, refused, unnamed].map(({ now }) => now)).toEqual([
      'Natural voice returned no audio.',
      'Unknown voice.',
      'Natural voice generation failed.',
    ])
  })
})

describe('loading', () => {
  test('may take as long as the model needs to arrive, but not without a sign', async () => {
    const { host, engine, core } = await startHost({ willing: false })
    // The expectation is attached before time moves on, so the rejection has a handler when it
    // comes.
    const failure = expect(host.loadNaturalTts()).rejects.toThrow('Natural voice timed out while getting ready.')
    await settle()
    // The load survives 300 seconds, more than the 120 of silence that end it below, because each
    // report starts the wait anew. Progress is shown in steps of ten: 12 and 19 both give 10%, 55
    // gives 50%.
    for (const progress of [12, 19, 55]) {
      await seconds(100)
      engine().reply({ type: 'progress', progress })
    }
    expect(core.status.status().detail).toBe("Preparing your Tavrin's natural voice… 50%")
    await seconds(120)
    await failure
    expect(engine().kills).toBe(1)
  })

  test('counts although the disk is full', async () => {
    const { host, core } = await startHost({ saved: nina })
    // The mark that the voices are installed can't be written now; the host swallows that failure.
    core.files.broken.add(core.settings.configPath())
    await host.loadNaturalTts()
    expect(host.naturalVoiceState).toBe('ready')
  })

  test('is noted for a creator who connects after it', async () => {
    const { host, core, engine } = await warmHost(nina)
    // The new settings lack the mark. The second call finds the finished load, adds the mark and
    // sends the engine nothing.
    await core.settings.replace({ deviceName: '', creatorId: 'omar', encryptedToken: '' })
    await host.loadNaturalTts()
    expect(core.settings.saved?.naturalVoicesInstalled).toBe(true)
    expect(engine().asked).toEqual(['warm'])
  })

  test('that failed is not tried again at every refresh, but for the next line', async () => {
    const { host, engine, say, core } = await startHost({ willing: false })
    host.warmInBackground()
    await settle()
    engine().reply({ id: 1, ok: false, error: 'The model could not be fetched.' })
    await settle()
    expect(host.naturalVoiceState).toBe('failed')
    expect(core.status.status().detail).toBe("Your Tavrin's natural voice could not be prepared.")
    host.warmInBackground()
    await settle()
    expect(engine().asked).toEqual(['warm af_heart'])
    // A line skips the pause after a failure and loads without naming a voice, hence the plain
    // 'warm'.
    say('Hello')
    await settle()
    expect(engine().asked).toEqual(['warm af_heart', 'warm'])
  })

  test('practises the chosen voice once, and none that was chosen only in passing', async () => {
    const { host, engine, core } = await startHost({ saved: { ...nina, desktopVoiceName: 'native:Zira' } })
    // A saved voice that isn't natural selects the default, so the load itself practises af_heart
    // and records it as done.
    host.prepareSelectedVoice()
    // Both preparations wait for the load. By then am_liam is selected, so the one for am_adam
    // sees that it is outdated and drops out without a request.
    for (const desktopVoiceName of ['natural:am_adam', 'natural:am_liam']) {
      await core.settings.change({ desktopVoiceName })
      host.prepareSelectedVoice()
    }
    await settle()
    expect(engine().asked).toEqual(['warm af_heart', 'warm am_liam'])
    await core.settings.change({ desktopVoiceName: 'natural:af_heart' })
    host.prepareSelectedVoice()
    await settle()
    expect(engine().asked).toHaveLength(2)
    expect(host.naturalVoiceState).toBe('ready')
  })
})

describe('a stop', () => {
  test('leaves an idle engine loaded', async () => {
    const { host, say, engines } = await warmHost(nina)
    host.stopNaturalSpeech()
    say('Hello')
    await settle()
    expect(engines.map(({ asked }) => asked)).toEqual([['warm', 'speak Hello']])
  })

  test('ends the line under way, and gets the voice ready for the next', async () => {
    const { host, say, engines } = await warmHost({ ...nina, desktopVoiceName: 'natural:bm_george' })
    const line = say('Hello')
    await settle()
    host.stopNaturalSpeech()
    await settle()
    // This answer comes from the engine that the stop has ended, and must not revive the cancelled
    // line.
    engines[0]!.answer(engines[0]!.received[1]!)
    await settle()
    expect(line.now).toBe('Speech was cancelled.')
    expect(engines.map(({ kills, asked }) => [kills, asked.at(-1)])).toEqual([
      [1, 'speak Hello'],
      [0, 'warm bm_george'],
    ])
    expect(host.naturalVoiceState).toBe('ready')
  })

  test('leaves the engine to load, however often it comes', async () => {
    const { host, say, engine, engines } = await startHost({ saved: nina, willing: false })
    const installing = host.loadNaturalTts()
    // The lines wait for the load, so a stop doesn't reject them yet; they notice it once loading
    // ends and give up before they ask for speech. The reports keep 180 seconds of loading alive.
    for (const text of ['a', 'b', 'c']) {
      const line = say(text)
      await seconds(60)
      engine().reply({ type: 'progress', progress: 50 })
      host.stopNaturalSpeech()
      await settle()
      expect(line.now).toBeUndefined()
    }
    engine().answer(engine().received[0]!)
    await installing
    await settle()
    expect(engines.map(({ asked, kills }) => [asked, kills])).toEqual([[['warm'], 0]])
  })

  test('at the end of the app leaves nothing behind', async () => {
    const { host, say, engine } = await warmHost(nina)
    const line = say('Hello')
    await settle()
    host.close()
    await settle()
    // The exit ends the wait for the process, which would otherwise still count as a timer below.
    engine().emit('exit', 0)
    expect(line.now).toBe('QIV Tavrin is closing.')
    expect(vi.getTimerCount()).toBe(0)
  })
})
