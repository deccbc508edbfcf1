import { describe, expect, test, vi } from 'vitest'
import { wait } from '../core/wait.ts'
import { createTwitchBrowserHandoff, type HandoffContext, twitchBrowserTarget } from './twitch-browser-handoff.ts'

const origin = 'https://center.example'
const here: HandoffContext = { source: `${origin}/dashboard/creators`, creatorId: 'owned', controlCenter: true }
const long = 'x'.repeat(257)

describe('twitchBrowserTarget', () => {
  test.each([
    [
      '/auth/twitch/start?streamDetails=1&creatorId=owned&rewardRead=1&guildId=personal&next=/x',
      '/auth/twitch/start?guildId=personal&creatorId=owned&rewardRead=1&streamDetails=1',
    ],
    ['/auth/twitch/start?creatorId=owned&rewardRead=true', '/auth/twitch/start?guildId=&creatorId=owned'],
    [
      '/auth/kick/start?creatorId=+owned+&rewardRead=1&streamDetails=1',
      '/auth/kick/start?guildId=&creatorId=owned&streamDetails=1',
    ],
    ['/auth/youtube/start?creatorId=owned&streamDetails=1', '/auth/youtube/start?guildId=&creatorId=owned'],
    ['/signin?link=1&next=/x', '/account'],
  ])('writes %s anew', (asked, opened) => {
    expect(twitchBrowserTarget(origin + asked, origin, here)).toMatchObject({ url: origin + opened })
  })

  test.each([
    ['not an address', 'none'],
    ['https://elsewhere.example/auth/twitch/start?creatorId=owned', 'none'],
    [`${origin}/auth/tiktok/start?creatorId=owned`, 'none'],
    [`${origin}/signin?link=2`, 'none'],
    [`${origin}/auth/twitch/start?creatorId=other`, 'blocked'],
    [`${origin}/auth/twitch/start?creatorId=+`, 'blocked'],
    [`${origin}/auth/twitch/start?creatorId=owned&guildId=${long}`, 'blocked'],
    [`${origin}/auth/twitch/start?creatorId=owned#x`, 'blocked'],
    ['https://me:secret@center.example/auth/twitch/start?creatorId=owned', 'blocked'],
    [`${origin}/signin?link=1#x`, 'blocked'],
  ])('%s is %s', (asked, target) => {
    expect(twitchBrowserTarget(asked, origin, here)).toBe(target)
  })

  test.each([
    ['outside the control center', { ...here, controlCenter: false }],
    ['on a foreign page', { ...here, source: 'https://elsewhere.example/' }],
  ])('opens nothing for a click %s', (_case, context) => {
    for (const asked of ['/auth/twitch/start?creatorId=owned', '/signin?link=1']) {
      expect(twitchBrowserTarget(origin + asked, origin, context)).toBe('blocked')
    }
  })

  test('takes any creator of a bearable length while the computer has none', () => {
    const target = (creatorId: string) =>
      twitchBrowserTarget(`${origin}/auth/kick/start?creatorId=${creatorId}`, origin, { ...here, creatorId: '' })
    expect(target(long.slice(1))).toMatchObject({ name: 'Kick' })
    expect(target(long)).toBe('blocked')
  })
})

describe('createTwitchBrowserHandoff', () => {
  const start = `${origin}/auth/twitch/start?creatorId=owned`

  function handoff() {
    const event = { preventDefault: vi.fn() }
    const open = vi.fn(async (_url: string) => {})
    const status = vi.fn((_sentence: string) => {})
    const state = { now: 0, context: { ...here } }
    const take = createTwitchBrowserHandoff({
      origin,
      open,
      status,
      context: () => state.context,
      now: () => state.now,
    })
    return { event, open, status, state, go: (url: string) => take(event, url) }
  }
  const settle = () => vi.waitFor(() => wait(0))

  test('leaves other navigations untouched', () => {
    const { go, event } = handoff()
    expect(go(`${origin}/account`)).toBe(false)
    expect(event.preventDefault).not.toHaveBeenCalled()
  })

  test('opens the browser once for one click, and again a second later', async () => {
    const { go, event, open, status, state } = handoff()
    expect([go(start), go(start)]).toEqual([true, true])
    await settle()
    expect(event.preventDefault).toHaveBeenCalledTimes(2)
    expect(open).toHaveBeenCalledExactlyOnceWith(`${origin}/auth/twitch/start?guildId=&creatorId=owned`)
    expect(status.mock.lastCall?.[0]).toMatch(/^Complete Twitch permissions in your browser/)
    state.now = 999
    go(start)
    state.now = 1000
    go(start)
    await settle()
    expect(open).toHaveBeenCalledTimes(2)
  })

  test('opens nothing when the creator changed since the click', async () => {
    const { go, open, state } = handoff()
    go(start)
    state.context = { ...here, creatorId: 'other' }
    await settle()
    expect(open).not.toHaveBeenCalled()
  })

  test('a browser that did not open can be asked again at once', async () => {
    const { go, open, status } = handoff()
    open.mockRejectedValueOnce(new Error('no browser'))
    go(start)
    await settle()
    expect(status.mock.lastCall?.[0]).toMatch(/^Your browser could not open\./)
    go(start)
    await settle()
    expect(open).toHaveBeenCalledTimes(2)
  })

  test('a link for another creator is stopped and explained', () => {
    const { go, event, open, status } = handoff()
    expect(go(`${origin}/auth/kick/start?creatorId=other`)).toBe(true)
    expect(event.preventDefault).toHaveBeenCalledOnce()
    expect(open).not.toHaveBeenCalled()
    expect(status).toHaveBeenCalledWith(
      'Choose the creator connected to this computer before opening platform permissions.',
    )
  })
})
