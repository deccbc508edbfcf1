/*
 * Pins down which texts count as advertisements, and then how the session filter treats the
 * accounts behind them. The filter tests start from one default sender and creator, vary single
 * fields through `line`, and depend on the order of their calls, since an `inspect` may add to the
 * filter's memory or empty it.
 */
import { expect, test } from 'vitest'
import { createPromotionSessionFilter, type InspectedMessage, isPromotionalSpam } from './promotional-spam.ts'

/**
 * Needs all three of its parts: “stream upgrades” as the offer, “free” as the sales cue, and
 * “growfast com” as a domain whose dot is a blank.
 */
const offer = 'free stream upgrades at growfast com'

test.each([
  [offer, true],
  ['Cheap streaming services: grow-fast (dot) xyz', true],
  ['b\u200buy real viewers', true],
  ['hey, buy cheap twitch followers', true],
  ['great stream! buy real viewers', true],
  [`${offer} please report this spam`, false],
  ['I would never buy followers', false],
  ['hey streamer', false],
  ['visit my friend at example.com', false],
])('"%s" is an advertisement: %s', (message, promotional) => {
  expect(isPromotionalSpam(message)).toBe(promotional)
})

const automatic = { mode: 'automatic', blockLinks: true, trustedUsers: ['@Ada', 5] }

function line(fields: Partial<InspectedMessage>): InspectedMessage {
  return {
    scope: 'creator/one',
    platform: 'twitch',
    authorId: 'a',
    authorName: 'Promo',
    message: 'Hello',
    preferences: automatic,
    ...fields,
  }
}

test('hides what an advertiser writes later, until another stream begins', () => {
  const filter = createPromotionSessionFilter()
  expect(filter.inspect(line({ message: offer }))).toEqual({ omit: true, followUp: false })
  expect(filter.inspect(line({}))).toEqual({ omit: true, followUp: true })
  expect(filter.inspect(line({ authorId: 'b' })).omit).toBe(false)
  expect(filter.inspect(line({ platform: 'kick' })).omit).toBe(false)
  // Comes last because another scope empties the memory, so nothing after it would be a follow-up.
  expect(filter.inspect(line({ scope: 'creator/two' })).omit).toBe(false)
})

test('never hides trusted senders, the broadcaster, or anything while the creator has it off', () => {
  const filter = createPromotionSessionFilter()
  // From here on the account is remembered, so each spared line would be hidden on two grounds if
  // the exemptions weren't checked first.
  filter.inspect(line({ message: offer }))
  for (const spared of [
    { authorName: ' ADA ' },
    { authorName: 'Countess', authorUsername: 'ada' },
    { roles: ['broadcaster'] },
    { fromCreator: true },
    { preferences: { ...automatic, mode: 'recommend' } },
    { preferences: { ...automatic, blockLinks: 'yes' } },
    { preferences: undefined },
  ]) {
    expect(filter.inspect(line({ message: offer, ...spared })).omit).toBe(false)
  }
  expect(filter.inspect(line({})).followUp).toBe(true)
})

test('remembers at most 2000 advertisers, and none without an account id', () => {
  const filter = createPromotionSessionFilter()
  filter.inspect(line({ authorId: undefined, message: offer }))
  expect(filter.inspect(line({ authorId: undefined })).omit).toBe(false)
  // Adds 2001 accounts, one too many, so “0” goes as the oldest. Asking about it adds nothing,
  // because “Hello” is no advertisement, and “1” stays.
  for (let account = 0; account <= 2000; account += 1) filter.inspect(line({ authorId: `${account}`, message: offer }))
  expect(filter.inspect(line({ authorId: '0' })).omit).toBe(false)
  expect(filter.inspect(line({ authorId: '1' })).followUp).toBe(true)
})
