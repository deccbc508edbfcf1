/*
 * Checks which errors `friendlyBridgeError` shows to the creator and which give way to the
 * caller's fallback. The first table holds sentences that get through, the second errors turned
 * down for their type, shape or length, and the third texts turned down for their wording alone.
 */
import { expect, test } from 'vitest'
import { friendlyBridgeError } from './bridge-error.ts'

const fallback = 'Could not save. Your previous limit is unchanged.'
const wrapped = (rest: string) => new Error(`Error invoking remote method 'alerts:save-rule': ${rest}`)

// A plain object with a message counts as well, since nothing asks for an instance of `Error`. The
// length of 240 is the last one allowed; the next table has 241.
test.each<[string, unknown, string]>([
  ['a wrapped plain error', wrapped('Error: Creator changed.'), 'Creator changed.'],
  ['a wrapped sentence without a type', wrapped('Creator changed.'), 'Creator changed.'],
  ['a bare text', '  Choose a GIF, PNG, JPG, or WebP image. ', 'Choose a GIF, PNG, JPG, or WebP image.'],
  ['an error of another page', { name: 'Error', message: 'Creator changed.' }, 'Creator changed.'],
  ['the longest sentence', 'a'.repeat(240), 'a'.repeat(240)],
])('shows %s', (_, error, shown) => {
  expect(friendlyBridgeError(error, fallback)).toBe(shown)
})

// `String(new Error())` is the bare word "Error". The wrapper's pattern takes it for the type, so
// no sentence is left.
test.each<[string, unknown]>([
  ['a technical type', Object.assign(new Error('All is well.'), { name: 'AbortError' })],
  ['a type kept by the bridge', wrapped('ApiRequestError: The service is busy.')],
  ['a wrapper without a sentence', wrapped('Error:  ')],
  ['an error without words', wrapped(String(new Error()))],
  ['a text that is too long', 'a'.repeat(241)],
  ['nothing', undefined],
  ['a number', 7],
  ['a record without a message', { message: 7 }],
])('falls back on %s', (_, error) => {
  expect(friendlyBridgeError(error, fallback)).toBe(fallback)
})

test.each([
  'It broke at Object.save (main.js:3:1)',
  'connect econnrefused 127.0.0.1:443',
  "EROFS: read-only file system, open '/home/ada/bridge.json'",
  'net::ERR_FAILED',
  'err_invalid_url',
  'x: TypeError',
  "Cannot read properties of undefined (reading 'id')",
  'saved.rules is not a function',
  '[object Object]',
  'Unexpected token < in JSON at position 0',
  'Unexpected end of JSON input',
  'TypeScript said: fetch failed',
  'The operation was aborted',
  'The service said HTTP 500',
  'Request failed with status code 503',
  'It answered 404 Not Found',
  'Bad gateway',
  '< !DOCTYPE html>',
])('falls back on "%s"', (message) => {
  // A plain `Error` passes the check of types, so only the technical signs can turn these down.
  expect(friendlyBridgeError(new Error(message), fallback)).toBe(fallback)
})
