/*
 * Runs GoLive from the countdown to the start request under fake timers, with the real scene
 * store, output watch and preparation around a fake bridge. begin() opens the dialog and marks the
 * studio busy; after ten seconds the encoder, the plan and the graphics are made ready, and one
 * request starts the stream. The tests break into that path at different points, by a cancel, a
 * jumping clock, a changed save or a missing device, and then look at what the bridge was asked
 * and what the studio says.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openFakeStudio, savedProjects, unopened } from './fake-studio.ts'
import { GoLive } from './go-live.ts'
import { OutputWatch } from './output-watch.ts'
import { Preparation } from './preparation.ts'
import { readyStatus } from './ready-status.ts'
import { SceneStore } from './scene-store.ts'
import { StartBar, type StartDeeds } from './start-bar.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The parts share one studio and one bridge, so a test steers them from outside through either.
 * The plan option's id 'on air' differs from the 'plan' that prepareBroadcast answers, which shows
 * which of the two was sent.
 */
function openGoLive() {
  const fake = openFakeStudio()
  const { studio, bridge } = fake
  const scenes = new SceneStore(studio, bridge)
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const preparation = new Preparation(studio, bridge)
  const goLive = new GoLive({ studio, bridge, scenes, watch, preparation, plan: { id: 'on air' }, cancelled() {} })
  document.body.append(goLive.dialog.root)
  /** The countdown notices a clock that jumps. */
  async function pass(seconds: number): Promise<void> {
    // Five steps of 200 ms make a second: pass(9.8) takes 49 steps and ends just short of the ten
    // seconds, and pass(0.4) after it takes 2 and ends at 10.2. The async form also lets promises
    // settle between steps.
    for (let tick = 0; tick < seconds * 5; tick += 1) await vi.advanceTimersByTimeAsync(200)
  }
  const asked = () => Object.values(bridge).filter((request) => request.mock.calls.length > 0)
  return { ...fake, goLive, pass, asked }
}

test('nothing is asked of anybody for ten seconds, and then one request starts the stream', async () => {
  const { studio, bridge, goLive, pass, asked } = openGoLive()
  goLive.begin()
  // A second begin during the countdown changes nothing: one request goes out in the end.
  goLive.begin()
  await pass(9.8)
  expect([asked(), goLive.dialog.root.open, studio.now.busy]).toEqual([[], true, true])
  await pass(0.4)
  expect(bridge.startBroadcastLive.mock.calls).toEqual([[{ planId: 'plan', consent: true }]])
  expect([goLive.dialog.root.open, studio.now.busy, studio.now.notice]).toEqual([false, false, ''])
})

test.each([
  ['the creator', ({ goLive }: ReturnType<typeof openGoLive>) => goLive.cancel()],
  ['Escape', ({ goLive }: ReturnType<typeof openGoLive>) => goLive.dialog.root.close()],
  ['a withdrawn approval', ({ studio }: ReturnType<typeof openGoLive>) => studio.set({ consent: false })],
  ['another creator', ({ studio }: ReturnType<typeof openGoLive>) => studio.setCreator('omar')],
])('%s ends the countdown, and nothing was prepared', async (_, end) => {
  const opened = openGoLive()
  opened.goLive.begin()
  await opened.pass(5)
  end(opened)
  // Far past the ten seconds, so that a countdown still running would have sent something.
  await opened.pass(20)
  expect([opened.asked(), opened.goLive.pending]).toEqual([[], false])
  expect(opened.studio.now.notice).toBe('Stream start cancelled. No streaming preparation was started.')
})

test('a computer that stood still stops the countdown, and the creator reads why', async () => {
  const { studio, goLive, pass, asked } = openGoLive()
  goLive.begin()
  await pass(5)
  // Moves the clock without firing a timer, as when the computer stands still; the next tick then
  // finds two seconds too many.
  vi.setSystemTime(Date.now() + 2000)
  await pass(20)
  expect(asked()).toEqual([])
  expect(studio.now.notice).toContain('Your computer was busy for a moment')
})

test('a canvas joins a stream with the picture, the sound and the encoder that are on air', async () => {
  const { studio, bridge, main, goLive, pass } = openGoLive()
  const { live, routes } = readyStatus()
  const vertical = { ...routes![0]!, id: 'vertical', canvas: 'portrait' } as const
  main.status = readyStatus({ live: { ...live, phase: 'live', live: true }, routes: [...routes!, vertical] })
  // The studio has neither sound ready nor an approval here, and the canvas starts all the same,
  // with the id of the plan on air and consent sent as true.
  studio.sound = { selectedIds: [], ready: false, silent: false }
  studio.set({ status: main.status, mode: 'dual', consent: false })
  goLive.begin('portrait')
  await pass(10.2)
  expect(bridge.startBroadcastLive.mock.calls).toEqual([[{ planId: 'on air', consent: true, canvas: 'portrait' }]])
  expect(bridge.ensureBroadcastRuntime).not.toHaveBeenCalled()
})

test('a cancel while the encoder is made ready sends nothing, and the page waits until that has ended', async () => {
  const { studio, bridge, goLive, pass } = openGoLive()
  // Held open by the test, so that the cancel falls in the middle of the encoder's preparation.
  // The studio stays busy until this settles, even though the notice is there at once.
  const encoder = Promise.withResolvers<{ ready: true }>()
  bridge.ensureBroadcastRuntime.mockReturnValue(encoder.promise)
  goLive.begin()
  await pass(10.2)
  goLive.cancel()
  expect(bridge.cancelBroadcastRuntimeInitialization).toHaveBeenCalledOnce()
  expect([studio.now.busy, studio.now.notice]).toEqual([true, 'Stream start cancelled. Saved settings were preserved.'])
  encoder.resolve({ ready: true })
  await pass(1)
  expect(bridge.prepareBroadcast).not.toHaveBeenCalled()
  expect([studio.now.busy, goLive.pending]).toEqual([false, false])
})

test('a start that was called off says nothing of what fails afterwards, and the next one isn’t held up', async () => {
  const { studio, bridge, goLive, pass } = openGoLive()
  const graphics = Promise.withResolvers<never>()
  bridge.prepareBroadcastGraphics.mockReturnValueOnce(graphics.promise)
  goLive.begin()
  await pass(10.4)
  goLive.cancel()
  graphics.reject(new Error('A selected capture device is unavailable.'))
  await pass(1)
  expect([studio.now.failure, studio.now.busy]).toEqual([undefined, false])
  expect(studio.now.notice).toBe('Stream start cancelled. Saved settings were preserved.')
})

test('once the request is sent, nobody is told that it was cancelled', async () => {
  const { studio, bridge, goLive, pass } = openGoLive()
  const started = Promise.withResolvers<ReturnType<typeof readyStatus>['live']>()
  bridge.startBroadcastLive.mockReturnValue(started.promise)
  goLive.begin()
  await pass(10.2)
  // startBroadcastLive has been called and not yet answered, so there is nothing left to call off,
  // and the notice stays empty.
  goLive.cancel()
  expect([goLive.pending, studio.now.notice]).toEqual([false, ''])
  started.resolve(readyStatus().live)
  await pass(1)
  expect(studio.now.busy).toBe(false)
})

const [twitch] = readyStatus().routes!

test.each([
  ['project', { data: savedProjects({ accentColor: '#123456' }) }, 'Your saved project changed meanwhile'],
  ['output', { status: readyStatus({ routes: [{ ...twitch!, name: 'Kick' }] }) }, 'Your outputs changed meanwhile'],
])('a %s that was saved meanwhile is refused once, and then it is what the creator sees', async (_, saved, words) => {
  const { studio, bridge, main, goLive, pass } = openGoLive()
  // Only the main process changes; the studio still holds the old state. The first start finds the
  // difference, refuses and takes the new state over, so the second goes through.
  Object.assign(main, saved)
  goLive.begin()
  await pass(10.2)
  expect(bridge.startBroadcastLive).not.toHaveBeenCalled()
  expect(studio.now.notice).toContain(words)
  goLive.begin()
  await pass(10.2)
  expect(bridge.startBroadcastLive).toHaveBeenCalledOnce()
})

test('a camera that was unplugged during the countdown is named, and nothing is sent', async () => {
  const { studio, bridge, goLive, pass } = openGoLive()
  // The tail of the message names the device: camera:0 becomes kind 'camera' and index 0 in the
  // failure.
  const gone = 'A selected capture device is unavailable. [QIV_MISSING_SOURCE:camera:0:landscape:0]'
  bridge.prepareBroadcastGraphics.mockRejectedValue(new Error(gone))
  goLive.begin()
  await pass(10.4)
  expect(bridge.startBroadcastLive).not.toHaveBeenCalled()
  expect(studio.now.failure).toMatchObject({ reason: 'source-unavailable', source: { kind: 'camera', index: 0 } })
  expect([studio.now.busy, goLive.dialog.root.open]).toEqual([false, false])
})

test('whoever starts again after a failed stream reads why that start fails, and no longer what ended the last', async () => {
  const { studio, main, bridge, goLive, pass } = openGoLive()
  main.status = readyStatus({ live: { ...readyStatus().live, ...unopened } })
  const bar = new StartBar(studio, {} as StartDeeds)
  studio.changed.add(() => bar.draw())
  studio.set({ status: main.status })
  expect(bar.root.textContent).toContain('could not be opened')
  bridge.prepareBroadcastGraphics.mockRejectedValue(new Error("This computer's disk is full."))
  goLive.begin()
  // The old failure goes as soon as the countdown begins, before any time has passed.
  expect(bar.root.textContent).not.toContain('could not be opened')
  await pass(10.4)
  expect(bar.root.textContent).toContain('disk is full')
  expect(bar.root.textContent).not.toContain('could not be opened')
})

test('what was prepared for an earlier preview makes room for the stream', async () => {
  const { studio, bridge } = openFakeStudio()
  const preparation = new Preparation(studio, bridge)
  // Three rounds make two releases: the first has nothing to clear away, the second and third each
  // let go of the one before.
  for (let time = 0; time < 3; time += 1) await preparation.prepare(['live'], () => true)
  expect(bridge.releaseBroadcastGraphics).toHaveBeenCalledTimes(2)
})
