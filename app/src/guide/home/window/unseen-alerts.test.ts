import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { CounterTrouble } from '../../../support/support-feed/window/index.ts'
import { mountUnseenAlerts } from './unseen-alerts.ts'

vi.useFakeTimers()

const alerts = { id: 'alerts', enabled: true, revision: '1', changedAt: null } as const

function begin(added: boolean) {
  const { shell, push } = openFakeWindow()
  const seen = { landscape: 0, portrait: 0, broadcast: 0 }
  let read = (): CounterTrouble | undefined => undefined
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
  mountUnseenAlerts(shell, { alertSources: async () => ({ ...seen }) }, { setup, troubles: { provide } })
  push({ paired: true, serverOnline: true, creatorId: 'ada', widgetModules: [alerts] })
  const stream = (on: boolean) => push({ activePlatforms: on ? ['twitch'] : [] })
  const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
  const add = () => {
    added = true
  }
  return { seen, push, stream, wait, add, told: () => read()?.sentence !== undefined, added: () => added }
}

test('a creator learns that viewers don’t see their alerts, until a source asks for them', async () => {
  const { seen, stream, wait, told } = begin(true)
  stream(true)
  await wait(10)
  expect(told()).toBe(false)
  await wait(30)
  expect(told()).toBe(true)
  seen.portrait = Date.now() + 5000
  await wait(6)
  expect(told()).toBe(false)
  // Later scenes may be without alerts.
  await wait(120)
  expect(told()).toBe(false)
  stream(false)
  stream(true)
  await wait(40)
  expect(told()).toBe(true)
})

test('nothing is said to who has never added a source, shows the hosted one, or has alerts switched off', async () => {
  const never = begin(false)
  const hosted = begin(true)
  hosted.push({ overlayConfigured: true })
  const off = begin(true)
  off.push({ widgetModules: [{ ...alerts, enabled: false }] })
  for (const { stream } of [never, hosted, off]) stream(true)
  await never.wait(60)
  expect([never, hosted, off].map(({ told }) => told())).toEqual([false, false, false])
  never.seen.landscape = Date.now() + 5000
  await never.wait(6)
  expect(never.added()).toBe(true)
})

test('whoever adds the source while they stream is not told at once that it is missing', async () => {
  const { add, stream, wait, told } = begin(false)
  stream(true)
  await wait(60)
  add()
  expect(told()).toBe(false)
  await wait(40)
  expect(told()).toBe(true)
})

test('whoever only streams from the app itself is never sent to refresh a source', async () => {
  const { seen, stream, wait, told, added } = begin(false)
  stream(true)
  seen.broadcast = Date.now() + 5000
  await wait(6)
  stream(false)
  expect(added()).toBe(false)
  // The next evening they read chat before they go live.
  stream(true)
  await wait(60)
  expect(told()).toBe(false)
})
