/*
 * Runs the switch list against a fake account and service, from the arrival of a list to what
 * features and the window then see. Lists come in through a check-in, through the window's bridge
 * or straight through applyWidgetModules, and all three end in the same merge. Most cases turn on
 * the revision and time of each switch, which decide whether an arriving entry replaces the held
 * one. The account, files and settings belong to one fake core, so a second WidgetModules on it
 * plays a restart.
 */
import { expect, test, vi } from 'vitest'
import { checkIn, createFakeAccount, refuse } from '../../account/main/fake-account.ts'
import { MODULE_IDS, type WidgetModulePreference } from '../../core/service-contract.ts'
import { featureSwitchesBridge } from '../bridge.ts'
import { startWidgetModules } from './widget-modules.ts'

/**
 * The moment at which every switch of the first list was set; later lists and events are measured
 * against it.
 */
const changedAt = '2026-05-01T20:00:00.000Z'
const allOn = MODULE_IDS.map((id): WidgetModulePreference => ({ id, enabled: true, revision: 'r1', changedAt }))
/** The list after this switch was pressed, so many minutes after the first ones. */
const switched = (id: string, enabled: boolean, minutes = 1, list = allOn) => {
  // One minute gives revision r1+1 and 20:11, two give r1+2 and 20:12, so the higher number wins a
  // merge. The ten on top keeps the minutes two digits wide, as the ISO form needs.
  const pressed = { enabled, revision: `r1+${minutes}`, changedAt: `2026-05-01T20:${10 + minutes}:00.000Z` }
  return list.map((module) => (module.id === id ? { ...module, ...pressed } : module))
}

async function paired() {
  const { core, account } = await createFakeAccount({ creatorId: 'ann' })
  return { core, account, modules: startWidgetModules(core, account) }
}

test('takes the switches of a check-in and goes on with them after a restart', async () => {
  const { core, account, modules } = await paired()
  // Before a first list a feature is neither on nor switched off: the one question falls back to
  // false, the other needs an entry that says so.
  expect(modules.moduleEnabledLocal('chat')).toBe(false)
  expect(modules.isSwitchedOff('chat')).toBe(false)
  await account.checkedIn.tell({
    scope: core.account.scope(),
    answer: { ...checkIn, modules: switched('chat', false) },
  })
  expect(modules.isSwitchedOff('chat')).toBe(true)
  expect(modules.moduleEnabledLocal('rewards')).toBe(true)
  expect(core.status.status().widgetModules).toHaveLength(MODULE_IDS.length)

  // The new instance starts with nothing in memory, so what it knows after restore comes from the
  // file that the first one wrote.
  const restarted = startWidgetModules(core, account)
  await restarted.restore()
  expect(restarted.isSwitchedOff('chat')).toBe(true)

  // A list equal to the one in force ends before listeners are told and before the file is
  // written.
  const written = core.files.writes
  await modules.applyWidgetModules('ann', switched('chat', false))
  expect(core.files.writes).toBe(written)
})

test('the window reads and changes switches only of the creator in force', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ann' })
  const asked: object[] = []
  const answer = (modules: WidgetModulePreference[]) => (request: object) => {
    asked.push(request)
    return { modules }
  }
  service['widget-modules'] = answer(allOn)
  startWidgetModules(core, account)
  const change = { creatorId: 'ann', id: 'chat', enabled: false, revision: 'r1' } as const
  expect(await core.ask(featureSwitchesBridge.widgetModules, 'ann')).toEqual(allOn)
  service['widget-modules'] = answer(switched('chat', false))
  expect(await core.ask(featureSwitchesBridge.setWidgetModule, change)).toEqual(switched('chat', false))
  // A reading sends nothing, and a change leaves out the creator: that id only serves the check
  // against the account in force.
  expect(asked).toEqual([{}, { id: 'chat', enabled: false, revision: 'r1' }])

  service['widget-modules'] = refuse(409, 'Module changed elsewhere.')
  await expect(core.ask(featureSwitchesBridge.setWidgetModule, change)).rejects.toThrow('Module changed elsewhere.')
  const reconnect = 'Reconnect your creator account.'
  // Ben is not the creator in force, so the question is refused before the service is asked.
  await expect(core.ask(featureSwitchesBridge.widgetModules, 'ben')).rejects.toThrow(reconnect)
  // The cast only gets the id past the types. At run time it is looked up in MODULE_IDS, and an id
  // not found there is refused.
  const unknown = { ...change, id: 'everything' as 'chat' }
  await expect(core.ask(featureSwitchesBridge.setWidgetModule, unknown)).rejects.toThrow(reconnect)
  expect(asked).toHaveLength(2)
})

test('belongs to the creator in force', async () => {
  const { core, modules } = await paired()
  await modules.applyWidgetModules('ann', allOn)
  // The held list is still Ann's. It isn't cleared, but the getter compares its owner with the
  // account and gives an empty list.
  await core.settings.replace({ ...core.settings.saved!, creatorId: 'ben' })
  expect(modules.moduleEnabledLocal('chat')).toBe(false)
  await modules.applyWidgetModules('ann', allOn)
  expect(modules.list).toEqual([])
  // The length is right, but one feature is named twice and the first not at all. Such a list is
  // refused as a whole, not taken in part.
  await modules.applyWidgetModules('ben', [...allOn.slice(1), allOn[1]])
  expect(modules.list).toEqual([])
  await modules.applyWidgetModules('ben', allOn)
  expect(modules.moduleEnabledLocal('rewards')).toBe(true)
})

test('a feature pauses what it counts before it is switched off, and a failing one holds up no switch', async () => {
  const { modules } = await paired()
  await modules.applyWidgetModules('ann', allOn)
  const told: string[] = []
  modules.changing.add(async ({ to }) => {
    // Gives up the turn once, so that the state read below is still the old one only if the switch
    // really waits for its listeners.
    await Promise.resolve()
    const wanted = to.find(({ id }) => id === 'subathon')
    told.push(`${modules.moduleEnabledLocal('subathon')} to ${wanted?.enabled}`)
    throw new Error('The timer could not be saved.')
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The second list arrives while the first is being told.
  await Promise.all([
    modules.applyWidgetModules('ann', switched('subathon', false)),
    modules.applyWidgetModules('ann', switched('subathon', true, 2)),
  ])
  // The second list is merged only after the first is in force, so it starts from false. Handled
  // side by side, both would have started from true.
  expect(told).toEqual(['true to false', 'false to true'])
  expect(modules.moduleEnabledLocal('subathon')).toBe(true)
})

test('an answer from before a press takes nothing back, but the copy of an earlier run counts for nothing', async () => {
  const { core, account, modules } = await paired()
  await modules.applyWidgetModules('ann', switched('poll', false))
  await modules.applyWidgetModules('ann', switched('poll', true, 2))
  // It was asked for before the second press, and tells of another switch that is news.
  await modules.applyWidgetModules('ann', switched('chat', false, 3, switched('poll', false)))
  // Poll is held from 20:12 and arrives from 20:11, so it stays on; chat arrives from 20:13
  // against 20:00 and goes off. The merge decides for each switch, not for the list.
  expect([modules.isSwitchedOff('poll'), modules.isSwitchedOff('chat')]).toEqual([false, true])

  const restarted = startWidgetModules(core, account)
  await restarted.restore()
  // A restored copy is not merged with the first list of the run, so even the older poll entry
  // from 20:11 is taken, and chat is on again as that list says.
  await restarted.applyWidgetModules('ann', switched('poll', false))
  expect([restarted.isSwitchedOff('poll'), restarted.isSwitchedOff('chat')]).toEqual([true, false])
})

test('fills in what an older service does not name and drops what a newer one adds', async () => {
  const { modules } = await paired()
  const withoutArcade = switched('chat', false).filter(({ id }) => id !== 'pointgames' && id !== 'crowdrace')
  // The unknown id is dropped, and the two absent games get their defaults, since all the other
  // features are named: pointgames on, crowdrace off.
  await modules.applyWidgetModules('ann', [...withoutArcade, { ...allOn[0], id: 'a game of tomorrow' }])
  const enabled = modules.list.filter((module) => module.enabled).map(({ id }) => id)
  expect(enabled).toContain('pointgames')
  expect(enabled).not.toContain('crowdrace')
  expect(enabled).not.toContain('chat')
})

// One second too early is refused, and the very moment of the switch counts as after it. An event
// without a time passes, while a text that is no date becomes NaN, which compares as false.
test.each([
  [Date.parse(changedAt) - 1000, false],
  [changedAt, true],
  [undefined, true],
  ['some day', false],
])('an event of %s that reaches the stream: %s', async (createdAt, allowed) => {
  const { modules } = await paired()
  await modules.applyWidgetModules('ann', allOn)
  expect(modules.moduleOutputAllowed('alerts', { createdAt })).toBe(allowed)
})
