/*
 * Checks which environment variable `serviceOrigin` heeds in each mode, and that an https address
 * is cut down to its origin.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { serviceOrigin } from './launch.ts'

afterEach(() => vi.unstubAllEnvs())

test('an installed app talks to the service that it was built for, whatever the environment says', () => {
  vi.stubEnv('QIV_API_BASE', 'https://elsewhere.test/path')
  expect(serviceOrigin(false)).toBe('https://elsewhere.test')
  // `QIV_API_BASE` is still stubbed here, but an installed app ignores it.
  expect(() => serviceOrigin(true)).toThrow('incomplete')
  vi.stubEnv('QIV_BUILT_FOR', 'https://control.test')
  expect(serviceOrigin(true)).toBe('https://control.test')
  vi.stubEnv('QIV_API_BASE', 'http://control.test')
  expect(() => serviceOrigin(false)).toThrow('https address')
})
