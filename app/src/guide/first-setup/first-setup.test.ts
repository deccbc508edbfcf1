/*
 * Runs the setup's plain functions on literal values, and SetupRecord on a small storage that is
 * backed by a map. The records made within one test share that map, so a second record reads what
 * the first one wrote, as after a restart. The map is replaced before each test, so no progress
 * passes from one test to the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../base/core/status.ts'
import { beginnerConnectionProgress, normalizeBeginnerPlatforms } from './beginner-platforms.ts'
import {
  type HeaderButtonStanding,
  headerSessionButtonHidden,
  homeGreeting,
  missionGuideSetupTarget,
  setupEssentialsMissing,
  setupFinishAction,
} from './first-run-setup.ts'
import { SetupRecord } from './setup-record.ts'

let kept: Map<string, string>
/**
 * The methods look up `kept` when they are called, so separate storages still share the current
 * map. A missing key gives null, as in the browser's Storage.
 */
const storage = () => ({
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => void kept.set(key, value),
  removeItem: (key: string) => void kept.delete(key),
})
const ann: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  creatorId: 'ann',
  connectedPlatforms: ['twitch'],
  lastHeartbeatAt: '2027-01-01T18:00:00.000Z',
}
/**
 * Ben inherits Ann's connected platform and heartbeat, so he counts as established too. The last
 * test relies on this.
 */
const ben: BridgeStatus = { ...ann, creatorId: 'ben' }

beforeEach(() => {
  kept = new Map()
})

test('platforms are kept once each, and count as connected together', () => {
  // The result is filtered from the presets and not from the input, so their order wins, the
  // second 'rumble' adds nothing and 'myspace' drops out.
  expect(normalizeBeginnerPlatforms(['rumble', 'twitch', 'rumble', 'myspace'])).toEqual(['twitch', 'rumble'])
  expect(normalizeBeginnerPlatforms('twitch')).toEqual([])
  expect(beginnerConnectionProgress(['twitch', 'rumble'], ['twitch'])).toEqual({
    ready: ['twitch'],
    missing: ['rumble'],
    complete: false,
  })
  // With nothing chosen nothing is missing either, so completeness also has to ask for a
  // selection.
  expect(beginnerConnectionProgress([], ['twitch']).complete).toBe(false)
})

test('what still keeps the setup from being finished is named in order', () => {
  const nothing = { paired: false, serverOnline: false, platformsConnected: false }
  // The first words are enough to show the order: account, platforms, service.
  expect(setupEssentialsMissing(nothing).map((words) => words.split(' ')[0])).toEqual(['connect', 'connect', 'wait'])
  const unchosen = { paired: true, serverOnline: true, platformsConnected: false }
  expect(setupEssentialsMissing(unchosen, false)).toEqual(['choose where you stream'])
  expect(setupFinishAction(false, false)).toEqual({ label: 'Finish later', completes: false })
  expect(setupFinishAction(false, true)).toEqual({ label: 'Finish setup', completes: true })
  expect(setupFinishAction(true, false)).toEqual({ label: 'Close review', completes: true })
})

test.each([
  ['New Creator', false, 'WELCOME, NEW CREATOR'],
  ['New Creator', true, 'WELCOME BACK, NEW CREATOR'],
  ['  ', false, 'WELCOME'],
  [undefined, true, 'YOUR CREATOR COMMAND CENTER'],
])('greets "%s", finished: %s', (name, complete, greeting) => {
  expect(homeGreeting(name, complete)).toBe(greeting)
})

/**
 * Each row below changes this paired, idle state on the 'command' route. So `homeSetupLead` hides
 * the button only in the row that also takes the pairing away.
 */
const quiet = { streamActive: false, paired: true, setupOpen: false, route: 'command', homeSetupLead: false }
test.each<[Partial<HeaderButtonStanding>, boolean]>([
  [{}, false],
  [{ setupOpen: true }, true],
  [{ setupOpen: true, streamActive: true }, false],
  [{ paired: false, route: 'connections' }, true],
  [{ paired: false, homeSetupLead: true }, true],
  [{ homeSetupLead: true }, false],
])('with %o the header’s button is hidden: %s', (change, hidden) => {
  expect(headerSessionButtonHidden({ ...quiet, ...change })).toBe(hidden)
})

test('the setup takes the place of the tours that look over it', () => {
  // Each pair holds the target before the setup is finished, then after.
  const target = (id: string) => [false, true].map((complete) => missionGuideSetupTarget(id, complete))
  expect([target('ready'), target('first-stream'), target('widgets')]).toEqual([
    ['wizard', 'tour'],
    ['wizard', 'tour'],
    ['tour', 'tour'],
  ])
})

test('each creator of a computer goes on where they stopped', () => {
  const record = new SetupRecord(storage())
  // The quiet status stays in the pending scope, Ann's is another one, and her second snapshot
  // changes nothing.
  expect([record.follow(quietStatus()), record.follow(ann), record.follow(ann)]).toEqual([false, true, false])
  record.openStep(2)
  record.finish(false)
  record.follow(ben)
  // Step and deferral are stored under the scope, so Ben starts at 0 although Ann stopped at 2.
  expect([record.step, record.deferred, record.complete]).toEqual([0, false, false])
  record.finish(true)
  const later = new SetupRecord(storage())
  later.follow(ann)
  expect([later.step, later.deferred, later.complete]).toEqual([2, true, false])
  later.finish(true)
  expect([later.deferred, later.complete]).toEqual([false, true])
})

test('another choice of platforms asks for the recommended setup anew, and leaves the sources', () => {
  const record = new SetupRecord(storage())
  // Deeds are stored without a scope, so they can be set before the record follows anyone.
  for (const deed of ['defaultsApplied', 'privateTestPassed', 'alertSourceAdded'] as const) record.setDone(deed, true)
  record.choosePlatforms(['tiktok', 'twitch'])
  expect(record.platforms).toEqual(['twitch', 'tiktok'])
  expect([record.done('defaultsApplied'), record.done('privateTestPassed')]).toEqual([false, false])
  expect(record.done('alertSourceAdded')).toBe(true)
})

test('an older release’s setup passes to the first creator who has streamed before', () => {
  kept.set('qiv-setup-complete', 'yes')
  const record = new SetupRecord(storage())
  const finished = (status: BridgeStatus) => {
    record.follow(status)
    return record.complete
  }
  const newcomer = { ...ann, creatorId: 'new', connectedPlatforms: [] }
  // The window opens before the service has said anything.
  const unknown = { ...ann, connectedPlatforms: [], lastHeartbeatAt: '' }
  // The order matters. The newcomer is marked as initialized without adopting. The snapshot
  // without a heartbeat leaves no mark, so Ann can still adopt with the next one. Ben is
  // established as well, but by then the owner is 'ann'.
  const seen = [quietStatus(), newcomer, unknown, ann, ben]
  expect(seen.map(finished)).toEqual([false, false, false, true, false])
})
