import { describe, expect, test } from 'vitest'
import { localServerAccess, localServerTrustedOrigins } from './local-server-access.ts'

const service = 'https://control.example'
const host = '127.0.0.1:17841'
const at = (request: object) => localServerAccess({ localPort: 17841, host, ...request }, [service])

describe('the host rule', () => {
  test.each([host, 'localhost:17841', 'LOCALHOST:17841', ` ${host} `])('lets "%s" in', (name) => {
    expect(at({ host: name })).toEqual({ allowed: true, headers: { vary: 'Origin' }, preflight: false })
  })

  test.each([
    undefined,
    '',
    'attacker.example:17841',
    '127.0.0.1.attacker.example:17841',
    '127.0.0.1',
    'localhost',
    '127.0.0.1:17842',
    '[::1]:17841',
    '0.0.0.0:17841',
  ])('refuses "%s"', (name) => {
    expect(at({ host: name })).toEqual({ allowed: false, status: 421, reason: 'This address is not QIV Tavrin.' })
  })

  test.each([undefined, 0, 70_000, 1.5])('refuses a connection on port %s', (localPort) => {
    expect(at({ localPort })).toEqual({ allowed: false, status: 421, reason: 'Unknown local server port.' })
  })
})

describe('the origin rule', () => {
  const foreign = [
    'https://attacker.example',
    'null',
    'file://',
    'http://127.0.0.1:17842',
    `${service}.attacker.example`,
    'http://control.example',
    'https://CONTROL.example',
    [service, 'https://attacker.example'],
  ]
  const methods = ['GET', 'HEAD', 'POST', 'OPTIONS']
  test.each(foreign.flatMap((origin) => methods.map((method) => [method, origin] as const)))(
    'refuses %s from %s',
    (method, origin) => {
      expect(at({ method, origin })).toEqual({ allowed: false, status: 403, reason: 'Request origin is not allowed.' })
    },
  )

  test.each([`http://${host}`, 'http://localhost:17841'])('lets its own page at %s post', (origin) => {
    expect(at({ method: 'POST', origin })).toEqual({
      allowed: true,
      preflight: false,
      headers: {
        vary: 'Origin',
        'access-control-allow-origin': origin,
        'access-control-allow-headers': 'content-type, x-qiv-local-token',
      },
    })
  })

  test('grants the control center a preflight, and the post that follows', () => {
    const granted = {
      vary: 'Origin',
      'access-control-allow-origin': service,
      'access-control-allow-headers': 'content-type, x-qiv-local-token',
      'access-control-allow-private-network': 'true',
    }
    expect(at({ method: 'options', origin: service })).toEqual({
      allowed: true,
      preflight: true,
      headers: { ...granted, 'access-control-allow-methods': 'GET, POST, OPTIONS' },
    })
    expect(at({ method: 'POST', origin: service })).toEqual({ allowed: true, preflight: false, headers: granted })
  })
})

test('trusts each usable base once, in order', () => {
  expect(localServerTrustedOrigins(service, `${service}/`, `${service}/api`)).toEqual([service])
  expect(
    localServerTrustedOrigins(
      'http://127.0.0.1:3100/',
      undefined,
      'not a url',
      'file:///etc/hosts',
      'https://name:secret@control.example',
    ),
  ).toEqual(['http://127.0.0.1:3100'])
})
