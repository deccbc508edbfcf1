/*
 * Bundles the core, the paths, the state and the workers that an update needs, so that its steps
 * act on the same objects.
 */
import type { AccountSession } from '../../account/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import type { LiveCheck } from './live-check.ts'
import type { ReleaseCheck } from './release-check.ts'
import type { RestartBlocks } from './restart-blocks.ts'
import type { StagedInstaller } from './staged-installer.ts'
import type { UpdatePlaces } from './update-places.ts'
import type { UpdateRecovery } from './update-recovery.ts'
import type { UpdateState } from './update-state.ts'
import type { StartDetached } from './updater-helper.ts'

/** What each step to an update works with. */
export interface UpdateParts {
  core: Core
  /**
   * Narrowed to three members, so something smaller than a whole session can stand here.
   */
  account: Pick<AccountSession, 'paired' | 'heartbeat' | 'livePlatforms'>
  places: UpdatePlaces
  state: UpdateState
  releases: ReleaseCheck
  staged: StagedInstaller
  recovery: UpdateRecovery
  live: LiveCheck
  blocks: RestartBlocks
  /**
   * Handed in, so the real program start can be replaced.
   */
  startDetached: StartDetached
}
