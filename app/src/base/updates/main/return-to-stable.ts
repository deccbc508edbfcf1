import { stableRollbackTarget } from '../stable-rollback.ts'
import type { UpdateAsker } from './update-install.ts'

const LIMIT = 15_000
const STILL_STREAMING =
  'Stop Broadcast output, end Dazivo Dirududov and finish your live stream before returning to stable.'

/** Brings a creator who tests a beta back to the stable release. Which one that is, the account has no say in. */
export async function returnToStable({ core, account, state, blocks, install }: UpdateAsker): Promise<void> {
  if (state.inProgress) return
  if (core.host.system !== 'win32') throw new Error('Stable installers are currently available for Windows only.')
  const live = account.livePlatforms.length
  const reading = blocks.reading()
  if (live === 0 && reading) throw new Error(reading)
  if (live > 0 || blocks.now() || (await blocks.settleSession({ live }))) throw new Error(STILL_STREAMING)
  const metadata = await core.api('GET /api/desktop/latest', {}, { limit: LIMIT, key: '' }).catch((cause) => {
    throw new Error('Could not check the stable release. Please try again later.', { cause })
  })
  await install.downloadAndInstall(stableRollbackTarget(metadata, core.host.version, core.apiBase), 'return')
}
