import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { must } from './check.ts'
import { releaseFaults } from './check-release.ts'
import { packApp } from './pack-app.ts'

/**
 * Packs the app as a release does, with a small program in Electron's place, and says what of the result could not be
 * released: `npm run build`, `npm run script build-native.ts`, then `npm run script try-packing.ts`. On Debian it needs
 * the package g++-mingw-w64-x86-64.
 */

const sources = join(import.meta.dirname, 'try-packing')
const work = await mkdtemp(join(tmpdir(), 'qiv-packing-'))
const electron = join(work, 'electron')

try {
  await mkdir(join(electron, 'resources'), { recursive: true })
  const resource = join(work, 'version.o')
  await must('x86_64-w64-mingw32-windres', join(sources, 'electron.rc'), resource)
  const program = join(electron, 'electron.exe')
  await must('x86_64-w64-mingw32-g++', '-static', '-s', '-o', program, join(sources, 'electron.cpp'), resource)
  for (const name of ['LICENSE', 'LICENSES.chromium.html']) await writeFile(join(electron, name), name)
  const places = [`-c.electronDist=${electron}`, `-c.directories.output=${work}`]
  if (!(await packApp('--win', '--dir', '-c.win.signAndEditExecutable=false', ...places))) process.exit(1)
  const faults = await releaseFaults(join(work, 'win-unpacked'))
  console.log(faults.join('\n') || 'Nothing speaks against a release.')
} finally {
  await rm(work, { recursive: true, force: true })
}
