/*
 * Checks the card's texts for a confirmed, an old and a missing total, for amounts entered by
 * hand, and for the display switches. The cases vary one shared goal and one shared progress, so
 * each difference in the card comes from the field that was overridden.
 */
import { expect, test } from 'vitest'
import type { CharityGoal } from '../fundraiser/charity-goal.ts'
import { charityCard } from './charity-card.ts'
import type { CharityProgress } from './charity-progress.ts'

const donate = 'https://www.extra-life.org/participants/7/donate'
/**
 * Raised is above the target on purpose: 125.5 / 100 is 1.255, which the card caps at `done: 1`.
 */
const total: CharityProgress = {
  status: 'fresh',
  message: '',
  name: 'Nova',
  raised: 125.5,
  target: 100,
  campaignKey: 'participant:7',
  donationUrl: donate,
  hospitalName: 'Riverside',
  updatedAt: 0,
}
const goal: CharityGoal = {
  kind: 'participant',
  reference: '7',
  currency: 'CAD',
  display: { layout: 'hospital', showStats: false, message: 'Go', showQr: true },
}
/**
 * The project's own 320 of 500 differs from the page's 125.5 of 100, so the result shows which
 * source was used.
 */
const card = (charityGoal: CharityGoal, progress?: CharityProgress) =>
  charityCard({ charityEnabled: true, charityCurrent: 320, charityTarget: 500, charityGoal }, progress)

test('the card says what the fundraiser’s page confirmed, and when, once that is long ago', () => {
  expect(card(goal, total)).toMatchObject({
    title: 'Nova',
    words: ['For Riverside', 'Go'],
    raised: 'CA$125.50',
    target: 'of CA$100',
    done: 1,
    age: '',
    link: 'extra-life.org/participants/7',
    code: { campaign: 'participant:7', donation: donate },
  })
  // The time is written in the local format and zone, so only its first digit is matched.
  expect(card(goal, { ...total, status: 'stale' }).age).toMatch(/^as of \d/)
  // A target of 0 means no goal: neither a target text nor a division by zero.
  expect(card(goal, { ...total, target: 0 })).toMatchObject({ target: '', done: undefined })
  expect(card(goal, { status: 'loading', message: '' })).toMatchObject({ raised: '', code: undefined })
})

test('only a fundraiser whose amounts the creator enters shows the project’s own', () => {
  expect(card({ ...goal, kind: 'manual' })).toMatchObject({ raised: 'CA$320', target: 'of CA$500', code: undefined })
  // The currency that the page reports wins over the goal's CAD.
  expect(card({ ...goal, kind: 'tiltify' }, { ...total, currency: 'GBP' }).raised).toBe('£125.50')
})

test('the card has what its switches say: a code from the start, the team once it is asked for', () => {
  // `showQr` is left out here, and only an explicit false removes the code.
  const team = { layout: 'team', showStats: false, message: '' } as const
  const known = { ...total, teamName: 'Night Owls' }
  expect(card({ ...goal, display: team }, known)).toMatchObject({ stats: '', code: { donation: donate } })
  expect(card({ ...goal, display: { ...team, showStats: true, showQr: false } }, known)).toMatchObject({
    stats: 'Night Owls',
    code: undefined,
  })
})
