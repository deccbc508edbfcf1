/*
 * Drives the countdown feature through a fake studio, with a page's reports, bridge requests and a
 * fake Meld Studio socket as the three ways in. Each test starts at the same faked noon with a
 * fresh studio, the feature switched on and no socket opened. Tests change the shared module
 * variable to switch the feature, move time with wait, and read the result back from the saved
 * project.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { OverlayRequest } from '../../../base/core/main/index.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { createFakeStudio, type FakeStudio } from '../../overlay-projects/main/fake-studio.ts'
import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import { countdownBridge } from '../bridge.ts'
import { countdownPresentation } from '../countdown-presentation.ts'
import { COUNTDOWN_ACTIVATION, type CountdownAccess } from '../countdown-source.ts'
import { startCountdowns } from './index.ts'

const noon = Date.parse('2026-10-17T12:00:00Z')
const instance = '0d7f0000-0000-4000-8000-000000000000'
let studio: FakeStudio
let module: WidgetModulePreference
let socket: FakeSocket | undefined
let opened: number

/** Meld Studio, as far as it tells of its scenes. */
class FakeSocket {
  onopen = () => {}
  onmessage = (_event: { data: string }) => {}
  onclose = () => {}
  readonly sent: { type: number }[] = []
  send = (message: string) => this.sent.push(JSON.parse(message))
  /**
   * Calls onclose at once, as part of close itself. A connection that closes its own socket must
   * therefore have let go of it already, or it would plan another try.
   */
  close = () => this.onclose()
  say = (message: object) => this.onmessage({ data: JSON.stringify(message) })
}

beforeEach(async () => {
  // Only these are faked; other clocks, such as performance.now, run on in real time.
  vi.useFakeTimers({ now: noon, toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  studio = await createFakeStudio()
  module = { id: 'countdown', enabled: true, revision: 'r1', changedAt: null }
  opened = 0
  const modules = {
    // A getter, so that the code under test sees whatever a test has assigned to module since.
    get list() {
      return [module]
    },
  }
  const open = () => {
    opened += 1
    socket = new FakeSocket()
    return socket as unknown as WebSocket
  }
  const { core, projects, widgets } = studio
  startCountdowns(core, { projects, modules, widgets, open })
})
afterEach(() => {
  studio.core.quit.end()
  vi.useRealTimers()
})

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

async function setUp(fields = {}) {
  const wants = { countdownEnabled: true, countdownMinutes: 2, countdownStartOnScene: true, ...fields }
  await studio.save(withLayoutFields(await studio.config(), 'starting', 'landscape', wants))
}

async function endsAt(): Promise<string> {
  const { scenes } = await studio.config()
  // Cuts the time of day out of the ISO text: "2026-10-17T12:02:00.000Z" gives "12:02:00". A
  // countdown that never ran gives an empty string.
  return scenes.find(({ id }) => id === 'starting')!.countdownEndsAt.slice(11, 19)
}

async function access(): Promise<CountdownAccess> {
  const { body } = await studio.fetch('/studio-state?project=starting&live=countdownAccess')
  return JSON.parse(String(body)).countdownAccess
}

/** Reports as a page of the project does. */
async function report(news: object, { method = 'POST', origin = 'http://127.0.0.1:17843', token = '' } = {}) {
  // Asked for on each report, as a page would get it. An empty token option stands for the page's
  // own, so a wrong one has to be given as text.
  const { creator, token: own } = await access()
  const said = { creator, project: 'starting', format: 'landscape', instance, active: true, ...news }
  const found = studio.core.server.find(method, COUNTDOWN_ACTIVATION)
  if (!found || !('route' in found)) throw new Error('There is no such route.')
  const answer = await found.route.handler({
    method,
    headers: { host: '127.0.0.1:17843', origin, 'x-qiv-local-token': token || own },
    record: async () => said,
  } as unknown as OverlayRequest)
  return answer.status
}

test('a countdown begins each time its source comes on air, and not when its page is loaded again', async () => {
  await setUp()
  expect(await report({ sequence: 1 })).toBe(200)
  expect(await endsAt()).toBe('12:02:00')
  await wait(30)
  // Late, repeated, of a page that was reloaded, or of the same source in a second scene.
  await report({ sequence: 1 })
  await report({ sequence: 1, instance: instance.replace('0d', '1d'), refresh: true })
  await report({ sequence: 1, instance: instance.replace('0d', '2d') })
  expect(await endsAt()).toBe('12:02:00')
  await report({ sequence: 2, active: false })
  await report({ sequence: 3 })
  // The source left and came back 30 seconds after noon, and two minutes from there is 12:02:30.
  expect(await endsAt()).toBe('12:02:30')
})

test('nobody but a page of ours starts one, and not for another creator or a feature that is off', async () => {
  await setUp()
  // The route takes any method, so the handler is found and it is the handler that refuses.
  expect(await report({ sequence: 1 }, { method: 'GET' })).toBe(403)
  expect(await report({ sequence: 1 }, { origin: 'https://control.test' })).toBe(403)
  expect(await report({ sequence: 1 }, { token: 'guessed' })).toBe(403)
  expect(await report({ sequence: 1, creator: 'ben' })).toBe(409)
  module = { ...module, enabled: false }
  // Refused, yet remembered as a source that is not active. That is why sequence 2 further down
  // counts as coming on air, though the page itself never reported leaving.
  expect(await report({ sequence: 1 })).toBe(409)
  expect(await endsAt()).toBe('')
  module = { ...module, enabled: true, revision: 'r2' }
  await report({ sequence: 2 })
  expect(await endsAt()).toBe('12:02:00')
})

test.each([-600, 600])('shows on a computer whose clock is %s seconds off, until it is switched', async (ahead) => {
  // The service's time, counted from noon on this computer. With the computer 600 seconds ahead,
  // service(0) is 11:50; with it 600 seconds behind, 12:10.
  const service = (seconds: number) => noon + (seconds - ahead) * 1000
  studio.core.serviceClock.hear(new Date(service(0)).toUTCString())
  const switched = (seconds: number) => ({ ...module, changedAt: new Date(service(seconds)).toISOString() })
  // The service's clock is known to a few seconds.
  module = switched(4)
  await studio.core.ask(countdownBridge.startOverlayCountdown, 30)
  const isShown = async () => countdownPresentation(await studio.config(), module, false, Date.now()).visible
  expect(await isShown()).toBe(true)
  // The 30 minutes are still running, so it is only the later switch that hides the countdown.
  module = switched(60)
  expect(await isShown()).toBe(false)
})

test('remembers more visits of a scene than it has room for', async () => {
  await setUp()
  // Gives each visit a page of its own, by ending the instance in 000 to 139.
  const pageOf = (visit: number) => instance.slice(0, -3) + String(visit).padStart(3, '0')
  for (let visit = 0; visit < 140; visit += 1) {
    await report({ sequence: 1, instance: pageOf(visit) })
    await report({ sequence: 2, instance: pageOf(visit), active: false })
    // One second more than the two minutes, so each countdown is over before the next visit
    // begins.
    await wait(121)
  }
  const { scenes } = await studio.config()
  const { countdownStartedAt } = scenes.find(({ id }) => id === 'starting')!
  // The last visit comes after 139 waits of 121 seconds, which is 16,819 seconds, or 16:40:19. Had
  // an earlier visit blocked it, the start would be older.
  expect(Date.parse(countdownStartedAt!)).toBe(noon + 139 * 121_000)
})

test('follows the scenes of Meld Studio while a countdown waits for one', async () => {
  const status = () => studio.core.ask(countdownBridge.countdownSceneStatus)
  expect(await status()).toContain('Scene start is off.')
  // No countdown waits for a scene yet, so no connection is tried.
  expect(opened).toBe(0)
  await setUp()
  await vi.waitFor(() => expect(opened).toBe(1))
  const scene = (current: boolean) => ({ type: 'scene', current })
  const url = `${studio.core.overlayOrigin}/browser/foreground/starting?format=landscape`
  const layer = { type: 'layer', parent: 'a', visible: true, url }
  const session = (onAir: string) => ({ items: { a: scene(onAir === 'a'), b: scene(onAir === 'b'), layer } })
  const show = async (onAir: string) => {
    socket!.say({ type: 2, data: [{ object: 'meld', properties: { 4: session(onAir) } }] })
    await wait(1)
  }
  socket!.onopen()
  // Answers the first request. The 4 is the number by which the later updates name the session,
  // which is why show puts its session under that key.
  socket!.say({ type: 10, id: 3, data: { meld: { properties: [[4, 'session', [], session('a')]] } } })
  await wait(1)
  // Where things stand when the app connects starts nothing.
  expect(await endsAt()).toBe('')
  expect(await status()).toContain('Waiting for source activation. Meld Studio is connected')
  await show('b')
  await show('a')
  // Scene a returns two seconds after noon: one wait followed the answer and one followed scene b.
  // Two minutes on is 12:02:02.
  await vi.waitFor(async () => expect(await endsAt()).toBe('12:02:02'))
  // Scene a was on air already, so telling it again starts nothing.
  await show('a')
  expect(await endsAt()).toBe('12:02:02')
  // The first request, then the word that more may come; after that the app only listens.
  expect(socket!.sent.map(({ type }) => type)).toEqual([3, 4])

  socket!.onclose()
  expect(await status()).toContain('Meld Studio is not running')
  // As long as the pause before the next try, which opens the second socket.
  await wait(10)
  expect(opened).toBe(2)
  await setUp({ countdownStartOnScene: false })
  await vi.waitFor(async () => expect(await status()).toContain('Scene start is off.'))
  // Long enough for several tries, had switching scene start off left one planned.
  await wait(60)
  expect(opened).toBe(2)
})

test('a start that a switch overtakes changes nothing', async () => {
  await studio.core.ask(countdownBridge.startOverlayCountdown, 3)
  expect((await studio.config()).countdownEndsAt).toBe('2026-10-17T12:03:00.000Z')
  // Not awaited, so the switch on the next line changes its revision before the update gets to
  // look.
  const late = studio.core.ask(countdownBridge.startOverlayCountdown, 9)
  module = { ...module, revision: 'r2' }
  await expect(late).rejects.toThrow('Enable Countdown in Feature Library')
  // Still three minutes after noon, not nine.
  expect((await studio.config()).countdownEndsAt).toBe('2026-10-17T12:03:00.000Z')
})

test('a countdown that begins in the middle of the creator’s own broadcast is seen there', async () => {
  await setUp()
  await studio.save({ activeScene: 'starting' })
  // Read before the start, so the broadcast's frozen copy knows nothing of the countdown; its end
  // has to come from the live project.
  const frozen = await studio.config()
  const run = { run: 'run-1', read: async () => frozen as never }
  await studio.core.ask(countdownBridge.startOverlayCountdown, 10)
  for (const format of ['landscape', 'portrait']) {
    const { body } = await studio.fetch(`/studio-state?project=starting&format=${format}`, run)
    // 600,000 milliseconds are the ten minutes asked for, so both formats show 12:10.
    expect(JSON.parse(String(body)).config.countdownEndsAt).toBe(new Date(noon + 600_000).toISOString())
  }
})
