/*
 * Wires the stores and the relay process to the running program. Three bridge handlers change what
 * is saved: each first asks `owner.sender()`, and the two that write a destination also hold a
 * claim on the activity until they are done. Stores are built anew for each call, so that each is
 * bound to the creator of that moment. The returned object gives other code the same stores and
 * the opener for relays.
 */
import { join } from 'node:path'
import { type Core, creatorFileName } from '../../../base/core/main/index.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import type { BroadcastIngestOpener } from '../../shared/ingest.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import { type BroadcastSetupStage, broadcastSetupError } from '../../shared/setup-error.ts'
import { destinationsBridge } from '../bridge.ts'
import { keyIssue, serverHoldsKey, validateBroadcastDestination } from '../destination.ts'
import { BroadcastDestinationStore } from './destination-store.ts'
import { RelayProcess } from './relay-process.ts'
import { BroadcastRouteStore } from './route-store.ts'

export type { BroadcastDestinationStore, BroadcastRouteStore }

/** The stores of whoever broadcasts at the moment. Each call answers one for a single piece of work. */
export interface BroadcastDestinations {
  destination(): BroadcastDestinationStore
  routes(): BroadcastRouteStore
  /** The way to a platform for one program. */
  readonly openIngest: BroadcastIngestOpener
}

const ownerChanged = 'Creator changed. Reopen Broadcast.'
const notSaved = 'Output could not be saved. Check its name, server/key and protected storage.'

export function startDestinations(core: Core, { owner, activity }: Broadcaster): BroadcastDestinations {
  const ofOwner = (suffix: string) => {
    // Taken once, so that the check and the file name belong to the same creator even if another
    // takes over while the store is still at work.
    const authority = owner.authority
    const check = owner.checkOf(authority, ownerChanged)
    check()
    const name = `${creatorFileName(authority.creatorId)}${suffix}`
    return { core, check, path: join(core.profile.userData, 'broadcast-destinations', name) }
  }
  const destination = () => new BroadcastDestinationStore(ofOwner('.protected'))
  const routes = () =>
    new BroadcastRouteStore({
      ...ofOwner('.routes.protected'),
      // Goes through `status` first: an old destination that is damaged or can't be opened then
      // counts as none, and the outputs can still be listed.
      async legacy() {
        const store = destination()
        return (await store.status()).configured ? store.resolve() : null
      },
    })

  core.bridge.handle(destinationsBridge.updateBroadcastRoute, async (change) => {
    owner.sender()
    // A preview blocks this edit too, unlike `saveBroadcastDestination` below, which only live and
    // recording hold up.
    const setup = activity.runs('live', 'preview', 'recording') ? undefined : activity.claim()
    if (!setup) throw new Error('Stop output before editing destinations.')
    try {
      if (!isRecord(change)) throw new Error(notSaved)
      // Awaited here, so that a failed write reaches the catch and the claim is held until the
      // file is written.
      return await routes().update(change)
    } catch {
      throw new Error(notSaved)
    } finally {
      setup.release()
    }
  })

  core.bridge.handle(destinationsBridge.renewBroadcastRoutes, () => {
    owner.sender()
    return routes().renew()
  })

  core.bridge.handle(destinationsBridge.saveBroadcastDestination, async (input) => {
    owner.sender()
    const setup = activity.runs('live', 'recording') ? undefined : activity.claim()
    if (!setup) throw broadcastSetupError('configuration')
    // Moves along with the work, and the catch reports the step it had reached. A server that
    // holds the key therefore fails as 'destination-input', whatever sentence was thrown.
    let stage: BroadcastSetupStage = 'destination-input'
    try {
      const checked = validateBroadcastDestination(input)
      if (serverHoldsKey(checked)) throw new Error(keyIssue)
      const store = destination()
      stage = 'destination-storage'
      if (!core.storage.available()) throw broadcastSetupError(stage)
      stage = 'destination-write'
      return await store.save(checked)
    } catch {
      throw broadcastSetupError(stage)
    } finally {
      setup.release()
    }
  })

  // Only a recipe: the process is forked when the first relay is opened, and again after an
  // earlier one has ended.
  const relays = new RelayProcess(() => {
    const worker = join(core.host.folders.app, 'worker', 'relay-worker.js')
    return core.desktop.utilityProcess.fork(worker, [], { serviceName: 'QIV Stream Relay', stdio: 'ignore' })
  })

  return { destination, routes, openIngest: relays.open }
}
