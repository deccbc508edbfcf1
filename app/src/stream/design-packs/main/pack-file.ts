import { open } from 'node:fs/promises'
import { isRecord } from '../../../base/core/normalize.ts'
import { countdownPack, type DesignPack, packBytes } from '../design-pack.ts'

const LARGEST_PACK = 16_384

export const approvedPacks: readonly DesignPack[] = [countdownPack]

function versionParts(version: string): number[] {
  if (!/^\d+\.\d+\.\d+$/.test(version)) throw new Error('Invalid pack version.')
  return version.split('.').map(Number)
}

/** Negative when the first version is the lower one, 0 when both are the same. */
export function comparePackVersions(one: string, other: string): number {
  const others = versionParts(other)
  return versionParts(one).reduce((difference, part, place) => difference || part - others[place]!, 0)
}

/** The approved pack whose file this is. What the file says of itself proves nothing. */
export function verifyDesignPack(text: string, appVersion: string, catalogue = approvedPacks): DesignPack {
  if (Buffer.byteLength(text) > LARGEST_PACK) throw new Error('Pack files must be smaller than 16 KB.')
  let parsed: unknown
  try {
    parsed = JSON.parse(text)
  } catch {
    throw new Error('This is not a valid QIV design pack.')
  }
  const pack = catalogue.find((known) => packBytes(known) === text)
  if (!pack || !isRecord(parsed))
    throw new Error('This file does not match an approved QIV pack. No files were installed.')
  if (comparePackVersions(appVersion, pack.minimumTavrinVersion) < 0)
    throw new Error('Update Tavrin before installing this pack.')
  return structuredClone(pack)
}

/** The text of a regular file of at most so many bytes. It may grow while it is read. */
export async function readBoundedPack(path: string, limit = LARGEST_PACK): Promise<string> {
  const file = await open(path)
  try {
    const found = await file.stat()
    if (!found.isFile() || found.size > limit) throw new Error('Choose a small QIV pack file.')
    const buffer = Buffer.alloc(limit + 1)
    let filled = 0
    for (let read = -1; read !== 0 && filled <= limit; filled += read) {
      read = (await file.read(buffer, filled, buffer.length - filled)).bytesRead
    }
    if (filled > limit) throw new Error('Pack file is too large.')
    return buffer.toString('utf8', 0, filled)
  } finally {
    await file.close()
  }
}
