import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { releasedPrograms } from './build-native.ts'
import { root } from './bundles.ts'
import { must } from './check.ts'
import { releaseFaults } from './check-release.ts'
import { packApp } from './pack-app.ts'
import { describeRuntime, neededRuntimeFiles } from './package-broadcast-runtime.ts'

/**
 * Packs and signs the app as a release does, with small files in place of Electron, the broadcast's encoder and a
 * signature, and says what of the result could not be released: `QIV_API_BASE=https://tavrin.example npm run build`,
 * `npm run script build-native.ts`, then `npm run script try-packing.ts`. On Debian it needs the package
 * g++-mingw-w64-x86-64.
 */

const sources = join(import.meta.dirname, 'try-packing')
const work = await mkdtemp(join(tmpdir(), 'qiv-packing-'))
const electron = join(work, 'electron')
const runtime = join(work, 'runtime')
/** Changes a program as a signature does. */
const SIGNATURE = 'signed'
const SIGNER = `import { appendFile } from 'node:fs/promises'\nexport default ({ path }) => appendFile(path, '${SIGNATURE}')`

/** The app's picture as Windows wants it: the packer would fetch a tool to make it. */
async function writeIcon(file: string): Promise<void> {
  const picture = await readFile(join(root, 'app', 'dist', 'assets', 'qiv-logo.png'))
  const head = Buffer.alloc(22)
  for (const [place, value] of [1, 1, 0, 0, 1, 32].entries()) head.writeUInt16LE(value, 2 + place * 2)
  head.writeUInt32LE(picture.length, 14)
  head.writeUInt32LE(head.length, 18)
  await writeFile(file, Buffer.concat([head, picture]))
}

async function unsigned(folder: string): Promise<string[]> {
  const programs = ['QIV Tavrin.exe', ...releasedPrograms.map((name) => join('resources', 'programs', name))]
  const contents = await Promise.all(programs.map((name) => readFile(join(folder, name), 'latin1')))
  return programs.filter((_, place) => !contents[place]!.endsWith(SIGNATURE)).map((name) => `${name} isn't signed`)
}

try {
  await mkdir(join(electron, 'resources'), { recursive: true })
  const resource = join(work, 'version.o')
  await must('x86_64-w64-mingw32-windres', join(sources, 'electron.rc'), resource)
  const program = join(electron, 'electron.exe')
  await must('x86_64-w64-mingw32-g++', '-static', '-s', '-o', program, join(sources, 'electron.cpp'), resource)
  for (const name of ['LICENSE', 'LICENSES.chromium.html']) await writeFile(join(electron, name), name)
  await mkdir(runtime)
  for (const name of neededRuntimeFiles) await writeFile(join(runtime, name), name)
  const address = 'https://builds.example'
  await describeRuntime(runtime, { archive: program, address, build: address, revision: '0123456789' })
  const icon = join(work, 'icon.ico')
  await writeIcon(icon)
  const places = [`-c.electronDist=${electron}`, `-c.directories.output=${work}`, `-c.win.icon=${icon}`]
  const encoder = [`-c.extraResources.from=${runtime}`, '-c.extraResources.to=broadcast-runtime']
  const signer = join(work, 'signer.mjs')
  await writeFile(signer, SIGNER)
  if (!(await packApp('--win', '--dir', `-c.win.signtoolOptions.sign=${signer}`, ...encoder, ...places)))
    throw new Error('The app could not be packed.')
  const packed = join(work, 'win-unpacked')
  const faults = [...(await releaseFaults(packed)), ...(await unsigned(packed))]
  console.log(faults.join('\n') || 'Nothing speaks against a release.')
} finally {
  await rm(work, { recursive: true, force: true })
}
