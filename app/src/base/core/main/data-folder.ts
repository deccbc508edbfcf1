import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Why the app can't start with this data folder, as a sentence for the creator; nothing when it can. */
export function dataFolderFault(folder: string): string | undefined {
  const probe = join(folder, 'write-check')
  try {
    mkdirSync(folder, { recursive: true })
    writeFileSync(probe, '')
    rmSync(probe, { force: true })
    return undefined
  } catch {
    return `QIV Tavrin can't save anything in its folder, so it did not start. Nothing was changed. Check that the disk has free space and that you may write to "${folder}", then start again.`
  }
}
