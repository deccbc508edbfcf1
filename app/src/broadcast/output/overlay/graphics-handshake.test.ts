/*
 * Tests how an overlay page is fitted into the output window, with one window playing both page
 * and parent. install puts a fake output on that window and then starts the handshake for a fresh
 * run. The tests read the state through the replaced fetch, send messages with say, or use media
 * elements, and compare what was posted or changed. The handshake replaces globals and prototype
 * members, so the originals are saved at load and put back after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GRAPHICS_ACTIVE, GRAPHICS_FAILED, GRAPHICS_READY } from '../graphics-messages.ts'
import { installGraphicsHandshake } from './graphics-handshake.ts'

/** A page listens for as long as it lives, so each test is another run. */
let run = ''
/**
 * The types of the messages that the page posted, in order.
 */
const told: string[] = []
let motions: FakeMotion[] = []
/**
 * Saved before the first install. Read any later, it would be the replaced fetch.
 */
const { fetch: ownFetch } = window
const { play } = HTMLMediaElement.prototype
const pictureSource = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!

/** The page is its own parent here. */
beforeEach(() => {
  told.length = 0
  motions = []
  // Reads the list at each call, so a test may put in other motions after this.
  document.getAnimations = () => motions as unknown as Animation[]
  run = crypto.randomUUID()
  // Records messages and does not deliver them, so the page never hears its own. say dispatches
  // events directly instead.
  vi.spyOn(window, 'postMessage').mockImplementation((message: { type: string }) => void told.push(message.type))
})
afterEach(() => {
  vi.restoreAllMocks()
  // Restoring mocks does not undo plain assignments and defined properties, so these are put back
  // by hand.
  window.fetch = ownFetch
  HTMLMediaElement.prototype.play = play
  Object.defineProperty(HTMLImageElement.prototype, 'src', pictureSource)
  delete window.QIVBroadcastOutput
  delete document.documentElement.dataset.qivPreparedGraphics
  // The handshake defines both on the document itself. Deleting them uncovers the browser's own on
  // the prototype.
  for (const name of ['hidden', 'visibilityState']) Reflect.deleteProperty(document, name)
})

/** The test's page moves nothing by itself. */
class FakeMotion {
  startTime: number | null = 500
  paused = false
  readonly effect: object

  constructor(endTime: number) {
    // The end time tells the two kinds apart: infinity never ends, 400 is an entrance that does.
    this.effect = { getComputedTiming: () => ({ endTime }) }
  }

  get playState() {
    return this.paused ? 'paused' : 'running'
  }

  pause() {
    this.paused = true
    // A paused animation loses its start time, so a test can see whether it was given back.
    this.startTime = null
  }
}

/** An overlay page in an output whose server answers with the state of this run. */
function install(answered: string) {
  const body = JSON.stringify({ config: {}, broadcastRun: { id: answered } })
  const fetchGraphics = vi.fn(async (_source: Window, address: string) => {
    if (address.endsWith('/gone')) throw new Error('network')
    // A new response for each call, because a body can be read only once.
    return new Response(body)
  })
  const routeGraphicsAudio = vi.fn()
  window.QIVBroadcastOutput = { fetchGraphics, routeGraphicsAudio } as unknown as NonNullable<
    Window['QIVBroadcastOutput']
  >
  installGraphicsHandshake(run)
  return { body, routeGraphicsAudio }
}
const say = (data: object) =>
  window.dispatchEvent(new MessageEvent('message', { source: window, origin: location.origin, data }))

test('a page says once that it is drawn from its run, however it reads its state', async () => {
  const { body } = install(run)
  // The state is read twice, as text and as JSON, yet one ready message is expected.
  expect(await (await fetch('/studio-state')).text()).toBe(body)
  expect(await (await fetch('/studio-state')).json()).toMatchObject({ broadcastRun: { id: run } })
  await vi.waitFor(() => expect(told).toEqual([GRAPHICS_READY]))
})

test('the state of another run, and a server that is gone, fail the page; a read that it gave up itself does not', async () => {
  install('another')
  // The fetch itself succeeds. The run is compared only when the body is read.
  const answer = await fetch('/studio-state')
  await expect(answer.text()).rejects.toThrow('Prepared graphics authorization changed.')
  expect(told).toEqual([GRAPHICS_FAILED])
  // The fake server fails here as well, but the signal is aborted, so the count stays at 1. The
  // same address without a signal raises it to 2.
  await expect(fetch('/gone', { signal: AbortSignal.abort() })).rejects.toThrow()
  expect(told).toHaveLength(1)
  await expect(fetch('/gone')).rejects.toThrow('network')
  expect(told).toHaveLength(2)
})

test('a picture that is none fails the page, and is told apart', async () => {
  install(run)
  const picture = document.createElement('img')
  picture.src = 'data:,none'
  // Only pictures with a width above 0 and a source are waited for, so this one is given a width.
  Object.defineProperty(picture, 'offsetWidth', { value: 100 })
  picture.decode = () => Promise.reject(new DOMException('none', 'EncodingError'))
  document.body.append(picture)
  // Reading the state is what makes the page look at its pictures.
  await (await fetch('/studio-state')).text()
  const failed = expect.objectContaining({ type: GRAPHICS_FAILED, undecoded: true })
  await vi.waitFor(() => expect(window.postMessage).toHaveBeenCalledWith(failed, location.origin))
  // Taken out, or a later test that reads its state would wait for this broken picture too.
  picture.remove()
})

test('a page is hidden until its scene is on air, and only the output hears it', async () => {
  const { routeGraphicsAudio } = install(run)
  const seen: string[] = []
  const note = () => void seen.push(document.visibilityState)
  document.addEventListener('visibilitychange', note)
  expect(document.hidden).toBe(true)
  // Four messages give two events: the first names another run, and the third repeats what the
  // page already knows.
  say({ type: GRAPHICS_ACTIVE, runId: 'another', active: true })
  say({ type: GRAPHICS_ACTIVE, runId: run, active: true })
  say({ type: GRAPHICS_ACTIVE, runId: run, active: true })
  say({ type: GRAPHICS_ACTIVE, runId: run, active: false })
  document.removeEventListener('visibilitychange', note)
  expect(seen).toEqual(['visible', 'hidden'])

  const sound = document.createElement('audio')
  // The output refuses the element, so play rejects with the page's own words and the real play is
  // not reached.
  routeGraphicsAudio.mockImplementation(() => {
    throw new Error('Unknown graphics source.')
  })
  await expect(sound.play()).rejects.toThrow('Prepared graphics audio is unavailable.')
  expect(routeGraphicsAudio).toHaveBeenCalledWith(window, sound)
})

test('what moves without end rests while its scene is off air, and is then where it would have been', async () => {
  install(run)
  const endless = new FakeMotion(Number.POSITIVE_INFINITY)
  const entrance = new FakeMotion(400)
  motions = [endless, entrance]
  await (await fetch('/studio-state')).text()
  // Motion is put to rest before the page says that it is ready, so the states can be compared
  // right after this.
  await vi.waitFor(() => expect(told).toEqual([GRAPHICS_READY]))
  expect([endless.paused, entrance.paused]).toEqual([true, false])

  say({ type: GRAPHICS_ACTIVE, runId: run, active: true })
  // The pause had set it to null. With 500 back, the motion stands where it would be had it never
  // rested.
  expect(endless.startTime).toBe(500)
  // The fake does not start again by itself when it gets a start time, so the test does it.
  endless.paused = false
  // A motion that began while on air has to rest as well, not only those found at the start.
  const begunOnAir = new FakeMotion(Number.POSITIVE_INFINITY)
  motions.push(begunOnAir)
  say({ type: GRAPHICS_ACTIVE, runId: run, active: false })
  expect([endless.paused, begunOnAir.paused]).toEqual([true, true])
})

test('pictures from elsewhere come by way of this computer', () => {
  install(run)
  // Assigning goes through the replaced setter, and getAttribute gives what it wrote without
  // resolving it to a full address.
  const sourceOf = (src: string) => Object.assign(document.createElement('img'), { src }).getAttribute('src')
  const emote = 'https://static-cdn.jtvnw.net/emoticons/v2/25/default/dark/1.0'
  // The page encodes with URLSearchParams, which gives the same result for this address. The two
  // would differ for a space.
  expect(sourceOf(emote)).toBe(`/outside-picture?address=${encodeURIComponent(emote)}`)
  expect(sourceOf('/asset/own')).toBe('/asset/own')
})
