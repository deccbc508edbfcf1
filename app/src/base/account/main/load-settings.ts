import { randomUUID } from 'node:crypto'
import type { Core } from '../../core/main/index.ts'
import { migrateDirectTikTok } from '../direct-tiktok-migration.ts'
import { connectionLines } from './connection-lines.ts'

const unreadable =
  "This computer's saved settings could not be read, so connect it again. The old file is kept beside the new one."
const migrationNotSaved =
  'Direct TikTok is selected for this session; setup could not be saved. Your existing creator settings are retained.'

/** Reads the computer's record and brings it up to date. An unreadable one counts as none; its file is kept. */
export async function loadSettings({ settings, status }: Pick<Core, 'settings' | 'status'>): Promise<void> {
  if ((await settings.load()) === 'unreadable') status.say(unreadable)
  const { saved } = settings
  if (!saved) return
  if (settings.token()) status.say(connectionLines.connecting)
  const migrated = migrateDirectTikTok(saved)
  const unnamed = !saved.desktopReaderId
  if (unnamed) saved.desktopReaderId = randomUUID()
  if (!migrated && !unnamed) return
  await settings.saveSaved().catch(() => {
    if (migrated) status.say(migrationNotSaved)
  })
}
