/*
 * Checks how prepared plans are kept: unchanged projects give the same id, no more than four plans
 * stay, and a change of creator drops them. `scene` joins a real owner to a fake core, and its
 * `name` stands for an edit to the saved projects.
 */
import { expect, test } from 'vitest'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { startBroadcaster } from '../../shared/main/index.ts'
import { projectsWith } from '../fake-projects.ts'
import { BroadcastPlans } from './broadcast-plans.ts'

async function scene() {
  const core = await createFakeCore({ saved: { creatorId: 'creator' } })
  const changed = new Listeners<void>()
  const { owner } = startBroadcaster(core, { changed, sessionChanged: new Listeners() } as unknown as AccountSession)
  let name = 'Live'
  const plans = new BroadcastPlans({
    owner,
    async loadProjects() {
      const config = projectsWith()
      return { ...config, scenes: config.scenes.map((project) => ({ ...project, name })) }
    },
  })
  const prepare = (as = 'Live') => {
    // `prepare` reaches `loadProjects` before its first wait, so even a call that isn't awaited
    // reads the name set here.
    name = as
    return plans.prepare({ mode: 'landscape', sceneIds: ['live'] })
  }
  const changeCreator = async () => {
    await core.settings.change({ creatorId: 'other' })
    await changed.tell()
  }
  return { plans, prepare, changeCreator }
}

test('the same projects come to the same plan, an edit to another one, and the oldest makes room', async () => {
  const { plans, prepare } = await scene()
  const first = await prepare()
  expect((await prepare()).id).toBe(first.id)
  // Together with 'Live' these make five plans, one more than are kept, so the first goes.
  for (const name of ['Two', 'Three', 'Four', 'Five']) await prepare(name)
  expect(plans.list.map(({ scenes }) => scenes[0]!.name)).toEqual(['Two', 'Three', 'Four', 'Five'])
  expect(() => plans.get(first.id)).toThrow('Prepare saved scenes')
})

test('a plan belongs to one creator, also one that was still being made', async () => {
  const { plans, prepare, changeCreator } = await scene()
  const { id } = await prepare()
  // Not awaited, so the creator changes after loading has begun, and the check behind it throws.
  const late = prepare()
  await changeCreator()
  await expect(late).rejects.toThrow('Creator changed while loading scenes.')
  expect(() => plans.get(id)).toThrow('Prepare saved scenes')
})
