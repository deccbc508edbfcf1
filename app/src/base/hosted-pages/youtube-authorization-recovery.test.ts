/*
 * Checks when reading YouTube chat may start again after the creator has renewed a lost
 * authorization. One function decides by comparing a snapshot from before with one from after; the
 * recovery object also remembers a loss between snapshots, for when both already carry the new
 * grant. The time is passed in as `now`, so no clock has to be faked.
 */
import { describe, expect, test } from 'vitest'
import { quietStatus } from '../core/status.ts'
import {
  createYouTubeAuthorizationRecovery,
  resumeYouTubeAfterAuthorization,
  type YouTubeSnapshot,
} from './youtube-authorization-recovery.ts'

const now = Date.parse('2030-01-01T12:00:00.000Z')
/**
 * One second before `now`, while the renewed grant lasts an hour beyond it.
 */
const expired = '2030-01-01T11:59:59.000Z'
const renewed = '2030-01-01T13:00:00.000Z'

interface Story {
  creatorId?: string
  paired?: boolean
  state?: 'reconnecting' | 'off'
  detail?: string
  authorization?: 'ready' | 'reconnect_needed'
  expires?: string | undefined
  active?: boolean
}

/**
 * Without a story this is the lost state: creator `one`, paired, the reader reconnecting and the
 * grant expired. Cases name just what differs. An `expires` of undefined falls back to the expired
 * time too.
 */
function snapshot(story: Story = {}): YouTubeSnapshot {
  const { state = 'reconnecting', detail = 'Reconnect YouTube in Connection Center.', expires = expired } = story
  return {
    ...quietStatus(),
    creatorId: story.creatorId ?? 'one',
    paired: story.paired ?? true,
    activePlatforms: story.active ? ['youtube'] : [],
    readerHealth: { youtube: { state, detail, lastMessageAt: '' } },
    platformHealth: { youtube: { authorization: story.authorization ?? 'ready', authorizationExpiresAt: expires } },
  }
}

const back = snapshot({ expires: renewed })

describe('resumeYouTubeAfterAuthorization', () => {
  // The columns are the state before, the state after and whether reading resumes. A grant must be
  // new and still valid: 11:59:59.500 is later than the old expiry but half a second before `now`,
  // so it doesn't count.
  test.each<[string, Story, Story, boolean]>([
    ['a renewed grant', {}, { expires: renewed }, true],
    [
      'a vague failure with a grant that was known to be lost',
      { detail: 'Service request failed', authorization: 'reconnect_needed' },
      { expires: renewed },
      true,
    ],
    ['the same grant', {}, {}, false],
    ['a quota failure', { detail: 'Service quota exhausted' }, { expires: renewed }, false],
    ['a reader that was switched off', { state: 'off' }, { expires: renewed }, false],
    ['another creator', {}, { expires: renewed, creatorId: 'two' }, false],
    ['a reader that runs again', {}, { expires: renewed, active: true }, false],
    ['a grant that is lost again', {}, { expires: renewed, authorization: 'reconnect_needed' }, false],
    ['a new grant that is over already', {}, { expires: '2030-01-01T11:59:59.500Z' }, false],
    ['a time that is none', {}, { expires: 'soon' }, false],
  ])('%s', (_case, before, after, resumes) => {
    expect(resumeYouTubeAfterAuthorization(snapshot(before), snapshot(after), true, now)).toBe(resumes)
  })

  test('not when nobody wants chat to be read', () => {
    expect(resumeYouTubeAfterAuthorization(snapshot(), back, false, now)).toBe(false)
  })
})

describe('createYouTubeAuthorizationRecovery', () => {
  // Both arguments are the same renewed snapshot, so comparing them finds no change; the yes comes
  // from the loss observed earlier. It is given once, and the second call answers no.
  test('a snapshot that already carries the new grant does not hide that there was an old one', () => {
    const recovery = createYouTubeAuthorizationRecovery()
    recovery.observe(snapshot(), true)
    recovery.observe(back, true)
    expect(recovery.shouldResume(back, back, true, now)).toBe(true)
    expect(recovery.shouldResume(back, back, true, now)).toBe(false)
  })

  // The snapshot in between wipes the remembered loss, so the question that was answered with yes
  // above now gets a no.
  test.each<[string, Story]>([
    ['switched the reader off', { state: 'off' }],
    ['signed out', { paired: false }],
    ['changed', { creatorId: 'two' }],
  ])('forgets the lost grant once the creator %s', (_case, between) => {
    const recovery = createYouTubeAuthorizationRecovery()
    recovery.observe(snapshot(), true)
    recovery.observe(snapshot(between), true)
    expect(recovery.shouldResume(back, back, true, now)).toBe(false)
  })
})
