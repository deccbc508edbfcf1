import { createHash } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { MessageBoxOptions } from 'electron'
import type { AccountSession } from '../../account/main/index.ts'
import { createFakeCore, type MemoryFiles } from '../../core/main/fake-core.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { Release, StreamObservation } from '../../core/service-contract.ts'
import { installerPath } from '../staged-update.ts'
import { startUpdates, type UpdatesNeighbours } from './index.ts'
import { startLine } from './updater-script.ts'

/**
 * 48 ASCII characters repeated 4000 times make 192,000 bytes.
 */
export const installer = Buffer.from('a new version of the app, which is not very long'.repeat(4000))

/**
 * Hash and size are taken from the same bytes, so a download matches the release only if it
 * delivers exactly these.
 */
export function release(version: string, bytes: Buffer = installer): Release {
  const artifact = {
    downloadUrl: `https://control.test${installerPath(version)}`,
    sha256: createHash('sha256').update(bytes).digest('hex'),
    size: bytes.length,
  }
  // The artifact stands both at the top level and under win32, the two places where
  // normalizeDesktopUpdate looks; the entry of the system wins.
  return {
    version,
    channel: 'stable',
    stableVersion: version,
    releaseNotes: 'New things.',
    ...artifact,
    artifacts: { win32: artifact },
  }
}

/** What a test says of the computer and the service, at any time. */
export interface UpdateWorld {
  /** The account's own release, and the one for everybody. */
  own: unknown
  latest: unknown
  /** What the service reports live; nothing when it doesn't say. */
  reported: PlatformId[] | undefined
  observations: Partial<StreamObservation>[]
  readers: PlatformId[]
  broadcasts: boolean
  subathon: boolean
  session: string
  /** Which button the creator presses. */
  answer: number
  /** The creator is asked: a test can let something begin then. */
  onDialog(): void
  /** Whether the system lets the helper run. */
  helperStarts: boolean
  /** The helper is started: the same. */
  onHelper(): void
}

/**
 * Nothing here holds an update back: 1.1.0 is offered to an app that is 1.0.0 by default, and
 * nothing is live or running.
 */
export function quietWorld(): UpdateWorld {
  return {
    own: null,
    latest: release('1.1.0'),
    reported: [],
    observations: [],
    readers: [],
    broadcasts: false,
    subathon: false,
    session: '',
    answer: 0,
    onDialog() {},
    helperStarts: true,
    onHelper() {},
  }
}

export interface FakeStart {
  folder: string
  world: UpdateWorld
  /** What the run before has left. */
  files: MemoryFiles
  version?: string
}

/** The updates of an installed app on Windows, from one start to its end. */
export async function createFakeUpdates({ folder, world, files, version = '1.0.0' }: FakeStart) {
  const core = await createFakeCore({
    saved: { creatorId: 'ada' },
    files,
    service(path) {
      if (path === 'update') return world.own
      if (path === 'GET /api/desktop/latest') return world.latest
      if (path === 'stream-observations') return { observations: world.observations }
      if (path === '/api/bridge/heartbeat') return { livePlatforms: world.reported }
      return {}
    },
  })
  const helpers: NodeJS.ProcessEnv[] = []
  const dialogs: MessageBoxOptions[] = []
  const quits: number[] = []
  const windows: string[] = []
  const temp = join(folder, 'temp')
  await mkdir(temp, { recursive: true })
  // The background check goes no further unless the app is packaged and the system is win32,
  // whatever machine runs the test.
  Object.assign(core.host, { packaged: true, system: 'win32', version })
  Object.assign(core.host.folders, { temp, app: join(import.meta.dirname, '../../../..') })
  Object.assign(core.profile, { test: false, userData: folder })
  Object.assign(core.desktop.app, {
    getPath: () => 'C:\\Users\\Ada\\QIV Tavrin\\QIV Tavrin.exe',
    // Quitting is only counted; the test's own process goes on.
    quit: () => void quits.push(1),
  })
  Object.assign(core.desktop, {
    BrowserWindow: class {
      webContents = { executeJavaScript: async (script: string) => void windows.push(script) }
      on() {}
      async loadURL() {}
      isDestroyed() {
        return false
      }
      destroy() {}
    },
  })
  const show = async (...asked: unknown[]) => {
    // The options come last, whether or not a parent window is passed before them.
    dialogs.push(asked.at(-1) as MessageBoxOptions)
    world.onDialog()
    return { response: world.answer }
  }
  Object.assign(core.desktop.dialog, { showMessageBox: show })

  const account = {
    paired: true,
    get livePlatforms() {
      return world.reported ?? []
    },
    // An undefined report counts as an unanswered check-in, while an empty list is an answer that
    // nothing is live.
    heartbeat: async () => world.reported !== undefined,
    checking: { add() {} },
  } as unknown as AccountSession
  const neighbours: UpdatesNeighbours = {
    account,
    work: {
      readers: () => world.readers,
      broadcasts: () => world.broadcasts,
      subathon: async () => world.subathon,
      settleSession: async () => world.session,
    },
    async startDetached(_program, _words, env) {
      // Thrown before anything is recorded, so a refused start leaves helpers empty and writes no
      // log.
      if (!world.helperStarts) throw new Error('Access is denied.')
      helpers.push(env)
      world.onHelper()
      // Writes the start line to the log only after onHelper, so a test's hook runs while this
      // start has not yet been logged.
      await writeFile(env.QIV_LOG!, `${startLine(env.QIV_VERSION!)}\r\n`)
    },
  }
  return { core, updates: startUpdates(core, neighbours), helpers, dialogs, quits, windows }
}
