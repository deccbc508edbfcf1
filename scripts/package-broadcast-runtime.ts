import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { sha256File } from '../app/src/base/core/main/index.ts'
import { isRecord } from '../app/src/base/core/normalize.ts'
import { root } from './bundles.ts'

/**
 * Describes the encoder that ships with a release:
 * `node scripts/package-broadcast-runtime.ts ARCHIVE ITS-ADDRESS ADDRESS-OF-ITS-BUILD FFMPEG-REVISION`. Unpack the archive's
 * programs and libraries into `app/native/windows/broadcast-runtime` before, beside the two licences. The digest that this
 * prints belongs into `approvedEncoderArchive`.
 */

const MANIFEST = 'manifest.json'
const NOTICE = 'SOURCE-NOTICE.txt'
export const neededRuntimeFiles = ['ffmpeg.exe', 'ffprobe.exe', 'LICENSE.txt', 'COPYING.GPLv3', NOTICE]

async function digests(folder: string): Promise<Record<string, string>> {
  const names = (await readdir(folder)).filter((name) => name !== MANIFEST).sort()
  return Object.fromEntries(await Promise.all(names.map(async (name) => [name, await sha256File(join(folder, name))])))
}

/** Where the programs come from. */
export interface RuntimeOrigin {
  /** The file that they were unpacked from, and the address that anybody gets it from. */
  archive: string
  address: string
  /** Where it is published how that archive was built. */
  build: string
  /** Of FFmpeg's source: its first ten digits. */
  revision: string
}

function sourceNotice({ address, build, revision }: RuntimeOrigin, archiveSha256: string): string {
  if (![address, build].every((each) => each.startsWith('https://')) || !/^[0-9a-f]{10}$/.test(revision)) {
    throw new Error('Name the addresses of the archive and of its build, and ten digits of FFmpeg’s revision.')
  }
  const lines = [
    'QIV Tavrin distributes these FFmpeg executables and shared libraries, and runs them as separate processes.',
    'License: LGPL-3.0-or-later',
    `Archive: ${address}`,
    `Archive SHA-256: ${archiveSha256}`,
    `FFmpeg source revision: ${revision}`,
    `Build source: ${build}`,
    `FFmpeg source: https://github.com/FFmpeg/FFmpeg/tree/${revision}`,
    'Release gate: preserve corresponding-source availability and all required library notices for the exact binary distribution.',
  ]
  return `${lines.join('\n')}\n`
}

/** Writes the notice, and the manifest by which the app knows every file again. Answers the archive's digest. */
export async function describeRuntime(folder: string, origin: RuntimeOrigin): Promise<string> {
  const archiveSha256 = await sha256File(origin.archive)
  await writeFile(join(folder, NOTICE), sourceNotice(origin, archiveSha256))
  const files = await digests(folder)
  const missing = neededRuntimeFiles.filter((name) => !files[name])
  if (missing.length > 0) throw new Error(`The encoder's folder lacks ${missing.join(', ')}.`)
  await writeFile(join(folder, MANIFEST), JSON.stringify({ version: 1, archiveSha256, files }, undefined, 2))
  return archiveSha256
}

/** What differs from the manifest in a folder that was packed into an installer: signing a program would change it. */
export async function packedRuntimeFaults(folder: string): Promise<string[]> {
  const manifest: unknown = JSON.parse(await readFile(join(folder, MANIFEST), 'utf8'))
  const wanted = isRecord(manifest) && isRecord(manifest.files) ? manifest.files : {}
  const found = await digests(folder)
  const names = new Set([...Object.keys(wanted), ...Object.keys(found), ...neededRuntimeFiles])
  return [...names].flatMap((name) => {
    if (!found[name]) return [`${name} is missing`]
    if (!wanted[name]) return [`${name} doesn't belong there`]
    return found[name] === wanted[name] ? [] : [`${name} was changed`]
  })
}

if (process.argv[1] === import.meta.filename) {
  const [archive, address = '', build = '', revision = ''] = process.argv.slice(2)
  if (!archive) throw new Error('Name the archive that the encoder was unpacked from.')
  const folder = join(root, 'app', 'native', 'windows', 'broadcast-runtime')
  console.log(await describeRuntime(folder, { archive, address, build, revision }))
}
