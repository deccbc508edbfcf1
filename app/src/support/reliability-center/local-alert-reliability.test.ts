import { describe, expect, test } from 'vitest'
import { type AlertReceipt, LocalAlertReliabilityStore, mergeReliabilityActivity } from './local-alert-reliability.ts'

const receipt = (id = 'alert-1', more: Partial<AlertReceipt> = {}): AlertReceipt => ({
  id,
  platform: 'Twitch',
  type: 'Follow',
  ruleMatched: true,
  soundConfigured: true,
  soundAvailable: true,
  visualConfigured: false,
  visualAvailable: false,
  ...more,
})
const step = (action: string, status: string, detail = '') => ({ id: 'alert-1', action, status, detail })

test.each([
  [
    'delivered',
    {},
    [step('browser_source', 'pending'), step('audio_playback', 'delivered'), step('browser_source', 'delivered')],
  ],
  ['needs_attention', { soundAvailable: false }, [step('browser_source', 'delivered')]],
  ['needs_attention', {}, [step('audio_playback', 'failed'), step('browser_source', 'delivered')]],
  ['skipped', {}, [step('browser_source', 'skipped')]],
  ['received', {}, [step('browser_source', 'pending')]],
])('an alert ends as "%s"', (state, found, steps) => {
  const store = new LocalAlertReliabilityStore()
  store.receive(receipt('alert-1', found))
  for (const report of steps) expect(store.report(report)).toBe(true)
  expect(store.snapshot().activity[0]?.state).toBe(state)
  const reopened = new LocalAlertReliabilityStore(structuredClone(store.snapshot()))
  expect(reopened.snapshot()).toEqual(store.snapshot())
})

test('only known steps of known alerts count, and a repeated one counts once', () => {
  const store = new LocalAlertReliabilityStore()
  store.receive(receipt())
  expect(store.report(step('viewer_message', 'delivered'))).toBe(false)
  expect(store.report(step('audio_playback', 'loud'))).toBe(false)
  expect(store.report({ ...step('audio_playback', 'delivered'), id: 'alert-2' })).toBe(false)
  for (let times = 0; times < 3; times++) store.report(step('browser_source', 'pending'))
  store.receive(receipt('alert-1', { soundAvailable: false }))
  expect(store.snapshot().activity[0]?.deliveries).toHaveLength(3)
})

test.each([
  'The sound C:\\Users\\Jane Doe\\cheer.mp3 failed.',
  'The sound \\\\server\\Jane Doe\\cheer.mp3 failed.',
  'The sound /home/Jane Doe/cheer.mp3 failed.',
])('a trail never holds the path of "%s"', (detail) => {
  const store = new LocalAlertReliabilityStore()
  store.receive(receipt('alert-1', { platform: 'TikTok Viewer Name' }))
  store.report(step('audio_playback', 'failed', detail))
  const [alert] = store.snapshot().activity
  expect(alert?.platform).toBe('tiktok_viewer_name')
  expect(alert?.deliveries.at(-1)?.detail).toBe('The sound local asset')
})

describe('the list', () => {
  test('keeps the newest 100', () => {
    const store = new LocalAlertReliabilityStore()
    for (let id = 0; id <= 100; id++) store.receive(receipt(`alert-${id}`))
    const ids = store.snapshot().activity.map(({ id }) => id)
    expect([ids.length, ids[0], ids.at(-1)]).toEqual([100, 'alert-100', 'alert-1'])
  })

  test('takes the service’s word for what no browser source here has reported', () => {
    const store = new LocalAlertReliabilityStore()
    const occurredAt = new Date(Date.now() - 90_000).toISOString()
    for (const id of ['1', '2']) store.receive(receipt(`alert-${id}`, { occurredAt }))
    const raid = (id: string) => ({ id, type: 'Incoming Raid', platform: 'Kick', state: 'delivered', occurredAt })
    const { activity } = mergeReliabilityActivity({ activity: [raid('1'), raid('3')] }, store.snapshot())
    expect(activity.map(({ id, state }) => [id, state])).toEqual([
      ['alert-1', 'delivered'],
      ['3', 'delivered'],
      ['alert-2', 'received'],
    ])
  })

  test("holds the service's trails too, the newest first", () => {
    const store = new LocalAlertReliabilityStore()
    store.receive(receipt())
    store.report(step('browser_source', 'delivered'))
    const old = {
      id: 's',
      type: 'automation',
      platform: 'twitch',
      occurredAt: '1970-01-01T00:00:00.000Z',
      state: 'delivered',
    }
    const { activity, summary } = mergeReliabilityActivity({ activity: [old, null] }, store.snapshot())
    expect(activity.map(({ id }) => id)).toEqual(['alert-1', 's'])
    expect(summary).toEqual({ total: 2, needsAttention: 0, delivered: 2, received: 0, skipped: 0 })

    const same = { ...old, id: '1', state: 'received', deliveries: [{ action: 'Alert', status: 'delivered' }] }
    const merged = mergeReliabilityActivity({ activity: [same] }, store.snapshot())
    expect(merged.activity).toMatchObject([{ id: 'alert-1', state: 'delivered' }])
    expect(merged.activity[0]?.deliveries[0]).toMatchObject({ action: 'Alert' })
  })
})
