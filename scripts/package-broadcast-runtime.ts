import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { sha256File } from '../app/src/base/core/main/index.ts'
import { isRecord } from '../app/src/base/core/normalize.ts'
import { root } from './bundles.ts'

/**
 * Describes the encoder that ships with a release: `node scripts/package-broadcast-runtime.ts ARCHIVE`. Unpack the archive's
 * programs and libraries into `app/native/windows/broadcast-runtime` before, beside the three notices. The digest that this
 * prints belongs into `approvedEncoderArchive`.
 */

const MANIFEST = 'manifest.json'
export const neededRuntimeFiles = ['ffmpeg.exe', 'ffprobe.exe', 'LICENSE.txt', 'COPYING.GPLv3', 'SOURCE-NOTICE.txt']

async function digests(folder: string): Promise<Record<string, string>> {
  const names = (await readdir(folder)).filter((name) => name !== MANIFEST).sort()
  return Object.fromEntries(await Promise.all(names.map(async (name) => [name, await sha256File(join(folder, name))])))
}

/** Writes the manifest, by which the app knows every file again. Answers the archive's digest. */
export async function describeRuntime(folder: string, archive: string): Promise<string> {
  const files = await digests(folder)
  const missing = neededRuntimeFiles.filter((name) => !files[name])
  if (missing.length > 0) throw new Error(`The encoder's folder lacks ${missing.join(', ')}.`)
  const archiveSha256 = await sha256File(archive)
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
  const archive = process.argv[2]
  if (!archive) throw new Error('Name the archive that the encoder was unpacked from.')
  console.log(await describeRuntime(join(root, 'app', 'native', 'windows', 'broadcast-runtime'), archive))
}
