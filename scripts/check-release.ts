/*
 * Collects the faults of a packed app as plain sentences, so that one run shows them together and
 * doesn't stop at the first. releaseFaults opens the archive, then joins the lists of the smaller
 * checks: the archive's files, the licence texts, the program's fuses, the helper programs and the
 * broadcast's encoder. An empty list means that nothing was found. Started as a script, it prints
 * the faults and exits with 1 if there are some.
 */
import { existsSync } from 'node:fs'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { releasedPrograms } from './build-native.ts'
import { packedRuntimeFaults } from './package-broadcast-runtime.ts'
import { PackedArchive } from './packed-archive.ts'

/** Looks over a packed app for Windows, before an installer is made of it: `npm run script check-release.ts FOLDER`. */

const NEEDED = [
  'main.js',
  'bridge.cjs',
  'renderer.js',
  'window-features.js',
  'renderer.css',
  'index.html',
  'LICENSE.txt',
]
const BESIDE = ['LICENSE.txt', 'LICENSES-OF-OTHERS.txt', 'LICENSE.electron.txt', 'LICENSES.chromium.html']
/** The reader of TikTok's LIVE page, which is loaded from there. */
const READER = ['session-adapter.mjs', 'tiktok-page-preload.cjs']
/**
 * The first pattern works the other way round from the rest: it matches a name that starts with
 * neither dist/ nor node_modules/ and isn't package.json itself. So a stray notes.txt at the top
 * counts as foreign, and so does what lies in dist/tiktok-direct/.
 */
const FOREIGN: readonly RegExp[] = [
  /^(?!dist\/|node_modules\/|package\.json$)|^dist\/tiktok-direct\//,
  // Sources, tests and what stands in for others in development.
  /\.(?:map|ts)$|\.test\.|chromium-shell|control-center|espeak-ng\.js/,
  // The voice's packages for browsers and other systems.
  /onnxruntime-web\/|onnxruntime-node\/bin\/.*\/(?:darwin|linux|arm64)\/|@img\/sharp-.*(?:darwin|linux|arm64)/,
]

/** Electron's program says after these words, and two bytes, how its fuses are set. */
const FUSES = 'dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX'
/**
 * The order of these keys is data: the first key belongs to the first fuse byte, the second to the
 * next, and so on. A key that is moved or left out shifts the ones after it. A fuse set to
 * undefined keeps its place but isn't compared.
 */
const FUSE_NAMES = {
  RunAsNode: '0',
  EnableCookieEncryption: '1',
  EnableNodeOptionsEnvironmentVariable: '0',
  EnableNodeCliInspectArguments: '0',
  EnableEmbeddedAsarIntegrityValidation: '1',
  OnlyLoadAppFromAsar: '1',
  LoadBrowserProcessSpecificV8Snapshot: undefined,
  GrantFileProtocolExtraPrivileges: '0',
}

function archiveFaults(archive: PackedArchive): string[] {
  const { names } = archive
  const missing = NEEDED.map((name) => `dist/${name}`).filter((name) => !names.includes(name))
  const foreign = names.filter((name) => FOREIGN.some((pattern) => pattern.test(name)))
  const scripts = names.filter((name) => /^dist\/[^/]+\.js$/.test(name))
  // The address is recognised by the text of the built scripts directly in dist/, so a change in
  // how that expression is written or bundled makes this check fail too.
  const hasService = scripts.some((name) => /= installed \? "https:/.test(archive.text(name)))
  return [
    ...missing.map((name) => `${name} is missing`),
    ...foreign.map((name) => `${name} doesn't belong into a release`),
    ...(hasService ? [] : ['the app was built without the address of its control center (QIV_API_BASE)']),
  ]
}

/** Every package in the archive needs its licence in the text that goes along. */
function licenceFaults(archive: PackedArchive, licences: string): string[] {
  // Takes the package.json at the root of a package, scoped or nested ones included, but not one
  // deeper inside, such as node_modules/a/dist/package.json.
  return archive.names
    .filter((name) => /node_modules\/(?:@[^/]+\/)?[^/]+\/package\.json$/.test(name))
    .flatMap((name) => {
      // JSON.parse would throw on an empty text, so such an entry is passed over.
      const described = archive.text(name)
      if (!described) return []
      const { name: one, version } = JSON.parse(described)
      // The line break at the end matters: without it, version 1.2.1 would be found in a line that
      // names 1.2.10.
      return licences.includes(`${one} ${version}\n`) ? [] : [`the licence of ${one} ${version} is missing`]
    })
}

function fuseFaults(program: Buffer): string[] {
  const place = program.indexOf(FUSES)
  if (place === -1) return ["the program isn't Electron's"]
  const from = place + FUSES.length + 2
  // Latin-1 gives one character for each byte, so the index in this string is the number of the
  // fuse. If the program ends too early, the character is undefined and a wanted fuse is reported.
  const set = program.toString('latin1', from, from + Object.keys(FUSE_NAMES).length)
  return Object.entries(FUSE_NAMES).flatMap(([name, wanted], index) =>
    wanted === undefined || set[index] === wanted ? [] : [`Electron's fuse ${name} is set wrongly`],
  )
}

async function helperFaults(folder: string): Promise<string[]> {
  // A folder that can't be read counts as empty, and each released program is then reported as
  // missing.
  const found: string[] = await readdir(folder).catch(() => [])
  return [
    ...releasedPrograms.filter((name) => !found.includes(name)).map((name) => `programs/${name} is missing`),
    ...found.filter((name) => !releasedPrograms.includes(name)).map((name) => `programs/${name} isn't released`),
  ]
}

/**
 * Missing licence texts, helpers or encoder become faults in the list. A program file that can't
 * be read rejects instead, and no list comes back.
 */
export async function releaseFaults(folder: string): Promise<string[]> {
  const resources = join(folder, 'resources')
  const archive = await PackedArchive.open(join(resources, 'app.asar'))
  const licences = await readFile(join(folder, 'LICENSES-OF-OTHERS.txt'), 'utf8').catch(() => '')
  const runtime = join(resources, 'broadcast-runtime')
  return [
    ...archiveFaults(archive),
    ...BESIDE.filter((name) => !existsSync(join(folder, name))).map((name) => `${name} is missing`),
    ...READER.map((name) => join('tiktok-direct', name))
      .filter((name) => !existsSync(join(resources, name)))
      .map((name) => `${name} is missing`),
    ...licenceFaults(archive, licences),
    ...fuseFaults(await readFile(join(folder, 'QIV Tavrin.exe'))),
    ...(await helperFaults(join(resources, 'programs'))),
    ...(await packedRuntimeFaults(runtime).catch(() => ['the encoder of the broadcast is missing'])),
  ]
}

if (process.argv[1] === import.meta.filename) {
  const folder = process.argv[2]
  if (!folder) throw new Error('Name the folder of the packed app.')
  const faults = await releaseFaults(folder)
  for (const fault of faults) console.error(fault)
  process.exit(faults.length === 0 ? 0 : 1)
}
