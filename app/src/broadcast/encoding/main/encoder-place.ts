import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { approvedEncoderArchive, type RuntimePlace } from './runtime-manifest.ts'

export interface EncoderPlace extends RuntimePlace {
  /** What the trial of an encoder takes this computer for. */
  platform: string
  /** Another program does the encoder's work. The window says so. */
  standIn: boolean
}

/** Where the encoder lies. In development another folder can take its place; an installed app has only the real one. */
export function encoderPlace({ host }: Pick<Core, 'host'>): EncoderPlace {
  const folder = host.packaged ? '' : (process.env.QIV_TEST_ENCODER ?? '')
  if (folder) {
    // It answers as the real one does on Windows.
    return { folder, archive: archiveOf(folder), platform: 'win32', standIn: true }
  }
  const installed = join(host.folders.resources, 'broadcast-runtime')
  return { folder: installed, archive: approvedEncoderArchive, platform: host.system, standIn: false }
}

function archiveOf(folder: string): string {
  try {
    return String(JSON.parse(readFileSync(join(folder, 'manifest.json'), 'utf8')).archiveSha256)
  } catch {
    return ''
  }
}
