/*
 * Starts the main side of speech with a fake account and hand-fed listeners, then tells it news as
 * heartbeat, chat and alerts would. What comes out is read in two places: skips pushed over the
 * bridge, and the pause time in the status.
 */
import { expect, test } from 'vitest'
import { createFakeAccount } from '../../../base/account/main/fake-account.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { TeamControlNews } from '../../../chat/chat-readers/main/index.ts'
import { speechBridge } from '../bridge.ts'
import { startSpeech } from './index.ts'

async function start() {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  const chat = { teamControl: new Listeners<TeamControlNews>() }
  const alerts = { teamControl: new Listeners<TeamControlNews>() }
  startSpeech(fake.core, fake.account, chat, alerts)
  return {
    ...fake,
    chat,
    alerts,
    // Counts the pushes so far, so a test can ask again after each answer.
    skips: () => fake.core.valuesOf(speechBridge.onTeamSkipSpeech).length,
    pausedUntil: () => fake.core.status.status().teamSpeechPausedUntil,
  }
}

test('a moderator’s skip is heard once, whichever answer brings it first', async () => {
  const { account, service, chat, alerts, skips } = await start()
  const control = (speechSkip: number) => ({ teamControl: { speechSkip }, creatorId: 'ada' })
  service['/api/bridge/heartbeat'] = () => ({ teamControl: { speechSkip: 7 } })
  await account.heartbeat()
  // The first number heard, 7, is only where counting starts; a skip made before that isn't
  // carried out now.
  expect(skips()).toBe(0)
  await chat.teamControl.tell(control(8))
  await alerts.teamControl.tell(control(8))
  // The heartbeat still answers 7, which is behind the 8 already heard and causes no second skip.
  await account.heartbeat()
  expect(skips()).toBe(1)
})

test('the status says how long moderators paused the reading of chat, until the creator signs out', async () => {
  const { core, account, alerts, pausedUntil } = await start()
  const until = Date.now() + 60_000
  await alerts.teamControl.tell({ teamControl: { speechPausedUntil: until, version: 3 }, creatorId: 'ada' })
  expect(pausedUntil()).toBe(until)
  expect(core.pushed.length).toBeGreaterThan(0)
  // An empty `to` means nobody is signed in, which makes startSpeech reset the control.
  await account.changed.tell({ from: 'ada', to: '' })
  expect(pausedUntil()).toBe(0)
})
