/*
 * Drives the alerts window through its DOM, with a fake bridge in place of the real one. Each test
 * mounts its own window, acts on it by opening a route, pressing buttons, moving sliders or
 * drawing a status, and then compares the visible texts and the calls the bridge received. The
 * small helpers search the whole document and assume that what they look for is there.
 */
import { expect, test, vi } from 'vitest'
import type { LocalAlertReliabilityEvent } from '../alert-delivery.ts'
import { mountFakeAlerts, settled } from './fake-alerts-window.ts'

const text = (selector: string) => document.querySelector(selector)?.textContent ?? ''
const find = <Wanted extends HTMLElement>(selector: string) => document.querySelector<Wanted>(selector)!
/**
 * Finds a button by the name a screen reader would give it: the `aria-label` goes before the text.
 * A name that no button has makes the test throw.
 */
const press = (name: string) => {
  const named = [...document.querySelectorAll('button')].find(
    (button) => (button.getAttribute('aria-label') ?? button.textContent) === name,
  )
  named!.click()
}

/**
 * Sliders count in document order, so on the alerts page 0 is the volume and 1 the seconds.
 * Setting a value from code fires no event, so the change is dispatched by hand.
 */
function slide(place: number, value: string): void {
  const slider = document.querySelectorAll<HTMLInputElement>('input[type=range]')[place]!
  slider.value = value
  slider.dispatchEvent(new Event('change'))
}

test('a second change builds on the first, whether that is saved by then or not', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  // Nothing is awaited between the two slides, so the second change comes while the first may
  // still be on its way.
  slide(0, '50')
  slide(1, '12')
  await settled()
  // The last save has to carry both changes; a save of the second alone would lose the volume. The
  // slider's 50 percent arrives as 0.5.
  expect(bridge.saveAlertRule.mock.lastCall).toMatchObject([{ id: 'general-all', volume: 0.5, durationSeconds: 12 }])
  expect(text('.selfSaving')).toBe('Default alert: saved.')
})

test('a change that could not be saved says why, and shows what is saved', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  bridge.saveAlertRule.mockRejectedValueOnce(new Error('Creator changed. Reopen alerts before saving.'))
  slide(0, '50')
  await settled()
  expect(text('.selfSaving')).toBe('Creator changed. Reopen alerts before saving.')
  // The slider goes back from the refused 50 to the 80 that is still saved.
  expect(find<HTMLInputElement>('input[type=range]').value).toBe('80')
})

test('a test says whether a browser source is there to show it', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Test: Raids')
  await settled()
  expect(bridge.testAlert).toHaveBeenCalledWith({ platform: 'twitch', eventType: 'raid' })
  expect(text('.selfSaving')).toContain('No browser source is open yet.')
  // A landscape source seen just now counts as connected. The page is opened again so that it asks
  // the bridge anew.
  bridge.alertSources.mockResolvedValue({ landscape: Date.now(), portrait: 0 })
  await open('alert-studio')
  press('Test: Raids')
  await settled()
  expect(text('.selfSaving')).toContain('Test alert queued.')
})

test('what keeps alerts from the stream is said for as long as it lasts, the worst first', () => {
  const { draw } = mountFakeAlerts()
  const off = [{ id: 'alerts' as const, enabled: false, revision: '1', changedAt: null }]
  const overlayTrouble = 'Another program uses the port.'
  // Reads every trouble notice, giving an empty text for one that is hidden itself or sits inside
  // something hidden.
  const said = () =>
    [...document.querySelectorAll('.troubleState')].map((notice) =>
      notice.closest('[hidden]') ? '' : notice.textContent,
    )
  // The snapshots are drawn one after another in the same window. The second holds two troubles
  // and only the overlay's may show; the last holds none, so the notices must empty again.
  const seen = [
    {},
    { overlayTrouble, widgetModules: off },
    { widgetModules: off },
    { alertsTrouble: 'Damaged.' },
    {},
  ].map((snapshot) => {
    draw(snapshot)
    return said()
  })
  // The notice stands in two places, on the alerts page and on the command page, and both must say
  // the same.
  const both = (text: unknown) => [text, text]
  expect(seen).toEqual([
    both(''),
    both(expect.stringContaining(overlayTrouble)),
    both(expect.stringContaining('switched off in your creator profile')),
    both(expect.stringContaining('Damaged.')),
    both(''),
  ])
})

test('the alert feed’s trouble is said once, and its end once', async () => {
  // The clock is replaced before mounting, so that the feed loop's timers are the fake ones.
  vi.useFakeTimers()
  const { alerts, bridge, view } = mountFakeAlerts()
  const interactions: string[] = []
  alerts.interaction.add(({ detail }) => interactions.push(detail))
  // Lets one poll succeed or fail, moves the clock on by two seconds and returns the notice's
  // first sentence, or an empty text when there is none.
  const noticeAfter = async (success: boolean) => {
    if (!success) bridge.pollAlerts.mockRejectedValueOnce(new Error('offline'))
    await vi.advanceTimersByTimeAsync(2000)
    return text('#alertDeliveryNotice').split('.')[0]
  }
  const notices: unknown[] = []
  // The steps run in turn because each notice depends on the polls before it: two failures in a
  // row keep one notice, and a second success leaves the reconnected text standing.
  for (const success of [true, false, false, true, true]) notices.push(await noticeAfter(success))
  const delayed = 'Alert updates are delayed'
  const back = 'Alert updates reconnected'
  expect(notices).toEqual(['', delayed, delayed, back, back])
  // Five polls give two interactions, one at each turn between working and failing.
  expect(interactions).toEqual(['alert-poll-unavailable', 'alert-poll-recovered'])

  // A notice that belongs to the previous creator must be gone after a switch.
  view.creator = 'ben'
  expect([await noticeAfter(true), find('#alertDeliveryNotice').hidden]).toEqual(['', true])
  vi.useRealTimers()
})

/**
 * An empty detail makes a trail without deliveries; any other text becomes the detail of one
 * failed delivery.
 */
const trail = (state: LocalAlertReliabilityEvent['state'], detail: string): LocalAlertReliabilityEvent => ({
  id: detail,
  type: 'incoming_raid',
  platform: 'tiktok',
  occurredAt: '2026-05-01T20:00:00.000Z',
  state,
  deliveries: detail ? [{ action: 'browser_source', status: 'failed', detail, updatedAt: '' }] : [],
})

test('the trails can be filtered, and copied without what could name a viewer', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('advanced-overview')
  const line = () => text('#reliabilityCenter .statusLine')
  expect(line()).toBe('No alert or automation activity has been recorded yet.')

  // The detail carries a viewer's name and markup. The row must show the tags as plain text, while
  // the copied report must contain neither.
  const activity = [trail('needs_attention', 'Ada’s <b>card</b> failed.'), trail('received', '')]
  const summary = { total: 2, needsAttention: 1, delivered: 0, received: 1, skipped: 0 }
  bridge.reliabilityActivity.mockResolvedValue({ checkedAt: '2026-05-01T20:01:00.000Z', summary, activity } as never)
  await open('advanced-overview')
  const rows = () => [...document.querySelectorAll('.reliabilityTrail')].map((row) => row.textContent)
  expect(rows()).toEqual([
    expect.stringMatching(
      /^AttentionIncoming raidTikTok · 1 action recorded! Browser source — Ada’s <b>card<\/b> failed\./,
    ),
    expect.stringMatching(/^ReceivedIncoming raidTikTok · No actions recorded/),
  ])
  // Neither trail was skipped, so this filter leaves no rows and the line has to explain the empty
  // list.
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
  const { bridge, open, view, draw } = mountFakeAlerts()
  const summary = { total: 1, needsAttention: 0, delivered: 0, received: 1, skipped: 0 }
  const answer = { checkedAt: '', summary, activity: [trail('received', '')] } as never
  bridge.reliabilityActivity.mockResolvedValue(answer)
  await open('advanced-overview')
  const rows = () => document.querySelectorAll('.reliabilityTrail').length
  expect(rows()).toBe(1)
  // The refresh is not awaited, so its answer arrives after the creator has changed.
  press('Refresh')
  view.creator = 'ben'
  draw({ paired: true })
  expect(rows()).toBe(0)
  await settled()
  // The late answer holds a trail of the previous creator and must not bring the row back.
  expect(rows()).toBe(0)
})
