import { expect, test, vi } from 'vitest'
import { mountFakeAlerts, settled } from '../../alerts/window/fake-alerts-window.ts'
import type { LocalAlertReliabilityEvent, ReliabilityActivity } from '../alert-delivery.ts'
import { mountReliabilityCenter } from './index.ts'

const NOTHING_YET: ReliabilityActivity = {
  checkedAt: '',
  summary: { total: 0, needsAttention: 0, delivered: 0, received: 0, skipped: 0 },
  activity: [],
}

function mountFakeCenter() {
  const { shell, ...fake } = mountFakeAlerts()
  const bridge = {
    reliabilityActivity: vi.fn(async () => NOTHING_YET),
    copyDiagnostics: vi.fn(async (_text: string) => true as const),
  }
  mountReliabilityCenter(shell, bridge)
  return { ...fake, bridge }
}

const text = (selector: string) => document.querySelector(selector)?.textContent ?? ''
const find = <Wanted extends HTMLElement>(selector: string) => document.querySelector<Wanted>(selector)!
const press = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)!.click()

const trail = (state: LocalAlertReliabilityEvent['state'], detail: string): LocalAlertReliabilityEvent => ({
  id: detail,
  type: 'incoming_raid',
  platform: 'tiktok',
  occurredAt: '2026-05-01T20:00:00.000Z',
  state,
  deliveries: detail ? [{ action: 'browser_source', status: 'failed', detail, updatedAt: '' }] : [],
})

test('the trails can be filtered, and copied without what could name a viewer', async () => {
  const { bridge, open } = mountFakeCenter()
  await open('advanced-overview')
  const line = () => text('#reliabilityCenter .statusLine')
  expect(line()).toBe('No alert or automation activity has been recorded yet.')

  const activity = [trail('needs_attention', 'Ada’s <b>card</b> failed.'), trail('received', '')]
  const summary = { total: 2, needsAttention: 1, delivered: 0, received: 1, skipped: 0 }
  bridge.reliabilityActivity.mockResolvedValue({ checkedAt: '2026-05-01T20:01:00.000Z', summary, activity })
  await open('advanced-overview')
  const rows = () => [...document.querySelectorAll('.reliabilityTrail')].map((row) => row.textContent)
  expect(rows()).toEqual([
    expect.stringMatching(
      /^AttentionIncoming raidTikTok · 1 action recorded! Browser source — Ada’s <b>card<\/b> failed\./,
    ),
    expect.stringMatching(/^ReceivedIncoming raidTikTok · No actions recorded/),
  ])
  find<HTMLInputElement>('#reliabilityCenter input[value=skipped]').click()
  expect([rows().length, line()]).toEqual([0, 'No recent events match this filter.'])

  press('Copy safe activity report')
  await settled()
  expect(bridge.copyDiagnostics.mock.lastCall?.[0].split('\n')).toEqual([
    'QIV Tavrin Safe Reliability Report',
    'Checked: 2026-05-01T20:01:00.000Z',
    'Events: 2; attention: 1; delivered: 0; awaiting action: 1; skipped: 0',
    '2026-05-01T20:00:00.000Z | tiktok | incoming_raid | needs_attention | browser_source:failed',
    '2026-05-01T20:00:00.000Z | tiktok | incoming_raid | received | no action',
    'Privacy: Passwords, tokens, chat text, viewer details, and private connection addresses are not included.',
  ])
})

test('what happened to a creator’s alerts leaves with them, also when it comes late', async () => {
  const { bridge, open, view, draw } = mountFakeCenter()
  const summary = { total: 1, needsAttention: 0, delivered: 0, received: 1, skipped: 0 }
  const answer = { checkedAt: '', summary, activity: [trail('received', '')] }
  bridge.reliabilityActivity.mockResolvedValue(answer)
  await open('advanced-overview')
  const rows = () => document.querySelectorAll('.reliabilityTrail').length
  expect(rows()).toBe(1)
  press('Refresh')
  view.creator = 'ben'
  draw({ paired: true })
  expect(rows()).toBe(0)
  await settled()
  expect(rows()).toBe(0)
})
