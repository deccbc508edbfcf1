/*
 * Pins down how fundraiser records are read and which links come out of them. Inputs go through
 * the real normalizers and link functions without mocks, from campaign references and saved goals
 * to automation, donor years and the chat reply. Many cases are damaged or hostile on purpose, and
 * their expected values show which fallback or limit applies.
 */
import { describe, expect, test } from 'vitest'
import { charityReply } from '../../chat/chat-feed/chat-command-fill.ts'
import { normalizeCharityAutomation } from './charity-automation.ts'
import { donationLinkOf, donationPages } from './charity-donation-link.ts'
import { type CharityGoal, normalizeCharityGoal } from './charity-goal.ts'
import { normalizeDonorScroller } from './donor-scroller.ts'
import { extraLifeTarget, safeExtraLifeUrl } from './extra-life-campaign.ts'

const goal = (kind: CharityGoal['kind'], reference = '', more: Partial<CharityGoal> = {}): CharityGoal => ({
  kind,
  reference,
  currency: 'USD',
  ...more,
})

test.each([
  ['https://extralife.donordrive.com/teams/73151', 'team', '73151'],
  ['https://www.extra-life.org/index.cfm?fuseaction=donorDrive.participant&participantID=42', 'participant', '42'],
  ['www.extra-life.org/participant/Creator-2026#top', 'participant', 'Creator-2026'],
  ['Creator-2026', 'participant', 'Creator-2026'],
])('the campaign of "%s" is found', (reference, kind, id) => {
  expect(extraLifeTarget(goal('participant', reference))).toEqual({ kind, id, key: `${kind}:${id.toLowerCase()}` })
})

// The sentence tells which step refuses. The first four fail on host, protocol or user name,
// "/about" names no campaign, and "%2Fsecret" decodes to "/secret", which the id pattern rejects.
// The last two don't look like links and go straight to that pattern.
test.each([
  ['https://example.com/participant/42?www.extra-life.org', /public Extra Life/],
  ['https://extra-life.org.example.com/participant/42', /public Extra Life/],
  ['http://www.extra-life.org/participant/42', /public Extra Life/],
  ['https://someone@www.extra-life.org/participant/42', /public Extra Life/],
  ['https://www.extra-life.org/about', /fundraising page link/],
  ['https://www.extra-life.org/participant/%2Fsecret', /page alias/],
  ['../../secret', /page alias/],
  ['', /page alias/],
])('"%s" is refused as a campaign', (reference, sentence) => {
  expect(() => extraLifeTarget(goal('participant', reference))).toThrow(sentence)
})

test('only links to pages of Extra Life’s own are shown', () => {
  const page = 'https://www.extra-life.org/participant/1'
  expect(safeExtraLifeUrl(page)).toBe(page)
  const others = [`${page}#x`, 'https://www.extra-life.org:444/', 'https://a@www.extra-life.org/', 'https://a.org/', 5]
  // The padded page is one character over the limit of 500 and otherwise valid, which makes six
  // refusals with the five above.
  expect([...others, page.padEnd(501, '1')].map(safeExtraLifeUrl)).toEqual(Array(6).fill(''))
})

describe('a saved fundraiser', () => {
  test('comes back as it was', () => {
    const display = { layout: 'team', showStats: true, message: 'Go team' } as const
    // Normalizing a record that is already in form must change nothing, as records pass through it
    // again and again.
    for (const kind of ['participant', 'tiltify', 'manual'] as const)
      expect(normalizeCharityGoal(goal(kind, 'x', { display }))).toEqual(goal(kind, 'x', { display }))
    expect(normalizeCharityGoal(null)).toBeUndefined()
  })

  test('loses what can’t be shown, and its hospital when it is no longer Extra Life’s', () => {
    const display = { layout: 'hospital', hospitalName: `\0${'a'.repeat(200)}`, artworkId: '../../secret' }
    const saved = normalizeCharityGoal({ kind: 'team', reference: 5, display })!
    // The number 5 becomes text, the control character goes, and 200 letters are cut to 140.
    expect(saved).toMatchObject({ reference: '5', display: { layout: 'hospital', hospitalName: 'a'.repeat(140) } })
    // The key itself must be gone, which `toMatchObject` wouldn't show.
    expect(saved.display).not.toHaveProperty('artworkId')
    // The hospital layout falls back once the kind is no longer participant or team.
    expect(normalizeCharityGoal({ ...saved, kind: 'manual' })?.display?.layout).toBe('progress')
  })
})

test('reminders and alerts stay within their bounds', () => {
  expect(normalizeCharityAutomation(undefined)).toEqual({
    reminder: { enabled: false, message: '', intervalMinutes: 20, platforms: [] },
    alert: { enabled: false, imageAssetId: '', soundAssetId: '', durationSeconds: 8 },
  })
  // Each value breaks one rule: 1 minute rises to 15, 99 seconds drop to 60, the unknown platform
  // and the repeated one fall out, and a sound flag of 1 isn't `true`.
  const { reminder, alert } = normalizeCharityAutomation({
    reminder: { message: `\0${'x'.repeat(400)}`, intervalMinutes: 1, platforms: ['twitch', 'icq', 'twitch'] },
    alert: { imageAssetId: '../secret.png', soundAssetId: 'a-b', durationSeconds: 99, videoSoundEnabled: 1 },
  })
  expect(reminder).toMatchObject({ message: 'x'.repeat(350), intervalMinutes: 15, platforms: ['twitch'] })
  expect(alert).toEqual({ enabled: false, imageAssetId: '', soundAssetId: 'a-b', durationSeconds: 60 })
})

test('donors are shown of a year that the fundraiser’s own clock says', () => {
  // In New York it is still 21:00 on 31 December 2026 at this moment.
  const newYear = Date.parse('2027-01-01T02:00:00Z')
  const of = (saved: object) => normalizeDonorScroller(saved, newYear)
  expect(of({})).toMatchObject({ yearMode: 'current', year: 2026, timezone: 'America/New_York', seconds: 8 })
  expect(of({ timezone: 'UTC' }).year).toBe(2027)
  // An unknown zone falls back to New York, and a year without a mode counts as selected.
  expect(of({ timezone: 'Nowhere/Else', year: 2024 })).toMatchObject({ yearMode: 'selected', year: 2024 })
  // 1999 lies before the first year allowed, so this year takes its place while the mode stays.
  expect(of({ yearMode: 'selected', year: 1999 })).toMatchObject({ yearMode: 'selected', year: 2026 })
  // Text isn't converted here, so '10' gives the usual 8, unlike the numbers of the automation.
  expect([2, 45, 4.5, '10'].map((seconds) => of({ seconds }).seconds)).toEqual([4, 30, 4.5, 8])
  expect(of({ template: ' \t ' }).template).toContain('{name}')
})

test('viewers are only sent to public donation pages', () => {
  const page = 'https://give.example/now?to=kids'
  const manual = (donationUrl: string) => donationLinkOf(goal('manual', '', { donationUrl }))
  expect(manual(page)).toBe(page)
  const refused = ['', 'javascript:alert(1)', 'http://give.example', 'https://a:b@give.example', 'https://localhost/x']
  const near = ['https://127.0.0.1/', 'https://192.168.1.5/', 'https://[::1]/', 'https://router.local/']
  expect([...refused, ...near].map(manual)).toEqual(Array(9).fill(''))
  expect(donationLinkOf(goal('participant', '123'))).toBe('https://www.extra-life.org/participant/123')
  expect(donationLinkOf(goal('tiltify', 'https://tiltify.com/@ann/run'))).toBe('https://tiltify.com/@ann/run')
  // A Tiltify fundraiser uses its reference alone, so the valid `donationUrl` doesn't stand in for
  // "ann".
  expect(donationLinkOf(goal('tiltify', 'ann', { donationUrl: page }))).toBe('')
})

// Each row carries a leftover from another kind of fundraiser or an unusable link. The second has
// only an old reference, so no link may be named.
test.each<[CharityGoal['kind'], reference: string, donationUrl: string, named: string | undefined]>([
  ['participant', '123', 'https://give.example/others', 'https://www.extra-life.org/participant/123'],
  ['manual', 'https://www.extra-life.org/participant/123', '', undefined],
  ['manual', 'https://www.extra-life.org/participant/123', 'https://give.example/ours', 'https://give.example/ours'],
  ['tiltify', 'https://tiltify.com/@ann/run', 'http://give.example', 'https://tiltify.com/@ann/run'],
])('"!charity" of a %s fundraiser leads to no earlier one', (kind, reference, donationUrl, named) => {
  const reply = charityReply('Game day', donationPages(goal(kind, reference, { donationUrl })))
  // Gives undefined both without a reply and for a reply without an https link.
  expect(reply?.match(/https:\S+/)?.[0]).toBe(named)
})
