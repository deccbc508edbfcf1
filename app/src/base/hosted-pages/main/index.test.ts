import type { Session, WebContents } from 'electron'
import { describe, expect, test, vi } from 'vitest'
import { Listeners } from '../../core/listeners.ts'
import { createFakeCore } from '../../core/main/fake-core.ts'
import type { PlatformId } from '../../core/platforms.ts'
import { hostedPagesBridge } from '../bridge.ts'
import { prepareHostedPages } from './index.ts'

const center = 'https://control.test'

interface Permissions {
  check(contents: unknown, permission: string, asking: string, details: object): boolean
  request(contents: unknown, permission: string, answer: (granted: boolean) => void, details: object): void
}

async function start({ paired = true, address = `${center}/dashboard/creators` } = {}) {
  const core = await createFakeCore({ saved: { creatorId: 'owned' } })
  core.status.provide({ paired: () => paired, creatorId: () => 'owned' })
  const permissions = {} as Permissions
  const partition = {
    setPermissionCheckHandler: (check: Permissions['check']) => Object.assign(permissions, { check }),
    setPermissionRequestHandler: (request: Permissions['request']) => Object.assign(permissions, { request }),
    on() {},
  } as unknown as Session
  Object.assign(core.desktop, { session: { fromPartition: () => partition } })
  const page = { session: partition, getURL: () => address } as unknown as WebContents
  const hosted = prepareHostedPages(core)
  const rules = hosted.rules(page)

  /** Answers whether the page stays where it is. */
  async function follow(link: string): Promise<boolean> {
    const preventDefault = vi.fn()
    rules.some((rule) => rule({ preventDefault }, center + link))
    await Promise.resolve()
    return preventDefault.mock.calls.length === 1
  }
  return { core, hosted, page, permissions, follow, actions: () => core.valuesOf(hostedPagesBridge.onHostedPageAction) }
}

describe('a navigation of a hosted page', () => {
  const twitch = '/auth/twitch/start?creatorId=owned&guildId=personal'

  test('for platform permissions goes on in the browser', async () => {
    const { core, follow, actions } = await start()
    expect(await follow(twitch)).toBe(true)
    expect(core.opened).toEqual([`${center}/auth/twitch/start?guildId=personal&creatorId=owned`])
    expect(core.status.detail).toMatch(/^Complete Twitch permissions/)
    expect(actions()).toEqual([])
  })

  test('for platform permissions asks for them until the platform has them', async () => {
    const { core, hosted, follow } = await start()
    const granted = new Listeners<PlatformId>()
    hosted.start({ granted })
    await follow(twitch)
    core.status.say('The voice is ready.')
    await granted.tell('kick')
    expect(core.status.status().browserTask).toMatch(/^Complete Twitch permissions/)
    await granted.tell('twitch')
    expect(core.status.status()).toMatchObject({ browserTask: '', detail: 'Twitch is connected.' })
    await follow('/signin?link=1')
    expect(core.status.status().browserTask).toMatch(/^Your account opened in your browser/)
    await core.settings.replace({ ...core.settings.saved! })
    expect(core.status.status().browserTask).toBe('')
  })

  test('for platform permissions connects the computer first', async () => {
    const { core, follow, actions } = await start({ paired: false })
    expect(await follow(twitch)).toBe(true)
    expect(core.opened).toEqual([])
    expect(actions()).toEqual([{ kind: 'connect-account' }])
  })

  test('that the guide made for the window never loads', async () => {
    const { follow, actions } = await start()
    expect(await follow('/workspace/setup?desktopRead=1&creatorId=owned')).toBe(true)
    expect(actions()).toEqual([{ kind: 'read' }])
  })

  test('to another page, or in another partition, is left alone', async () => {
    const { page, follow, actions } = await start({ paired: false })
    expect(await follow('/account')).toBe(false)
    Object.assign(page, { session: {} })
    expect(await follow('/auth/google/start')).toBe(false)
    expect(actions()).toEqual([])
  })
})

test.each([
  [center, 'media', true],
  [center, 'media', false, 'video'],
  [center, 'clipboard-sanitized-write', true],
  [center, 'loopback-network', true],
  [center, 'geolocation', false],
  ['https://id.twitch.tv', 'loopback-network', false],
  ['https://id.twitch.tv', 'media', false],
  ['https://control.test.example', 'media', false],
  ['', 'media', false],
])('%s may use "%s": %s', async (asking, permission, granted, media = 'audio') => {
  const { hosted, permissions } = await start()
  hosted.start({ granted: new Listeners() })
  const answer = vi.fn()
  permissions.request(null, permission, answer, { requestingUrl: asking && `${asking}/page`, mediaTypes: [media] })
  expect(permissions.check(null, permission, asking, { mediaType: media })).toBe(granted)
  expect(answer).toHaveBeenCalledExactlyOnceWith(granted)
})
