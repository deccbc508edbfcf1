/*
 * Builds the activity, owner and sampler that the broadcaster's parts share, and wires them
 * together: quitting ends a setup that is under way, and the owner asks the activity what runs.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { BroadcastActivity } from './broadcast-activity.ts'
import { BroadcastOwner } from './broadcast-owner.ts'
import { SystemPerformanceSampler } from './system-performance-sampler.ts'

export type { BroadcastActivity, BroadcastSetup, BroadcastWork } from './broadcast-activity.ts'
export type { BroadcastAuthority, BroadcastOwner } from './broadcast-owner.ts'
export { followMainPage } from './main-page.ts'
export { RevisedRecord } from './revised-record.ts'

/** What every part of the broadcaster is given. */
export interface Broadcaster {
  readonly owner: BroadcastOwner
  readonly activity: BroadcastActivity
  readonly performance: SystemPerformanceSampler
}

export function startBroadcaster(core: Core, account: AccountSession): Broadcaster {
  const activity = new BroadcastActivity()
  core.quit.beforeQuitClose('broadcast setup', {
    needed: () => activity.settingUp,
    close: () => activity.endSetup(),
  })
  // A preview doesn't count as on air: with only that running, a new device key for the same
  // creator still begins a new session.
  const owner = new BroadcastOwner(core, account, () => activity.runs('live', 'recording'))
  const performance = new SystemPerformanceSampler()
  // The next look then starts without the old owner's counters, so its CPU share is null.
  owner.changed.add(() => void performance.reset())
  return { owner, activity, performance }
}
