import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { JsonFiles } from '../../app/src/base/core/main/index.ts'

const SAVES = 10_000

/** Asks for 10,000 saves in a row; answers how many were lost and how many files are left beside the one. */
export async function settingsSaves(): Promise<{ lost: number; strayFiles: number }> {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-bench-'))
  const path = join(folder, 'bridge.json')
  const files = new JsonFiles()
  const saves = Array.from({ length: SAVES }, (_, index) => files.write(path, { save: index + 1 }))
  const outcomes = await Promise.allSettled(saves)
  const { save } = JSON.parse(await readFile(path, 'utf8')) as { save: number }
  const strayFiles = (await readdir(folder)).length - 1
  await rm(folder, { recursive: true })
  return { lost: outcomes.filter(({ status }) => status === 'rejected').length + SAVES - save, strayFiles }
}

if (process.argv[1] === import.meta.filename) console.log(await settingsSaves())
