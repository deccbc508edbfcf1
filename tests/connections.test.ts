/*
 * Plays one evening from signing in to the end of the session, with four platforms live at once.
 * The steps depend on their order: pairing comes before the chats, the greetings before the loss
 * of access, and the report after both, so that there is something in it to give away. The
 * greetings are counted again near the end to show that reconnecting a platform brings no line
 * twice.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

const platforms = ['twitch', 'youtube', 'kick', 'rumble'] as const
/**
 * Names in several scripts, so that the search of the report covers more than plain Latin letters.
 */
const viewers = { twitch: 'Ada', youtube: 'Łukasz', kick: 'Nneka', rumble: '山田' }

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
})
afterAll(() => app.close())

/**
 * The pattern has to match the whole label, and the label goes in unescaped, so it must hold no
 * special characters.
 */
const press = (label: string) => app.window.locator(`button:visible`, { hasText: new RegExp(`^${label}$`) }).click()

const eventually = <Value>(look: () => Value) => expect.poll(look, { timeout: 90_000 })

const lineOf = (platform: (typeof platforms)[number]) => `Hello from ${platform}`

/** The lines of the chat feed in which a viewer greets. */
async function greetings(): Promise<string[]> {
  const rows = await app.window.locator('#chatFeed').innerText()
  // Collects every occurrence, in the order of the platforms and not of the feed. A Kick line that
  // came twice gives two entries, and the comparison fails.
  return platforms.map(lineOf).flatMap((line) => rows.match(new RegExp(line, 'g')) ?? [])
}

test('an evening: every chat arrives once, lost access leads to its button, and the report gives nothing away', async () => {
  await app.openPage('connections')
  await press('Sign In and Connect This Computer')
  // Approval follows only once the button has handed something to the shell.
  await eventually(async () => (await app.shell.handed()).length).toBe(1)
  await app.hand({ do: 'pair', approve: true })
  for (const platform of platforms) await app.hand({ do: 'platform', platform, live: true })

  // A hiccup of the service at the start of the evening costs no chat.
  await app.hand({ do: 'fault', path: 'chat/enable', kind: 'answer', status: 503, times: platforms.length })
  await press('Start Dazivo Dirududov')
  await app.openPage('community')
  await eventually(() => app.window.locator('#chatReadersCard .state.good').count()).toBe(platforms.length)
  for (const platform of platforms) {
    await app.hand({ do: 'chat', platform, name: viewers[platform], text: lineOf(platform) })
  }
  const all = platforms.map(lineOf)
  await eventually(greetings).toEqual(all)

  await app.hand({ do: 'platform', platform: 'kick', authorization: 'revoked' })
  await app.openPage('live')
  await press('Repair')
  await press('Reconnect Kick')
  // The button has to lead to the right place in the hosted page, which shows in where the focus
  // is.
  await eventually(() => app.inHostedPage('document.activeElement.id')).toBe('refreshKick')
  await app.hand({ do: 'platform', platform: 'kick', authorization: 'ready' })
  await press('Refresh status')
  await app.window.locator('.platformRow', { hasText: 'Kick' }).locator('.state.good').first().waitFor()

  await press('Check connections')
  await press('Copy safe support report')
  await eventually(() => app.shell.clipboard()).toContain('kick: linked=yes; reader active=yes')
  const report = await app.shell.clipboard()
  const { creatorId, accountDisplayName } = (await app.window.evaluate('qivBridge.status()')) as Record<string, string>
  const record = await readFile(join(app.data, 'app', 'QIV Tavrin Bridge', 'bridge.json'), 'utf8')
  // The words of the greetings, the names and any address are searched for along with the
  // identifiers.
  const secrets = [
    creatorId,
    accountDisplayName,
    JSON.parse(record).desktopReaderId,
    'Hello',
    '://',
    'qivd_',
    ...Object.values(viewers),
  ]
  // An empty or absent value counts as a finding. Otherwise a renamed field would be searched for
  // as undefined and pass unnoticed.
  expect(secrets.filter((secret) => !secret || report.includes(secret))).toEqual([])
  expect(await greetings()).toEqual(all)

  await press('End Dazivo Dirududov')
  await app.window.locator('#streamSessionButton', { hasText: 'Start Dazivo Dirududov' }).waitFor()
})
