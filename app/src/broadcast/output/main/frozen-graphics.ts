/*
 * Prepares a run by copying its media into a folder of its own and keeping its projects and alerts
 * in memory under the names by which overlay pages ask for them. A run enters the map once its
 * copies are complete; a failure before that removes its folder. Lookups compare the run's owner
 * with the current account, so a change of creator or session shuts it off even before it is
 * released. Closing refuses new work first, waits for what is under way and then releases the
 * rest.
 */
import { randomUUID } from 'node:crypto'
import { constants, copyFile, lstat, mkdir, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { OverlayRefusal, type OverlaySource, type SourcePart } from '../../../base/core/main/index.ts'
import { type StudioMedia, studioMedia } from '../../../stream/overlay-projects/main/index.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { studioConfig } from '../../../stream/overlay-widgets/main/index.ts'
import { type AlertGraphics, alertGraphics } from '../../../support/alerts/main/index.ts'
import type { BroadcastPlan } from '../../devices/broadcast-plan.ts'
import { graphicsRefusals as refusals } from '../../readiness/start-failure.ts'
import type { BroadcastAuthority } from '../../shared/main/index.ts'
import {
  type FrozenGraphics,
  type GraphicsPlane,
  graphicsPlanes,
  localGraphicsAddress,
  preparedPageAddress,
} from '../prepared-graphics.ts'
import { withCreditsPlace } from './credits-place.ts'
import { withoutPlayedVideos } from './played-videos.ts'
import { removeStaleRuns, writeRunMarker } from './run-folders.ts'

const MOST_RUNS = 2
/**
 * Applies to studio files and alert files separately, while the byte limit covers both together.
 */
const MOST_FILES = 256
const MOST_BYTES = 512 * 1024 * 1024

export interface FrozenGraphicsOptions {
  authority(): BroadcastAuthority
  /** Holds a folder for each run. */
  directory: string
  maxBytes?: number
}

interface Frozen {
  owner: BroadcastAuthority
  plan: BroadcastPlan
  folder: string
  parts: ReadonlyMap<string, unknown>
}

interface MediaFile {
  readonly id: string
  readonly fileName: string
}

interface PinnedMedia<File> {
  folder: string
  assets: File[]
}

/** Where the copies for one run stand so far. */
interface Pinning {
  check(): void
  /**
   * One object serves both rounds of copying, so the alert files start from what the studio files
   * have used.
   */
  bytes: number
}

/**
 * Holds what the overlay pages of a prepared output are drawn from: the projects, the alerts and copies of their files,
 * as they were. Whatever is edited or deleted afterwards doesn't reach the output.
 */
export class FrozenBroadcastGraphics {
  readonly #options: FrozenGraphicsOptions
  readonly #runs = new Map<string, Frozen>()
  /**
   * These take up places like finished runs, and closing waits for them.
   */
  readonly #preparing = new Set<Promise<unknown>>()
  #swept: Promise<void> | undefined
  #closed = false

  constructor(options: FrozenGraphicsOptions) {
    this.#options = options
  }

  get needsClose(): boolean {
    return this.#runs.size > 0 || this.#preparing.size > 0
  }

  async create(plan: BroadcastPlan, alerts: AlertGraphics, studio: StudioMedia['folder']) {
    const owner = this.#owner()
    if (plan.creatorId !== owner.creatorId) throw new Error('Choose this creator’s prepared scenes.')
    // Nothing is awaited between this count and the entry in the set, so two calls at once can't
    // both take the last place.
    if (this.#runs.size + this.#preparing.size >= MOST_RUNS)
      throw new Error('Close an earlier prepared graphics output before preparing another.')
    // The clones are made before anything is awaited; what the caller changes afterwards doesn't
    // reach the run.
    const work = this.#freeze(owner, structuredClone(plan), structuredClone(alerts), studio)
    this.#preparing.add(work)
    try {
      // Without the await, the work would leave the set at once instead of when it settles.
      return await work
    } finally {
      this.#preparing.delete(work)
    }
  }

  /** Throws the creator's sentence for a run that isn't held any more, or is another owner's. */
  info(id: string): { id: string; planId: string; creatorId: string } {
    const { plan, owner } = this.#run(id)
    return { id, planId: plan.id, creatorId: owner.creatorId }
  }

  /** What it was made of, with its projects as they are drawn. */
  plan(id: string): BroadcastPlan {
    return this.#run(id).plan
  }

  /** What answers the pages of this run. */
  source(id: string): OverlaySource {
    const { parts, plan } = this.#run(id)
    return {
      run: id,
      check(sceneId, format) {
        // An unknown scene gives undefined here and is refused like a missing canvas.
        const canvases = plan.scenes.find((scene) => scene.id === sceneId)?.canvases
        if (!canvases?.some((canvas) => canvas.format === format))
          throw new OverlayRefusal(404, 'This scene or canvas was not prepared for output.')
      },
      read: async <Value>(part: SourcePart<Value>) => {
        // The source may be kept longer than the run, so each read makes sure that it is still
        // held and still the owner's.
        this.#run(id)
        if (!parts.has(part.name)) throw new Error(`A prepared output has no "${part.name}".`)
        return parts.get(part.name) as Value
      },
    }
  }

  /** The addresses of the overlay pages, in the plan's order. */
  graphics(id: string, origin: string): FrozenGraphics[] {
    const { plan } = this.#run(id)
    const url = localGraphicsAddress(origin)
    if (!url) throw new Error('Use the local Tavrin graphics renderer.')
    return plan.scenes.flatMap(({ id: sceneId, canvases }) =>
      canvases.map(({ format }) => {
        // One address for each plane, all with the same scene, format and run.
        const pages = (Object.keys(graphicsPlanes) as GraphicsPlane[]).map((plane) => [
          plane,
          { url: preparedPageAddress(url.origin, plane, { sceneId, format }), runId: id },
        ])
        return { sceneId, format, ...(Object.fromEntries(pages) as Pick<FrozenGraphics, GraphicsPlane>) }
      }),
    )
  }

  /** Releases what was prepared for another creator or session. */
  async clearInactive(): Promise<void> {
    const { creatorId, sessionId } = this.#options.authority()
    // A Map allows entries to be deleted while it is walked through.
    for (const [id, { owner }] of this.#runs)
      if (owner.creatorId !== creatorId || owner.sessionId !== sessionId) await this.release(id)
  }

  async release(id: string): Promise<void> {
    const run = this.#runs.get(id)
    if (!run) return
    // The folder goes first. If that fails, the run stays listed and can be released again.
    await rm(run.folder, { recursive: true, force: true })
    this.#runs.delete(id)
  }

  async close(): Promise<void> {
    // Set before the wait: work under way then fails at its next check, and no new work can join.
    // Release doesn't look at this flag, so it still works below.
    this.#closed = true
    await Promise.allSettled(this.#preparing)
    for (const id of this.#runs.keys()) await this.release(id)
  }

  async #freeze(owner: BroadcastAuthority, plan: BroadcastPlan, alerts: AlertGraphics, studio: string) {
    const id = randomUUID()
    const folder = join(this.#options.directory, id)
    const pinning = { check: () => this.#checkOwner(owner), bytes: 0 }
    try {
      // Must be over before this run has a folder, so that the sweep never meets a half-made one
      // of this registry.
      await this.#sweep()
      pinning.check()
      // The run's folder has to exist after this, because the media folders are made inside it
      // without creating parents.
      await writeRunMarker(folder, id)
      const config: OverlayStudioConfig = withCreditsPlace(withoutPlayedVideos(plan), plan)
      const media = await this.#pin(pinning, config.assets, studio, join(folder, 'studio'))
      const sounds = await this.#pin(pinning, alerts.config.assets, alerts.assetFolder, join(folder, 'alert'))
      // Nothing is awaited from here until the run is listed, so none is listed for an account
      // that has gone or after closing has begun.
      pinning.check()
      const frozenAlerts = { config: { ...alerts.config, assets: sounds.assets }, assetFolder: sounds.folder }
      const parts = new Map<string, unknown>([
        [studioConfig.name, config],
        [studioMedia.name, media],
        [alertGraphics.name, frozenAlerts],
      ])
      // The plan's snapshot becomes the config that the pages read, so both describe the same
      // picture.
      this.#runs.set(id, { owner, plan: { ...plan, snapshot: config }, folder, parts })
      return { id, planId: plan.id }
    } catch (error) {
      // With force, a folder that was never made is no error, as when the sweep itself failed.
      await rm(folder, { recursive: true, force: true })
      throw error
    }
  }

  /** Copies the files under names of their own. The answered entries name the copies. */
  async #pin<File extends MediaFile>(
    pinning: Pinning,
    files: readonly File[],
    from: string,
    folder: string,
  ): Promise<PinnedMedia<File>> {
    if (files.length > MOST_FILES) throw new Error(refusals['files-too-many'])
    await mkdir(folder)
    const assets: File[] = []
    for (const file of files) {
      pinning.check()
      // A new name for every entry: two entries that share a source file get a copy each, and both
      // count towards the bytes.
      const fileName = randomUUID()
      await this.#copy(pinning, file, from, join(folder, fileName))
      pinning.check()
      assets.push({ ...file, fileName })
    }
    return { folder, assets }
  }

  async #copy(pinning: Pinning, { id, fileName }: MediaFile, from: string, to: string): Promise<void> {
    // Comes before the join, since a name with a path in it could lead out of the media folder.
    if (!id || !isBareName(fileName)) throw new Error(refusals['file-invalid'])
    const { maxBytes = MOST_BYTES } = this.#options
    const source = join(from, fileName)
    // lstat doesn't follow links, so a symbolic link is refused here just like a folder or a
    // missing file.
    const found = await lstat(source).catch(() => undefined)
    if (!found?.isFile()) throw new Error(refusals['file-unavailable'])
    const tooMuch = (size: number) => {
      // Reaching the limit exactly is allowed: with 9 bytes of room, 6 fit, and 4 more are
      // refused.
      if (pinning.bytes + size > maxBytes) throw new Error(refusals['files-too-large'])
    }
    tooMuch(found.size)
    // Shares the data blocks where the file system can do so, and otherwise makes an ordinary
    // copy.
    await copyFile(source, to, constants.COPYFILE_FICLONE)
    // The file may have grown since it was looked at.
    const { size } = await lstat(to)
    tooMuch(size)
    pinning.bytes += size
  }

  /** Removes what an earlier run of the app has left, once. */
  #sweep(): Promise<void> {
    // Preparations that start together wait for the same sweep. A failed one is forgotten, so the
    // next preparation tries again.
    this.#swept ??= removeStaleRuns(this.#options.directory).catch((error) => {
      this.#swept = undefined
      throw error
    })
    return this.#swept
  }

  #owner(): BroadcastAuthority {
    if (this.#closed) throw new Error('Prepared graphics are closing.')
    const owner = this.#options.authority()
    if (!owner.creatorId) throw new Error('Connect this computer before preparing output.')
    // A copy, so the owner noted for a run doesn't change along with the object that the callback
    // returned.
    return { ...owner }
  }

  #checkOwner({ creatorId, sessionId }: BroadcastAuthority): void {
    // Also throws when the registry is closing or no creator is connected, so one check during
    // copying covers these cases too.
    const now = this.#owner()
    if (now.creatorId !== creatorId || now.sessionId !== sessionId)
      throw new Error('Account changed while preparing output.')
  }

  #run(id: string): Frozen {
    if (this.#closed) throw new Error('Prepared graphics are closing.')
    const run = this.#runs.get(id)
    if (!run) throw new Error('Prepared graphics are unavailable.')
    this.#checkOwner(run.owner)
    return run
  }
}

/**
 * "tada.mp3" passes; "../alerts/tada.mp3" doesn't equal its basename. The two dot names do equal
 * theirs and need tests of their own, and the pattern catches backslashes, which basename leaves
 * alone outside Windows.
 */
function isBareName(name: unknown): name is string {
  return (
    typeof name === 'string' &&
    name !== '' &&
    name !== '.' &&
    name !== '..' &&
    basename(name) === name &&
    !/[/\\\u0000-\u001f]/.test(name)
  )
}
