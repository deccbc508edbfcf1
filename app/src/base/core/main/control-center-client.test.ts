/*
 * Checks how the client builds requests and reads answers, with `askService` replaced by a mock,
 * so nothing reaches a network. `answers` sets what every following request gets until it is
 * called again, and the mock's calls show what was sent and how often. Time is faked, because
 * `apiRead` pauses between its attempts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ApiRequestError, answered, confirmed, createControlCenterClient } from './control-center-client.ts'
import type { askService } from './service-request.ts'

const asked = vi.fn<typeof askService>()
const { api, apiRead } = createControlCenterClient('https://control.test', '1.2.3', () => 'qivd_key', asked)

function answers(status: number, body: unknown = {}): void {
  const text = typeof body === 'string' ? body : JSON.stringify(body)
  asked.mockImplementation(async () => ({ status, date: undefined, text }))
}

beforeEach(() => {
  vi.useFakeTimers()
  asked.mockReset()
})
afterEach(() => void vi.useRealTimers())

test('sends the key in force, another one or none', async () => {
  // A body that isn't JSON still counts as an empty answer here, since the status is 200 and `api`
  // alone doesn't judge it.
  answers(200, '<html>')
  expect(await api('logout', {})).toEqual({})
  await api('logout', {}, { key: 'qivd_old' })
  // An empty key isn't replaced by the one in force, because `??` only falls back on null or
  // undefined; the header is then left out.
  await api('/api/desktop-auth/start', {}, { key: '' })
  await api('GET chat/original', { platform: 'kick' })
  const sent = asked.mock.calls.map(([address, { method, headers, body }]) => [
    method,
    address,
    headers.authorization,
    body,
  ])
  expect(sent).toEqual([
    ['POST', 'https://control.test/api/tavrin-device/logout', 'Bearer qivd_key', '{}'],
    ['POST', 'https://control.test/api/tavrin-device/logout', 'Bearer qivd_old', '{}'],
    ['POST', 'https://control.test/api/desktop-auth/start', undefined, '{}'],
    ['GET', 'https://control.test/api/tavrin-device/chat/original?platform=kick', 'Bearer qivd_key', undefined],
  ])
})

test('says who asks, and wants an answer that it can read: filters refuse whoever doesn’t', async () => {
  answers(200)
  await api('logout', {})
  expect(asked.mock.calls[0]![1].headers).toMatchObject({
    'user-agent': 'QIV-Tavrin/1.2.3',
    accept: 'application/json',
    'accept-encoding': 'identity',
  })
})

// A 503 hides the service's own words, a 409 passes them on, and a 400 without a readable body
// gets the general sentence.
test.each([
  [503, { error: 'Internal words' }, 'The QIV service is temporarily unavailable. Your account connection is saved.'],
  [409, { error: 'Choose another name.' }, 'Choose another name.'],
  [400, '', 'QIV Tavrin request failed.'],
])('turns a %i with %j into one sentence', async (status, body, message) => {
  answers(status, body)
  await expect(api('account', { desktopVersion: '1.0.0' })).rejects.toMatchObject({ status, message })
})

// Only a finite number above zero is kept as a pause.
test.each([
  [3_600_000, 3_600_000],
  [0, undefined],
  ['soon', undefined],
])('reads the pause %j as %j', async (retryAfterMillis, read) => {
  answers(429, { retryAfterMillis })
  const failure = await api('logout', {}).catch((error: ApiRequestError) => error)
  expect(failure).toHaveProperty('retryAfterMillis', read)
})

test('takes a network’s sign-in page for no answer of the service', async () => {
  answers(200, '<html>')
  const page = await api('GET raid/status', {})
  // `answered` misses the field, while `confirmed` recognises the `notJson` object itself. An `{}`
  // that was really parsed is a different object and passes below.
  expect(() => answered(page, 'twitch')).toThrow('temporarily unavailable')
  expect(() => confirmed(page)).toThrow('temporarily unavailable')
  answers(200, {})
  expect(confirmed(await api('raid/twitch/cancel', {}))).toEqual({})
})

test('asks again for a reading when the service is briefly down, but not when it refuses', async () => {
  answers(503)
  // The `catch` is attached before time moves, so the rejection never goes unhandled.
  const failing = apiRead('chat-bots', {}).catch((error: ApiRequestError) => error.status)
  // Attempts fall at 0, 1000 and 1000 + 3000 = 4000 ms, so one millisecond earlier there are only
  // two.
  await vi.advanceTimersByTimeAsync(3999)
  expect(asked).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(await failing).toBe(503)
  expect(asked).toHaveBeenCalledTimes(3)

  answers(500)
  await expect(apiRead('chat-bots', {})).rejects.toMatchObject({ status: 500 })
  // Three calls from before and a single new one: 500 isn't among the statuses that are asked
  // again.
  expect(asked).toHaveBeenCalledTimes(4)
})

test('asks no more once nobody wants the answer', async () => {
  let wanted = true
  // An error that isn't an `ApiRequestError` means that no answer came, which counts as transient.
  asked.mockRejectedValue(new TypeError('fetch failed'))
  const failing = apiRead('chat-bots', {}, { wanted: () => wanted }).catch((error: Error) => error.message)
  // Half of the first pause: `wanted` was still true when it began, and is asked again when it
  // ends. The first failure is then thrown without a second request.
  await vi.advanceTimersByTimeAsync(500)
  wanted = false
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await failing).toBe('fetch failed')
  expect(asked).toHaveBeenCalledTimes(1)
})
