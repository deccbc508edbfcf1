import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { openTestCenter } from '@qiv/control-center/testing'
import { expect, test, vi } from 'vitest'
import { bridgeTable as asks } from '../../../bridge-tables.ts'
import { MemoryFiles } from '../../core/main/fake-core.ts'
import { openEvening } from './fake-evening.ts'

/** Written by older commits of this repository. Never change them: creators have such files on their computers. */
const folder = join(import.meta.dirname, '../../../../../tests/earlier-versions')

/** What the creator had typed wherever they could. */
const TYPED = 'Zerafine'

test.each(await readdir(folder))('reads what was saved in %s', async (name) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const saved = JSON.parse(await readFile(join(folder, name), 'utf8')) as {
    creatorId: string
    files: Record<string, string>
  }
  const { creatorId } = saved
  const files = new MemoryFiles()
  for (const [path, body] of Object.entries(saved.files)) files.texts.set(`/data/${path}`, body)
  const before = JSON.parse(saved.files['bridge.json']!)
  const center = await openTestCenter()
  const { core } = await openEvening(center, { files })
  try {
    expect(core.settings.saved).toMatchObject(before)
    expect((await core.ask(asks.localAlertConfig)).rules).toMatchObject([{ detail: TYPED }, { detail: TYPED }])
    const { creatorLabel, scenes } = await core.ask(asks.overlayStudioConfig, creatorId)
    expect(creatorLabel).toBe(TYPED)
    // It has its place from now on, though none stood in the file.
    const pause = scenes.find(({ id }) => id === 'brb')!.formatLayouts.landscape
    expect(pause.widgets.find(({ id }) => id === 'creator')).toMatchObject({ xPercent: 50 })
    expect((await core.ask(asks.subscriptionGoalStatus, creatorId)).state).toMatchObject({ label: TYPED, target: 5 })
    expect(JSON.stringify(await core.ask(asks.goalSetStatus, creatorId))).toContain(TYPED)
    // It ran when the app ended, and must not have run on without anybody counting.
    const { state } = await core.ask(asks.subathonStatus, creatorId)
    expect(state).toMatchObject({ mode: 'paused', recoveryRequired: true, session: 1 })
    expect([...files.texts.keys()].filter((path) => path.includes('unreadable'))).toEqual([])
  } finally {
    core.quit.end()
    await center.close()
  }
})
