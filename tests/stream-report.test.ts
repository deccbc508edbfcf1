/*
 * Plays two stretches of a made-up evening into a running app, kills the app between them and
 * checks that one report covers everything. Each helper that hands something in also adds it to a
 * tally, and the report is compared with that tally. Waiting is done by polling until the two
 * agree, since the app counts at its own pace. The order around the kill matters: the last event
 * must be on the disk first, because a killed app saves nothing on its way out.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { dice } from '../app/src/base/core/fake-dice.ts'
import type { StoredRecaps, StreamRecap } from '../app/src/evening/stream-reports/stream-recap.ts'
import { untilWorks } from '../packages/chromium-shell/src/until-works.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

const platforms = ['twitch', 'kick', 'youtube', 'rumble'] as const
const viewers = ['Ada', 'Ben', 'Caro', 'Dede', 'Emil']
const support = [
  { platform: 'twitch', kind: 'follow' },
  { platform: 'twitch', kind: 'giftsub', count: 3 },
  { platform: 'kick', kind: 'sub' },
  { platform: 'youtube', kind: 'superchat', cents: 500 },
  { platform: 'rumble', kind: 'rant', cents: 500 },
] as const

let app: RunningApp
beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  for (const platform of platforms) await app.hand({ do: 'platform', platform, linked: true, live: true, viewers: 12 })
  await app.window.evaluate('qivBridge.refreshHealth()')
})
afterAll(() => app.close())

/** What the script did, counted as the report should count it. */
const did = {
  totals: { chat: 0, question: 0, supporter: 0, raid: 0, moderation: 0 },
  chatByPlatform: {} as Record<string, number>,
  chatters: new Set<string>(),
}
/**
 * Messages that can still be removed, oldest first.
 */
const written: object[] = []
let removed: unknown
const roll = dice(18)
/**
 * Expects rolls from 0 up to but not including 1: with five names, 0.5 gives index 2, "Caro". A
 * roll of 1 would fall outside the list.
 */
const pick = <T>(choices: readonly T[]): T => choices[Math.floor(roll() * choices.length)]!

async function write(): Promise<void> {
  const [platform, name] = [pick(platforms), pick(viewers)]
  const asks = roll() < 0.2
  const text = asks ? 'Which game comes after this one?' : `Line no. ${did.totals.chat}.`
  const { id } = await app.hand({ do: 'chat', platform, name, text })
  did.totals.chat += 1
  if (asks) did.totals.question += 1
  did.chatByPlatform[platform] = (did.chatByPlatform[platform] ?? 0) + 1
  // The same name on two platforms counts as two chatters, so the platform is part of the entry.
  did.chatters.add(`${platform} ${name}`)
  written.push({ platform, messageId: id })
}

async function evening(): Promise<void> {
  for (let line = 0; line < 60; line += 1) {
    await write()
    if (line % 10 === 0) {
      await app.hand({ do: 'event', name: pick(viewers), ...pick(support) })
      did.totals.supporter += 1
    }
  }
  await app.hand({ do: 'event', platform: 'twitch', kind: 'raid', name: pick(viewers), count: 25 })
  did.totals.raid += 1
  await untilCounted()
  // A line that is removed before anybody has read it never comes.
  for (const line of written.splice(0).slice(0, 5)) removed = (await app.hand({ do: 'remove', ...line })).id
  did.totals.moderation += 5
  await untilCounted()
}

/** On a busy disk, what the report has heard is a moment on its way. */
async function untilWritten(reference: string): Promise<void> {
  const folder = join(app.data, 'app', 'QIV Tavrin Bridge')
  await untilWorks('The last event on the disk', async () => {
    const files = (await readdir(folder)).filter((name) => name.startsWith('stream-recaps'))
    const texts = await Promise.all(files.map((name) => readFile(join(folder, name), 'utf8')))
    // Undefined means "not yet" to the polling helper, so false is turned into it.
    return texts.some((text) => text.includes(reference)) || undefined
  })
}

const reports = () => app.window.evaluate<StoredRecaps>('qivBridge.streamRecaps()')
const sessionButton = () => app.window.locator('#streamSessionButton')

function figures({ totals, chatByPlatform, analytics }: StreamRecap) {
  // Picked out by name in the same order as in the tally, because the two are compared as JSON
  // text, where order counts.
  const { chat, question, supporter, raid, moderation } = totals
  const minutes = Object.values(analytics!.minutes).flatMap((minute) => Object.values(minute))
  // The counts per minute are kept apart from the totals; adding them up shows whether both tell
  // the same story.
  const sum = (what: 'chat' | 'support' | 'raid') => minutes.reduce((all, counts) => all + counts[what], 0)
  return {
    totals: { chat, question, supporter, raid, moderation },
    chatByPlatform,
    byMinute: [sum('chat'), sum('support'), sum('raid')],
    chatters: Object.values(analytics!.chatters).flat().length,
  }
}
const expected = () => ({
  totals: did.totals,
  chatByPlatform: did.chatByPlatform,
  byMinute: [did.totals.chat, did.totals.supporter, did.totals.raid],
  chatters: did.chatters.size,
})

async function startSession(): Promise<void> {
  await sessionButton().getByText('Start Dazivo Dirududov').click()
  await app.window.getByRole('button', { name: 'Full app ↗' }).click()
  // Lines are written only once all platforms are being read.
  await untilWorks('Every chat to be read', async () => {
    const { activePlatforms } = await app.window.evaluate<{ activePlatforms: string[] }>('qivBridge.status()')
    return activePlatforms.length === platforms.length || undefined
  })
}

async function untilCounted(): Promise<void> {
  await untilWorks('The report to agree', async () => {
    const { active } = await reports()
    // When the wait gives up, the full comparison runs once more, so that a failure shows which
    // figures differ.
    return (active && JSON.stringify(figures(active).totals) === JSON.stringify(did.totals)) || undefined
  }).catch(async () => expect(figures((await reports()).active!)).toEqual(expected()))
}

test('an evening ends in a report that agrees with it, although the app was killed in its middle', async () => {
  await startSession()
  await evening()
  // The id is noted before the kill, to prove later that the same report went on.
  const { active } = await reports()
  await untilWritten(String(removed))
  app.process.kill('SIGKILL')
  // Viewers go on while the app is gone.
  for (let line = 0; line < 10; line += 1) await write()
  await app.hand({ do: 'event', platform: 'kick', kind: 'sub', name: 'Ada' })
  did.totals.supporter += 1
  await app.restart()
  await startSession()
  await evening()

  await sessionButton().getByText('End Dazivo Dirududov').click()
  const ended = await untilWorks('The end of the report', async () => {
    const { history, active: open } = await reports()
    return open ? undefined : history
  })
  // Exactly one report may be in the history; a second would mean that the restart had split the
  // evening.
  expect(ended.map(({ id }) => id)).toEqual([active!.id])
  const recap = await app.window.evaluate<StreamRecap>(`qivBridge.streamRecap("${active!.id}")`)
  // The totals are 130 chat lines (60, 10 and 60), 13 support events (6, 1 and 6), 2 raids and 10
  // removals.
  expect(figures(recap)).toEqual(expected())
  expect(recap.platforms.toSorted()).toEqual([...platforms].sort())
  const { audience = [] } = recap.analytics!
  expect(
    audience.filter(({ status, viewers: watching }) => status === 'live' && watching === 12).length,
  ).toBeGreaterThan(3)
  // The report keeps figures, not the words that viewers wrote.
  expect(JSON.stringify(recap)).not.toMatch(/Which game|Line no/)
})
