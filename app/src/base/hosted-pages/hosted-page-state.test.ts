import { describe, expect, test } from 'vitest'
import { HostedPageState } from './hosted-page-state.ts'

const origin = 'https://center.example'
const account = `${origin}/account`
const twitchStart = `${origin}/auth/twitch/start?creatorId=a`
const twitch = 'https://id.twitch.tv/oauth2/authorize?x=1'

function shown(url: string, status = 200): HostedPageState {
  const state = new HostedPageState(origin)
  state.start(url)
  state.commit(url, status)
  state.finish(url)
  return state
}

describe('HostedPageState', () => {
  test.each([
    [account, 200, true],
    [account, 404, false],
    [account, 500, false],
    ['https://center.example.net/account', 200, false],
  ])('%s answered with %i is ready: %s', (url, status, ready) => {
    expect(shown(url, status).ready(url)).toBe(ready)
  })

  test('only the page it is asked about is ready', () => {
    expect(shown(account).ready(`${origin}/dashboard/creators`)).toBe(false)
  })

  test('a sign-in that ends at its own provider may be shown, but is no page of ours', () => {
    const state = new HostedPageState(origin)
    state.start(twitchStart)
    state.start(twitch)
    state.commit(twitch, 200)
    state.finish(twitch)
    expect([state.ready(twitch), state.authorizationReady(twitch)]).toEqual([false, true])
  })

  test.each([
    ['through another origin', ['https://elsewhere.example/', twitch]],
    ['at another provider', ['https://accounts.google.com/signin']],
  ])('a sign-in that goes on %s is not expected', (_way, redirects) => {
    const state = new HostedPageState(origin)
    state.start(twitchStart)
    for (const url of redirects) state.start(url)
    const last = redirects.at(-1)!
    state.finish(last)
    expect(state.authorizationReady(last)).toBe(false)
  })

  test('a navigation that the browser took over leaves the page as it was', () => {
    const state = shown(account)
    state.start(twitchStart)
    expect(state.ready(account)).toBe(false)
    state.stop(account)
    expect(state.ready(account)).toBe(true)
  })

  test('a page that was replaced does not come back when loading stops', () => {
    const state = shown(account)
    state.start(`${origin}/signin`)
    state.commit(`${origin}/signin`, 200)
    state.stop(account)
    expect(state.ready(account)).toBe(false)
  })

  test('the failure of an older navigation leaves the page alone, a crash never does', () => {
    const state = shown(account)
    state.fail(`${origin}/terms`)
    expect(state.ready(account)).toBe(true)
    state.fail('')
    expect(state.ready(account)).toBe(false)
  })

  test('a page that finishes late does not pass for the one that was asked for meanwhile', () => {
    const dashboard = `${origin}/dashboard/creators`
    const state = new HostedPageState(origin)
    state.start(account)
    state.commit(account, 200)
    state.start(dashboard)
    state.finish(dashboard)
    expect(state.ready(dashboard)).toBe(false)
    state.commit(dashboard, 200)
    state.finish(dashboard)
    expect(state.ready(dashboard)).toBe(true)
  })

  test('a page that changes its own address stays ready', () => {
    const state = shown(account)
    state.move(`${account}#devices`)
    expect(state.ready(`${account}#devices`)).toBe(true)
  })

  test('a page that changes its own address while it loads is ready under the new one', () => {
    const state = new HostedPageState(origin)
    state.start(`${account}?from=browser`)
    state.commit(`${account}?from=browser`, 200)
    state.move(account)
    state.finish(account)
    expect(state.ready(account)).toBe(true)
  })
})
