import { expect, test } from 'vitest'
import { charityLink, charityReply, sponsorsReply } from './chat-command-fill.ts'

const link = (length: number) => `https://give.example/${'a'.repeat(length - 21)}`

test('sponsors are told whole, the first ones first', () => {
  const acme = { name: ' Acme\n', offer: '10% off', code: 'NINA', website: 'acme.example' }
  expect(sponsorsReply([acme, undefined, { offer: 'nobody' }, acme])).toBe(
    'Our sponsor: Acme: 10% off (code NINA) acme.example',
  )
  const long = (name: string) => ({ name, offer: 'o'.repeat(120), website: 'w'.repeat(120) })
  const reply = sponsorsReply([long('One'), long('Two'), { name: 'Three' }])
  expect(reply).toMatch(/^Our sponsor: One/)
  expect(reply).not.toMatch(/Two|Three/)
  expect(sponsorsReply([])).toBeUndefined()
})

test.each([
  [{ donationUrl: 'http://give.example', reference: ' https://team.example/nina ' }, 'https://team.example/nina'],
  [{ donationUrl: 'https://me:pass@give.example' }, ''],
  [{ donationUrl: 'https://give.example' }, 'https://give.example/'],
  [{ donationUrl: link(500) }, link(500)],
  [{ donationUrl: link(501) }, ''],
])('%j leads viewers to "%s"', (goal, expected) => {
  expect(charityLink(goal)).toBe(expected)
})

test.each([
  ['A'.repeat(80), 387, 500, /^We are raising money for A+…\. Donate here: https/],
  ['x', 481, 494, /^Donate here: https/],
  ['', 100, 151, /^We are raising money for our charity\. Donate/],
  ['😀'.repeat(40), 388, 499, /😀…/u],
])('the charity "%s" with a link of %i characters', (label, length, expected, form) => {
  const reply = charityReply(label, { donationUrl: link(length) })
  expect(reply).toHaveLength(expected)
  expect(reply).toMatch(form)
  expect(reply!.endsWith(`Donate here: ${link(length)}`)).toBe(true)
})

test('a link that doesn’t fit gives no reply', () => {
  expect(charityReply('x', { donationUrl: link(491) })).toBeUndefined()
})
