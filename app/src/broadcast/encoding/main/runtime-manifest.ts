import { readFile } from 'node:fs/promises'
import { isAbsolute, join } from 'node:path'
import { isRecord } from '../../../base/core/normalize.ts'
import { type BroadcastVideoEncoder, isBroadcastVideoEncoder } from '../encoders.ts'
import type { BroadcastVideoSettings } from '../video-settings.ts'

/**
 * The SHA-256 of the archive whose FFmpeg ships with this release. Until a release has chosen one, no installed encoder is
 * accepted.
 */
export const approvedEncoderArchive = ''

export interface RuntimeFile {
  readonly path: string
  readonly sha256: string
}

/** The encoder as it was installed. Whether its files are really these is checked before any of them runs. */
export interface BroadcastRuntimeManifest {
  readonly version: 1
  readonly ffmpeg: RuntimeFile
  readonly ffprobe: RuntimeFile
  readonly dependencies: readonly RuntimeFile[]
  /** Where recordings go. */
  readonly outputRoot: string
  readonly encoder: BroadcastVideoEncoder
  readonly videoSettings?: BroadcastVideoSettings
}

const FFMPEG = 'ffmpeg.exe'
const FFPROBE = 'ffprobe.exe'
const needed = [FFMPEG, FFPROBE, 'LICENSE.txt', 'SOURCE-NOTICE.txt', 'COPYING.GPLv3']
const MOST_FILES = 32
const isDigest = (value: unknown) => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)

export interface RuntimePlace {
  folder: string
  /** The archive that it must come from. */
  archive: string
}

/** Reads what lies in the encoder's folder. Runs nothing. */
export async function bundledBroadcastRuntime(
  { folder, archive }: RuntimePlace,
  outputRoot: string,
  encoder: BroadcastVideoEncoder | undefined,
): Promise<BroadcastRuntimeManifest> {
  if (!isAbsolute(folder) || !isAbsolute(outputRoot) || !isBroadcastVideoEncoder(encoder)) {
    throw new Error('Use the installed Tavrin encoder and a supported encoder choice.')
  }
  const manifest: unknown = JSON.parse(await readFile(join(folder, 'manifest.json'), 'utf8'))
  const { version, archiveSha256, files } = isRecord(manifest) ? manifest : {}
  if (version !== 1 || !isDigest(archive) || archiveSha256 !== archive || !isRecord(files)) {
    throw new Error('Tavrin encoder installation is incomplete.')
  }
  const names = Object.keys(files)
  if (names.length > MOST_FILES || !needed.every((name) => Object.hasOwn(files, name))) {
    throw new Error('Tavrin encoder files or notices are missing.')
  }
  // A name without a path: what lies elsewhere can't be meant.
  if (!names.every((name) => /^[\w.-]+$/.test(name) && isDigest(files[name]))) {
    throw new Error('Tavrin encoder installation is invalid.')
  }
  const file = (name: string): RuntimeFile => ({ path: join(folder, name), sha256: String(files[name]) })
  const dependencies = names.filter((name) => name !== FFMPEG && name !== FFPROBE).map(file)
  return { version: 1, ffmpeg: file(FFMPEG), ffprobe: file(FFPROBE), dependencies, outputRoot, encoder }
}
