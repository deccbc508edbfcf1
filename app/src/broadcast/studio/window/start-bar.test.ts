/*
 * Draws the start bar, and in several tests the output list, against a fake studio and checks what
 * the creator reads. Most tests set the studio's fields, call draw and look at the text or
 * buttons, because setting a field alone is not relied on to redraw. Where a status has to arrive
 * as it would from the main side, it is put on the fake and fetched with an OutputWatch. Deeds
 * that a test does not trigger are empty objects.
 */
import { expect, test, vi } from 'vitest'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import type { BroadcastLiveState } from '../../shared/live-state.ts'
import { openFakeStudio, unopened } from './fake-studio.ts'
import { OutputList, type OutputListDeeds } from './output-list.ts'
import { OutputSetup } from './output-setup.ts'
import { OutputWatch } from './output-watch.ts'
import { readyStatus } from './ready-status.ts'
import { StartBar, type StartDeeds } from './start-bar.ts'
import type { StudioFields, StudioSound } from './studio-state.ts'

test('a stream whose camera or screen could not be opened says so, although no output ever ran', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  studio.set({ status: readyStatus({ live: { ...readyStatus().live, ...unopened } }) })
  bar.draw()
  expect(bar.root.textContent).toContain('The sources of this stream could not be opened.')
  // The same bar is drawn again with an ordinary status, to show that the sentence also goes away.
  studio.set({ status: readyStatus() })
  bar.draw()
  expect(bar.root.textContent).not.toContain('could not be opened')
})

test('names the platforms that a stream will reach while its picture is still being opened', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const list = new OutputList(studio, {} as OutputListDeeds)
  const { live, routes } = readyStatus()
  // No output exists yet at this moment, so the name of the platform can only come from the saved
  // routes.
  studio.set({ status: readyStatus({ live: { ...live, phase: 'starting', outputs: [] } }) })
  for (const part of [bar, list]) part.draw()
  expect(bar.root.textContent).toContain(`${routes![0]!.name}: Connecting`)
  expect(list.root.querySelector('.state')!.textContent).toBe('Connecting')
})

// Both statuses carry the same audio failure and differ only in endedInput. Null leaves the
// general sentence, while an id leads to the label of the device.
test('a stream that ended with a microphone names it, although that is on no list any more', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const [route] = readyStatus().routes!
  const cause = { version: 1, kind: 'audio-failure', cause: 'selected-track-ended' }
  const output = { ...route!, phase: 'failed', live: false, diagnostic: { stage: 'live', audioFailure: cause } }
  const live = { ...readyStatus().live, phase: 'failed', outputs: [output] } as unknown as BroadcastLiveState
  // The id has to equal the endedInput below, since the label is looked up among the inputs
  // prepared for the stream.
  studio.set({ preparedInputs: [{ id: 'mic', kind: 'audio-input', label: 'Blue microphone' }] })
  const told = [null, 'mic'].map((endedInput) => {
    studio.set({ status: readyStatus({ live, endedInput }) })
    bar.draw()
    return bar.root.querySelector('.bad')!.textContent
  })
  expect(told).toEqual([
    expect.stringContaining('The sound stopped'),
    expect.stringContaining('“Blue microphone” stopped'),
  ])
})

test('outputs that can’t be read are not taken for none', () => {
  const { studio } = openFakeStudio()
  const list = new OutputList(studio, {} as OutputListDeeds)
  // Null means that the routes could not be read and an empty list that there are none, and each
  // has its own sentence.
  studio.set({ status: readyStatus({ routes: null }) })
  list.draw()
  expect(list.root.textContent).toContain('Saved outputs could not be read.')
  studio.set({ status: readyStatus({ routes: [] }) })
  list.draw()
  expect(list.root.textContent).toContain('No platform yet.')
})

test('an encoder that falls behind and a computer that is too busy are told before viewers see it', async () => {
  const { studio, main, bridge } = openFakeStudio()
  const [route] = readyStatus().routes!
  // A speed of 0.8 means that ten seconds of work yield eight seconds of media, so the encoder
  // falls behind although no frame has been dropped yet.
  const encoder = { fps: 30, speed: 0.8, droppedFrames: 0, duplicatedFrames: 0, encodedMbps: null, sampleAtMs: 20_000 }
  const diagnostic = { stage: 'live', failure: null, elapsedMs: 20_000, performance: encoder }
  const output = { ...route!, phase: 'live', live: true, diagnostic, reconnect: null, videoProfile: { fps: 30 } }
  const live = { ...readyStatus().live, phase: 'live', live: true, outputs: [output] } as unknown as BroadcastLiveState
  // Half of the memory is free and there is no memory pressure, so the computer's warning comes
  // from the processor alone.
  const memory = { availableMemoryBytes: 2 ** 33, totalMemoryBytes: 2 ** 34, memoryPressure: false }
  const computer = { sampleAtEpochMs: Date.now(), cpuPercent: 97, cpuPressure: true, gpuPercent: null, ...memory }
  main.status = readyStatus({ live, performance: computer })
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  // Brings the status from the fake into the studio, so it has to finish before anything is drawn.
  await watch.refresh()
  watch.stop()
  const list = new OutputList(studio, {} as OutputListDeeds)
  const bar = new StartBar(studio, {} as StartDeeds)
  for (const part of [bar, list]) part.draw()
  // No draw follows, so observe must bring these numbers onto the page by itself. 29.97 is shown
  // as 30.0, and the missing transfer time as “awaiting”.
  list.observe({ paintFps: 29.97, frameAgeMs: 12, bitmapTransferMaxMs: null })
  expect(bar.root.textContent).toContain('The encoder is producing media slower than real time.')
  expect(list.root.textContent).toContain('30.0 encoder fps · 0.80× encoding throughput')
  expect(list.root.textContent).toContain('30.0 compositor paints/s · Frame age 12 ms · Bitmap transfer awaiting')
  expect(list.root.textContent).toContain('System CPU 97%')
  expect(list.root.textContent).toContain('Sustained high system CPU usage.')
  expect(watch.limited).toBe(true)
})

test('without a creator, it asks for no encoder that nobody could save', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const asks = () => {
    bar.draw()
    return bar.root.textContent.includes('verify your encoder')
  }
  // Without a status no encoder is known to be verified, so the bar asks for one as long as there
  // is a creator.
  studio.set({ status: undefined })
  expect(asks()).toBe(true)
  studio.setCreator('')
  expect(asks()).toBe(false)
})

/** The bar of a stream in the middle of the evening, on both canvases. */
function openOnAir(change: Partial<StudioFields>) {
  const { studio } = openFakeStudio()
  const take = vi.fn()
  const bar = new StartBar(studio, { take } as unknown as StartDeeds)
  const { live } = readyStatus()
  const onAir = { landscape: 'live', portrait: 'live' }
  studio.set({ status: readyStatus({ live: { ...live, phase: 'live', live: true } }), mode: 'dual' })
  // The change is spread last, so a test can replace any of these fields. By default “live” is on
  // both canvases, and only “live” and “brb” are prepared.
  studio.set({ preparedSceneIds: ['live', 'brb'], monitoredScene: 'live', monitoredCanvases: onAir, ...change })
  bar.draw()
  const seen = [...bar.root.querySelectorAll('button')].filter(({ hidden }) => !hidden)
  // Hidden buttons are left out first, so undefined means that the creator sees no button for
  // putting a scene on air.
  return { bar, take, button: seen.find(({ textContent }) => textContent.startsWith('Put')) }
}

test('a scene that was not made ready says why it has no button that puts it on air', () => {
  // “ending” is missing from the prepared scenes, and the bar has to name those that can be used
  // instead.
  const { bar, button } = openOnAir({ project: 'ending' })
  expect(button).toBeUndefined()
  expect(bar.root.textContent).toContain('only “Live” and “Be Right Back” were made ready before the start')
})

test('whoever is muted altogether reads so before viewers have to tell them, and while they are live', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const { live } = readyStatus()
  // A microphone is selected and the sound counts as ready, so nothing but the silent flag can
  // cause the warning.
  const silent = { selectedIds: ['microphone'], ready: true, silent: true }
  const says = (status: Partial<BroadcastOutputStatus>, sound: StudioSound) => {
    studio.sound = sound
    studio.set({ status: readyStatus(status) })
    bar.draw()
    return bar.root.textContent.includes('Nobody hears you')
  }
  const onAir = { live: { ...live, phase: 'live', live: true } } as const
  expect(says({ preview: { active: true, ready: true } }, silent)).toBe(true)
  expect(says(onAir, silent)).toBe(true)
  expect(says(onAir, { ...silent, silent: false })).toBe(false)
  // The sound is just as silent here, but with neither a preview nor a stream the warning would
  // come too early.
  expect(says({}, silent)).toBe(false)
})

test('a scene goes on air on both canvases, or on the one that the creator chose', () => {
  const both = openOnAir({ project: 'brb' })
  both.button!.click()
  // A chosen scope is handed on as the second argument; without one it is undefined, which stands
  // for both canvases.
  const one = openOnAir({ project: 'brb', takeScope: 'portrait' })
  one.button!.click()
  expect([both.take.mock.lastCall, one.take.mock.lastCall]).toEqual([
    ['brb', undefined],
    ['brb', 'portrait'],
  ])
  // Portrait already shows “brb”, so putting it there again would change nothing and no button is
  // offered, although landscape still shows “live”.
  const shown = { landscape: 'live', portrait: 'brb' }
  expect(openOnAir({ project: 'brb', takeScope: 'portrait', monitoredCanvases: shown }).button).toBeUndefined()
})

test('an output whose key was corrected is no longer said to have been rejected, and the others still are', async () => {
  const { studio, main, bridge } = openFakeStudio()
  const [route] = readyStatus().routes!
  // The second route copies the first apart from id and name, so the correction can be matched to
  // its output by the id.
  const routes = [route!, { ...route!, id: 'kick', name: 'Kick' }]
  const diagnostic = { stage: 'media', failure: 'encoder-exit', encoderCause: 'destination-rejected' }
  // Both outputs failed for the same reason, so any later difference between them comes from the
  // changed route.
  const outputs = routes.map((each) => ({ ...each, phase: 'failed', diagnostic, reconnect: null }))
  const live = { ...readyStatus().live, phase: 'failed', outputs } as unknown as BroadcastLiveState
  main.status = readyStatus({ routes, live })
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const list = new OutputList(studio, {} as OutputListDeeds)
  // The list draws from the studio, which has the failed outputs only after this refresh.
  await watch.refresh()
  const words = () => {
    list.draw()
    return [...list.root.querySelectorAll('.state')].map(({ textContent }) => textContent)
  }
  expect(words()).toEqual(['Stopped', 'Stopped'])
  // Setup gets the same studio and watch as the list, so the correction shows in the next draw.
  // Only “kick” turns to “Ready”; the other output keeps its failure.
  await new OutputSetup({ studio, bridge, watch }).changeRoute({ id: 'kick', server: route!.server, key: 'right' })
  expect(words()).toEqual(['Stopped', 'Ready'])
})
