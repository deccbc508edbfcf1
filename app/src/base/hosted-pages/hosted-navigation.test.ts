/*
 * Runs navigations through `hostedPageAction` to see which ones the window handles itself and
 * which go on loading, and checks separately which texts may be read aloud. An undefined result
 * means that the page may proceed.
 */
import { describe, expect, test } from 'vitest'
import { guidedSetupSpeech } from './guided-setup-navigation.ts'
import { type HostedNavigation, hostedPageAction } from './hosted-navigation.ts'

const origin = 'https://center.example'

/**
 * Stands for a paired computer of creator "one" unless `account` says otherwise. Texts without a
 * leading slash stay as they are, so foreign and malformed addresses can be given too.
 */
function go(from: string, to: string, account: Partial<HostedNavigation> = {}): unknown {
  const absolute = (path: string) => (path.startsWith('/') ? origin + path : path)
  return hostedPageAction({
    source: absolute(from),
    destination: absolute(to),
    origin,
    paired: true,
    creatorId: 'one',
    ...account,
  })
}

describe('links of the setup guide', () => {
  const guide = '/workspace/setup'
  const dashboard = '/dashboard/creators'
  // Names the right creator, so rows about a wrong or absent one write their path in full.
  const link = (query: string) => `/workspace/setup?creatorId=one&${query}`

  // Reading and stopping work from both pages, but from the dashboard a task needs the "help-"
  // prefix. A link without `creatorId` is refused like one for another creator.
  test.each([
    [guide, link('desktopTask=alerts'), { kind: 'tool', route: 'alert-studio' }],
    [guide, link('desktopTask=scene'), { kind: 'tool', route: 'overlay-output' }],
    [guide, link('desktopRead=1'), { kind: 'read' }],
    [dashboard, link('desktopStopRead=1'), { kind: 'stop' }],
    [dashboard, link('desktopTask=help-subathon'), { kind: 'tool', route: 'subathon' }],
    [guide, '/workspace/setup?creatorId=two&desktopTask=alerts', { kind: 'wrong-creator' }],
    [dashboard, '/workspace/setup?desktopRead=1', { kind: 'wrong-creator' }],
  ])('from %s to %s', (from, to, action) => {
    expect(go(from, to)).toEqual(action)
  })

  // Two requests in one link cancel each other, since exactly one must be present. "constructor"
  // guards against names that plain objects inherit being taken for tasks.
  test.each([
    ['/signin', link('desktopTask=alerts')],
    ['https://elsewhere.example/workspace/setup', link('desktopTask=alerts')],
    [guide, `https://elsewhere.example${link('desktopTask=alerts')}`],
    [guide, link('desktopTask=delete')],
    [guide, link('desktopTask=constructor')],
    [guide, link('desktopTask=alerts&desktopRead=1')],
    [guide, link('desktopRead=1&desktopStopRead=1')],
    [guide, link('desktopRead=yes')],
    [dashboard, link('desktopTask=alerts')],
    [dashboard, link('desktopTask=help-constructor')],
    [guide, 'not an address'],
  ])('nothing is done here for %s to %s', (from, to) => {
    expect(go(from, to)).toBeUndefined()
  })

  // The link names creator "one", yet an empty id on the computer's side is refused before the two
  // are compared.
  test('a computer without a creator opens nobody’s tools', () => {
    expect(go(guide, link('desktopTask=alerts'), { creatorId: '' })).toEqual({ kind: 'wrong-creator' })
  })
})

describe('sign-in that starts in a hosted page', () => {
  // An unpaired computer needs approval from any page; a paired one only when starting on the
  // sign-in page. So the same Twitch link from the dashboard gives approval when unpaired and
  // loads normally when paired.
  test.each([
    ['/signin', '/auth/google/start', true, true],
    ['/signin', '/auth/twitch/login', true, true],
    ['/dashboard/creators', '/auth/twitch/start?creatorId=one', false, true],
    ['/account', '/auth/discord/start', true, false],
    ['/dashboard/creators', '/auth/twitch/start?creatorId=one', true, false],
    ['/signin', '/terms', false, false],
    ['/signin', 'https://elsewhere.example/auth/google/start', false, false],
  ])('from %s to %s, paired %s: approval in the browser %s', (from, to, paired, approval) => {
    expect(go(from, to, { paired })).toEqual(approval ? { kind: 'connect-account' } : undefined)
  })
})

// The long text is one character over the limit of 1000, and the blank one fails because it is
// trimmed before the check.
test.each([
  [{ creatorId: 'one', text: 'Your alert setup.' }, 'Your alert setup.'],
  [{ creatorId: 'two', text: 'Your alert setup.' }, undefined],
  [{ creatorId: 'one', text: ' ' }, undefined],
  [{ creatorId: 'one', text: 'x'.repeat(1001) }, undefined],
  [{ creatorId: 'one', text: 5 }, undefined],
  [undefined, undefined],
])('%j is read aloud as %j', (payload, text) => {
  expect(guidedSetupSpeech(payload, 'one')).toBe(text)
})
