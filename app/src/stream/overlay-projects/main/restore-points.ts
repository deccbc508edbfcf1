/*
 * Keeps earlier states of overlay projects in files beside the creator's config and gives them
 * back on request. A request is checked first, then waits its turn on the CreatorRecord of its
 * kind, where the config and the stored points are read. A save puts the present scene at the end
 * of the list and writes what fits; a read adapts the stored scene to the media that exist now.
 * Neither changes the project itself. Lists run from oldest to newest, and fitting relies on that
 * order.
 */
import { dirname, join } from 'node:path'
import { type Core, CreatorRecord } from '../../../base/core/main/index.ts'
import { isRecord, list, record } from '../../../base/core/normalize.ts'
import type { OverlayRestorePoint, RestorePointRequest } from '../bridge.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'
import { readProjects } from '../placed-projects.ts'
import { withEachLayout } from '../project-layout.ts'
import { withoutClips } from '../removed-asset.ts'
import type { OverlayProjectStore } from './overlay-project-store.ts'

const MOST_POINTS = 20
/** Without blanks and line breaks, with which earlier versions wrote it. */
const LARGEST_FILE = 5 * 1024 * 1024

const files = { manual: 'restore-points.json', starter: 'starter-restore-points.json' } as const

type Kind = keyof typeof files

const texts = {
  creatorChanged: 'Your account changed. Open the project again.',
  unknown: 'Choose an existing overlay project.',
  projectGone: 'This project no longer exists.',
  unreadable: 'Restore points could not be read. Existing recovery data was left unchanged.',
  unavailable: 'This restore point is unavailable.',
  tooLarge: 'This project is too large for a restore point. Delete pictures and videos that you no longer use.',
} as const

const failed = 'The restore point could not be saved or read. Check local storage and try again.'

interface StoredPoints {
  version: 1
  points: OverlayRestorePoint[]
}

/**
 * Checks just the date and the id, as the rest of the scene goes through readProjects when the
 * point is restored.
 */
function pointOf(value: unknown): OverlayRestorePoint | undefined {
  const { createdAt, scene } = record(value)
  const dated = typeof createdAt === 'string' && Number.isFinite(Date.parse(createdAt))
  return dated && typeof record(scene).id === 'string' ? (value as OverlayRestorePoint) : undefined
}

/** Nothing when the file isn't one that this release writes: what it holds is then left alone. */
function storedPoints(value: unknown): StoredPoints | undefined {
  if (value === undefined) return { version: 1, points: [] }
  if (!isRecord(value) || value.version !== 1 || !Array.isArray(value.points)) return undefined
  // Measured as written without blanks, so that indentation doesn't count, and in bytes, since a
  // character can take several.
  if (Buffer.byteLength(JSON.stringify(value)) > LARGEST_FILE) return undefined
  const points = list(value.points, MOST_POINTS, pointOf)
  // A single entry that pointOf rejects makes the lengths differ, and the whole file is refused.
  // Otherwise the next save would write the list back without it.
  return points.length === value.points.length ? { version: 1, points } : undefined
}

/** The newest points that a file may hold. */
function fitting(points: readonly OverlayRestorePoint[]): OverlayRestorePoint[] {
  const kept: OverlayRestorePoint[] = []
  let size = Buffer.byteLength(JSON.stringify({ version: 1, points: [] }))
  // Goes from the newest back and stops at the first point that doesn't fit, even if an older one
  // is small enough. The unshift below restores the order.
  for (const point of points.toReversed()) {
    // The 1 is for the comma. Two points of 100 bytes count as 25 + 101 + 101 = 227 with the empty
    // frame, one more than the 226 that are written.
    size += Buffer.byteLength(JSON.stringify(point)) + 1
    if (size > LARGEST_FILE || kept.length === MOST_POINTS) break
    kept.unshift(point)
  }
  // Happens when the newest point alone is too large. This comes before the write, so the file
  // stays as it was.
  if (kept.length === 0) throw new Error(texts.tooLarge)
  return kept
}

/** The project as it was, with the pictures and videos that still exist. */
function restored({ createdAt, scene }: OverlayRestorePoint, config: OverlayStudioConfig): OverlayRestorePoint {
  // What an older point lacks is as usual, not as in the layout that is open now.
  const { assets, livePlacementDefaults } = config
  const { scenes } = readProjects({ assets, livePlacementDefaults, scenes: [scene] })
  const project = scenes.find(({ id }) => id === scene.id)
  if (!project) throw new Error(texts.unavailable)
  const existing = new Set(assets.map(({ id }) => id))
  const withClips = withEachLayout(project, (layout) => withoutClips(layout, (id) => !existing.has(id)))
  return { createdAt, scene: withClips }
}

/** One earlier state of each project; those that are taken by themselves lie apart from those that the creator takes. */
export class RestorePoints {
  readonly #core: Core
  readonly #projects: OverlayProjectStore
  readonly #records: Record<Kind, CreatorRecord<StoredPoints | undefined>>

  constructor(core: Core, projects: OverlayProjectStore) {
    this.#core = core
    this.#projects = projects
    // The method hands over #core at once, so that field has to be set first.
    this.#records = { manual: this.#recordOf('manual'), starter: this.#recordOf('starter') }
  }

  async request(request: RestorePointRequest): Promise<OverlayRestorePoint | undefined> {
    const asked = record(request)
    const scope = this.#core.account.scope()
    const { action, projectId, kind = 'manual', expectedCreatorId = scope.creatorId } = asked
    if (!Object.hasOwn(files, String(kind))) throw new Error(texts.unknown)
    if (!scope.creatorId || expectedCreatorId !== scope.creatorId) throw new Error(texts.creatorChanged)
    if ((action !== 'save' && action !== 'read') || typeof projectId !== 'string') throw new Error(texts.unknown)
    const points = this.#records[kind as Kind]
    // Reading, changing and writing form one task. Split up, a save could write a list that was
    // read before another save, and lose that one's point.
    return points.inTurn(async () => {
      const config = await this.#config(scope.creatorId)
      const scene = config.scenes.find(({ id }) => id === projectId)
      if (!scene) throw new Error(texts.projectGone)
      const { value: stored, state } = await points.read(scope.creatorId)
      // Nothing will ever read a damaged file: a new point takes its place, and it is kept beside that.
      if (!stored || state === 'locked' || (state === 'damaged' && action === 'read')) throw new Error(texts.unreadable)
      // Files have been awaited since the scope was taken, so it is checked again before anything
      // is returned or written.
      points.check(scope)
      if (action === 'read') {
        const point = stored.points.find((known) => known.scene.id === projectId)
        return point && restored(point, config)
      }
      const point = { createdAt: new Date().toISOString(), scene }
      const existing = new Set(config.scenes.map(({ id }) => id))
      // Drops the project's former point and those of projects that are gone. With a and b stored
      // and b saved again, a stays and the new b follows it.
      const others = stored.points.filter((known) => known.scene.id !== projectId && existing.has(known.scene.id))
      await points.write(scope, { version: 1, points: fitting([...others, point]) })
      return point
    }, scope)
  }

  async #config(creatorId: string): Promise<OverlayStudioConfig> {
    const { value, state } = await this.#projects.read(creatorId)
    // A save drops the points of projects that the config lacks, so a config that didn't come back
    // intact must not decide that.
    if (state !== 'intact') throw new Error(failed)
    return value
  }

  #recordOf(kind: Kind): CreatorRecord<StoredPoints | undefined> {
    return new CreatorRecord(this.#core, {
      file: (creatorId) => join(dirname(this.#projects.folder(creatorId).config), files[kind]),
      normalize: storedPoints,
      compact: true,
      unreadable: texts.unreadable,
      creatorChanged: texts.creatorChanged,
    })
  }
}
