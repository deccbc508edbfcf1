/*
 * Tests when a creator is told that viewers don't see their alerts. A fake window takes partial
 * snapshots, and fake timers let the waiting pass at once. The trouble that the code provides is
 * caught in a variable and asked again at every check, while the card for alerts that are off is
 * read from the page.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { OnAir } from '../../../stream/overlay-widgets/window/index.ts'
import type { CounterTrouble } from '../../../support/support-feed/window/index.ts'
import { mountUnseenAlerts } from './unseen-alerts.ts'

vi.useFakeTimers()

const alerts = { id: 'alerts', enabled: true, revision: '1', changedAt: null } as const

/**
 * Starts with alerts switched on and no stream. The parameter also serves as the setup's memory:
 * setDone overwrites it, and the returned added reads it back, whichever deed is named.
 */
function begin(added: boolean) {
  const { shell, push } = openFakeWindow()
  const onStream = { onAir: undefined as OnAir | undefined, onChange() {} }
  let read = (): CounterTrouble | undefined => undefined
  // Catches the function that tells the trouble instead of its result, so that told gives the
  // answer of the moment.
  const provide = (trouble: typeof read) => {
    read = trouble
    return () => {}
  }
  const setup = {
    done: () => added,
    setDone(_: string, done: boolean) {
      added = done
    },
  }
  mountUnseenAlerts(shell, { setup, troubles: { provide }, onStream })
  push({ paired: true, serverOnline: true, creatorId: 'ada', widgetModules: [alerts] })
  const stream = (on: boolean) => push({ activePlatforms: on ? ['twitch'] : [] })
  // The async variant also lets promises settle between timers, which the plain one would not.
  const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
  const source = { kind: 'alerts-giveaways', project: 'live', format: 'portrait' } as const
  const open = (isOpen: boolean) => push({ openOutputs: isOpen ? [source] : [] })
  return { onStream, push, open, stream, wait, told: () => read()?.sentence !== undefined, added: () => added }
}

test('a creator learns that viewers don’t see their alerts, until a source asks for them', async () => {
  const { open, stream, wait, told } = begin(true)
  stream(true)
  // Ten seconds are too early and forty in all are enough, so the limit lies between them and a
  // short gap at the start stays unmentioned.
  await wait(10)
  expect(told()).toBe(false)
  await wait(30)
  expect(told()).toBe(true)
  open(true)
  expect(told()).toBe(false)
  // Later scenes may be without alerts.
  open(false)
  // One source that asked during this stream is enough: even two minutes without it bring no
  // warning. A new stream starts the count again.
  await wait(120)
  expect(told()).toBe(false)
  stream(false)
  stream(true)
  await wait(40)
  expect(told()).toBe(true)
})

test('nothing is said to who has never added a source, shows the hosted one, or has alerts switched off', async () => {
  // Each of the three lacks one condition for the warning and meets the others. The minute they
  // wait is longer than the forty seconds that are enough in the test above.
  const off = begin(true)
  off.push({ widgetModules: [{ ...alerts, enabled: false }] })
  const hosted = begin(true)
  hosted.push({ overlayConfigured: true })
  const never = begin(false)
  for (const { stream, wait, told } of [off, hosted, never]) {
    stream(true)
    await wait(60)
    expect(told()).toBe(false)
  }
  // A source that opens counts as added even if the setup never recorded it, and the record is
  // updated.
  never.open(true)
  expect(never.added()).toBe(true)
})

test('alerts that are switched off in the middle of a stream are told, until they are on again or the stream is over', () => {
  // No source has been added, so the warning about unseen alerts can't come up, and what is told
  // here comes from the switch alone.
  const { push, stream, told } = begin(false)
  const turn = (enabled: boolean) => push({ widgetModules: [{ ...alerts, enabled }] })
  // The steps build on each other and can't be reordered: off before the stream, stream on, alerts
  // on, off in mid-stream, on again. Each yields a pair: whether the trouble is told, and whether
  // the card shows.
  const seen = [() => turn(false), () => stream(true), () => turn(true), () => turn(false), () => turn(true)].map(
    (happen) => {
      happen()
      // Home says it in one card: before a stream and in one that began without alerts, it is that of the alerts.
      const card = document.querySelector<HTMLElement>('.alertTrouble')!
      return [told(), !card.hidden]
    },
  )
  const [well, inOwnCard, asResting] = [
    [false, false],
    [false, true],
    [true, false],
  ]
  // Off before or at the start of the stream shows the card. Switched off after having been on in
  // the same stream, the alerts are told as a trouble and the card stays hidden, so the two never
  // speak at once.
  expect(seen).toEqual([inOwnCard, inOwnCard, well, asResting, well])
  turn(false)
  // The alerts are still off here, so it is the end of the stream alone that takes the trouble
  // away.
  stream(false)
  expect(told()).toBe(false)
})

test('whoever only streams from the app itself is never sent to refresh a source', async () => {
  const { onStream, push, stream, wait, told } = begin(true)
  stream(true)
  // An empty set of formats will do: that something is on air from the app is enough. The object
  // is changed in place, so the empty push is there to make the code look at it again.
  onStream.onAir = { projects: {} as OnAir['projects'], formats: [] }
  push()
  await wait(60)
  expect(told()).toBe(false)
})
