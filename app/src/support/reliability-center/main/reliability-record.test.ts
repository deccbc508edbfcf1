import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeAlerts, type FakeAlerts } from '../../alerts/main/fake-alerts.ts'
import { reliabilityBridge } from '../bridge.ts'

let fake: FakeAlerts
beforeEach(async () => {
  fake = await createFakeAlerts()
  fake.service['reliability-activity'] = () => ({ activity: [] })
  fake.rows.push({ id: 5, platform: 'Twitch', eventType: 'Follow', title: 'Ada followed' })
  await fake.events()
})
afterEach(() => fake.dispose())

const trails = async () => (await fake.core.ask(reliabilityBridge.reliabilityActivity)).activity.map(({ id }) => id)

test('one creator’s trails are never answered to the next, and are there when the first comes back', async () => {
  const { core } = fake
  const become = (creatorId: string) => core.settings.replace({ ...core.settings.saved!, creatorId })
  expect(await trails()).toEqual(['alert-5'])
  await vi.waitFor(() => expect(JSON.stringify([...core.files.texts])).toContain('alert-5'))
  await become('ben')
  expect(await trails()).toEqual([])
  await become('ann')
  expect(await trails()).toEqual(['alert-5'])
})

test('the newest steps are saved before the app quits', async () => {
  const { core } = fake
  await fake.post('/alert-delivery', { id: 'alert-5', action: 'browser_source', status: 'delivered' })
  expect(core.quit.request()).toBe('wait')
  await vi.waitFor(() => expect(core.quit.request()).toBe('quit'), { interval: 1 })
  const saved = [...core.files.texts].find(([path]) => path.includes('reliability'))?.[1]
  expect(saved).toContain('"browser_source"')
})
