import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { AccountScope, MediaFolder } from '../../../base/core/main/index.ts'
import type { ClipImport } from '../bridge.ts'
import type { ExtraLifeClip } from '../extra-life-media.ts'

const texts = {
  damaged: 'The bundled Extra Life file could not be verified. Reinstall the verified update.',
  otherFile: 'This media preset conflicts with an existing file. Existing media was left unchanged.',
} as const

const extensions = { 'video/webm': 'webm', 'video/mp4': 'mp4', 'image/png': 'png' } as const

function digest(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex')
}

/** The same clip is the same file for a creator, however often they add it. */
export function clipRecord(
  { id, name, mimeType, sha256 }: ExtraLifeClip,
  creatorId: string,
  purpose: ClipImport['purpose'],
) {
  const key = digest([creatorId, purpose, sha256].join('\0')).slice(0, 32)
  const assetId = key.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
  const fileName = `${assetId}.${extensions[mimeType]}`
  return { id: assetId, kind: 'visual', name, fileName, mimeType, extraLifeMediaId: id } as const
}
export type ClipRecord = ReturnType<typeof clipRecord>

/** Where a creator keeps media of one kind. */
export interface ClipLibrary<Asset> {
  media: Pick<MediaFolder, 'add'>
  folder: string
  /** Writes the clip down among the creator's media. */
  record(): Promise<Asset>
}

export interface ClipCopy {
  /** Where the packaged clips lie. */
  packageFolder: string
  clip: ExtraLifeClip
  fileName: string
  scope: AccountScope
}

/** Copies a packaged clip, but only as it was released, and never over a file that is there. */
export async function importExtraLifeClip<Asset>(
  { packageFolder, clip, fileName, scope }: ClipCopy,
  { media, folder, record }: ClipLibrary<Asset>,
): Promise<Asset> {
  const packaged = join(packageFolder, clip.fileName)
  const content = await readFile(packaged)
  scope.check()
  if (content.length !== clip.bytes || digest(content) !== clip.sha256) throw new Error(texts.damaged)
  const existing = await readFile(join(folder, fileName)).catch(() => undefined)
  scope.check()
  if (existing && digest(existing) !== clip.sha256) throw new Error(texts.otherFile)
  // Copying takes its time, and another creator may be in force by then.
  async function recordForSame(): Promise<Asset> {
    scope.check()
    return record()
  }
  return existing ? recordForSame() : media.add(scope.creatorId, packaged, fileName, recordForSame)
}
