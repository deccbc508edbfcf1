import { randomUUID } from 'node:crypto'
import { hostname } from 'node:os'
import type { Core } from '../../core/main/index.ts'
import type { SavedSettings } from '../../core/saved-settings.ts'
import { migrateDirectTikTok } from '../direct-tiktok-migration.ts'
import { connectionLines } from './connection-lines.ts'

const unreadable =
  "This computer's saved settings could not be read, so connect it again. The old file is kept beside the new one."
const migrationNotSaved =
  'Direct TikTok is selected for this session; setup could not be saved. Your existing creator settings are retained.'

type Parts = Pick<Core, 'profile' | 'settings' | 'status'>

/**
 * Gives the computer the id under which it reads chat. A record that was copied from another computer brings that one's, and
 * both would read every chat at once. Answers whether it has changed anything.
 */
function nameReader(saved: SavedSettings, { profile, settings }: Omit<Parts, 'status'>): boolean {
  const home = `${hostname()}:${profile.userData}`
  const { desktopReaderId, desktopReaderHome = '' } = saved
  if (desktopReaderId && desktopReaderHome === home) return false
  // Earlier releases named no home. A key that can't be read here is another computer's.
  const isOurs = desktopReaderHome === '' && (saved.encryptedToken === '' || settings.token() !== '')
  saved.desktopReaderHome = home
  if (!desktopReaderId || !isOurs) saved.desktopReaderId = randomUUID()
  return true
}

/** Reads the computer's record and brings it up to date. An unreadable one counts as none; its file is kept. */
export async function loadSettings({ profile, settings, status }: Parts): Promise<void> {
  if ((await settings.load()) === 'unreadable') status.say(unreadable)
  const { saved } = settings
  if (!saved) return
  if (settings.token()) status.say(connectionLines.connecting)
  const migrated = migrateDirectTikTok(saved)
  const named = nameReader(saved, { profile, settings })
  if (!migrated && !named) return
  await settings.saveSaved().catch(() => {
    if (migrated) status.say(migrationNotSaved)
  })
}
