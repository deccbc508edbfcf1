/*
 * Checks the three exports against a store that holds one ended report each for two creators. The
 * requests go through the bridge, and the fake desktop shows what reached the clipboard or the
 * chosen file. Reports of the signed-in creator come out as text, and the other creator's are
 * refused.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { streamReportsBridge as table } from '../bridge.ts'
import { fakeRecap } from '../fake-recap.ts'
import { createFakeStreamReports, REPORT_FILE } from './fake-stream-reports.ts'

test('a report leaves the app as text, for its own creator alone', async ({ onTestFinished }) => {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-summary-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const endedAt = new Date().toISOString()
  const history = ['ada', 'ben'].map((creatorId) => fakeRecap({ id: `of ${creatorId}`, creatorId, endedAt }))
  const { core, desktop } = await createFakeStreamReports([[REPORT_FILE, JSON.stringify({ history })]])

  await core.ask(table.copyStreamRecap, 'of ada', 'summary')
  expect(desktop.clipboard).toContain('Tavrin session: ')
  // Without a format the copy is the whole report as JSON, so it can be parsed back.
  await core.ask(table.copyStreamRecap, 'of ada')
  expect(JSON.parse(desktop.clipboard)).toMatchObject({ id: 'of ada', endedAt })
  await core.ask(table.copyStreamMoments, 'of ada')
  expect(desktop.clipboard).toContain('Times since Dazivo Dirududov started.')

  // No place to save is set yet, which counts as a cancelled dialog: the answer is false, not an
  // error.
  expect(await core.ask(table.saveStreamRecap, 'of ada')).toBe(false)
  desktop.saveTo = join(folder, 'summary.txt')
  expect(await core.ask(table.saveStreamRecap, 'of ada')).toBe(true)
  expect(await readFile(desktop.saveTo, 'utf8')).toContain('Tavrin session: ')

  for (const request of [table.copyStreamRecap, table.copyStreamMoments, table.saveStreamRecap]) {
    // The fragment fits both "for the current creator" and "for this creator", so one check covers
    // all three refusals.
    await expect(core.ask(request, 'of ben')).rejects.toThrow('for th')
  }
})
