/*
 * Starts the setup program once its files match the metadata beside them, and lets one run at a
 * time. `open` looks at the account and the output first, then hashes the setup, the host and the
 * app, looks at the account and the output again, and launches. `status` takes the same path
 * without the app's hash and without a launch. A check that fails throws through `demand`;
 * `status` turns that into "not available", while `open` passes it on.
 */
import { spawn } from 'node:child_process'
import type { Stats } from 'node:fs'
import { lstat, readFile } from 'node:fs/promises'
import { isAbsolute, join } from 'node:path'
import { sha256File } from '../../../base/core/main/index.ts'
import { isCount, record } from '../../../base/core/normalize.ts'
import { isSha256 } from './component-check.ts'

/** A program that goes on when the app ends. */
export interface DetachedProgram {
  once(event: 'spawn' | 'exit' | 'error', listener: (error?: unknown) => void): this
  unref(): void
}

export interface ComponentLauncherOptions {
  /** The folder of the app's own executable. */
  root: string
  /** The app's. */
  version: string
  /** This release has the frame designer, and the app is installed. */
  enabled: boolean
  /** Whether this account may set it up. */
  authorized(): boolean
  /** A preview, a recording or a stream runs. */
  blocked(): boolean
  launch?(program: string, folder: string): DetachedProgram
}

/** Written by the build beside the programs that it names. */
interface SetupMetadata {
  setupSha256: string
  hostSha256: string
  /**
   * Compared in `open` alone: `status` can say available although the app's file doesn't match.
   */
  tavrinSha256: string
  setupBytes: number
}

interface Fingerprint {
  sha256: string
  bytes: number
}

const files = {
  setup: 'QIV-Local-Design-Component-Setup.exe',
  host: 'QIV-Local-Design-Host.exe',
  app: 'QIV Tavrin.exe',
  metadata: 'QIV-Local-Design-Component-Setup.json',
} as const

/**
 * The limits are applied to the size from `lstat`, so a file that is too large is refused before
 * it is read.
 */
const MIB = 1024 * 1024
const LARGEST_HELPER = 4 * MIB
const LARGEST_APP = 256 * MIB
const LARGEST_METADATA = 8192

const texts = {
  noFolder: 'Absolute installation required',
  noSetup: 'Setup unavailable',
  foreign: 'Component setup does not match this installation.',
  changed: 'Component setup changed. Reopen Tavrin.',
  account: 'Local frame design setup is unavailable for this account.',
  open: 'Local frame design setup is already open.',
  busy: 'Stop preview, recording and streaming before opening local frame design setup.',
  moved: 'Your account or output changed. Reopen setup after stopping output.',
  failed: 'Local frame design setup could not be opened.',
} as const

/**
 * Narrows as well as throws: after the call the compiler takes the condition as true.
 */
function demand(holds: boolean, otherwise: keyof typeof texts): asserts holds {
  if (!holds) throw new Error(texts[otherwise])
}

/** A file of its own, which no other name can change. */
function isOwnFile(found: Stats, most: number): boolean {
  // Relies on `lstat`, for which a link is not a file. The limit itself is allowed: metadata of
  // 8192 bytes pass, 8193 don't.
  return found.isFile() && found.nlink === 1 && found.size > 0 && found.size <= most
}

async function hashed(path: string, most: number): Promise<Fingerprint> {
  const before = await lstat(path)
  demand(isOwnFile(before, most), 'foreign')
  const sha256 = await sha256File(path)
  const after = await lstat(path)
  // Hashing takes time, so the file is compared with itself afterwards. `dev` and `ino` tell one
  // that was swapped under the same name, the others one that was written to meanwhile.
  const traits = ['dev', 'ino', 'size', 'mtimeMs', 'ctimeMs'] as const
  demand(
    traits.every((trait) => before[trait] === after[trait]),
    'changed',
  )
  return { sha256, bytes: after.size }
}

function start(program: string, folder: string): DetachedProgram {
  // Without shared pipes, and detached, the program can outlive the app.
  return spawn(program, [], { cwd: folder, detached: true, stdio: 'ignore' })
}

/** Opens the setup program of the frame designer: only the one that this installation came with. */
export class LocalDesignComponentLauncher {
  readonly #options: ComponentLauncherOptions
  /**
   * Set from the launch until the program exits or fails to start; while it is set, `open`
   * refuses.
   */
  #setup: DetachedProgram | undefined
  #opening = false

  constructor(options: ComponentLauncherOptions) {
    demand(isAbsolute(options.root), 'noFolder')
    this.#options = options
  }

  async status(): Promise<{ available: boolean }> {
    const { enabled, authorized } = this.#options
    if (!enabled || !authorized()) return { available: false }
    try {
      await this.#check()
      // Asked again, since the account may have changed during the hashing. Running output isn't
      // considered here, so `open` may still refuse as busy.
      return { available: authorized() }
    } catch {
      return { available: false }
    }
  }

  /** Answers once the setup has started. `guard` throws when whoever asks may not. */
  async open(guard: () => void): Promise<void> {
    const { enabled, authorized, blocked } = this.#options
    guard()
    demand(enabled && authorized(), 'account')
    demand(!this.#setup && !this.#opening, 'open')
    demand(!blocked(), 'busy')
    // Set with no `await` since the test above, so two calls can't both get past it. It covers the
    // time before `#setup` is known.
    this.#opening = true
    try {
      const { tavrinSha256 } = await this.#check()
      const app = await hashed(this.#path('app'), LARGEST_APP)
      demand(app.sha256 === tavrinSha256, 'foreign')
      guard()
      // Nothing is awaited between this and the launch, so the answers still hold when the program
      // starts.
      demand(authorized() && !blocked(), 'moved')
      await this.#start()
    } finally {
      this.#opening = false
    }
  }

  #path(name: keyof typeof files): string {
    return join(this.#options.root, files[name])
  }

  async #check(): Promise<SetupMetadata> {
    // Read first, so that metadata for another version end the check before anything is hashed.
    const metadata = await this.#metadata()
    const setup = await hashed(this.#path('setup'), LARGEST_HELPER)
    const host = await hashed(this.#path('host'), LARGEST_HELPER)
    const known = setup.sha256 === metadata.setupSha256 && setup.bytes === metadata.setupBytes
    demand(known && host.sha256 === metadata.hostSha256, 'foreign')
    return metadata
  }

  async #metadata(): Promise<SetupMetadata> {
    const { version } = this.#options
    const path = this.#path('metadata')
    demand(isOwnFile(await lstat(path), LARGEST_METADATA), 'noSetup')
    const said = record(JSON.parse(await readFile(path, 'utf8')))
    const { setupSha256, hostSha256, tavrinSha256, nativeModelReviewSha256, setupBytes, buildVersion } = said
    const pinned = [setupSha256, hostSha256, tavrinSha256, nativeModelReviewSha256].every(isSha256)
    const sized = isCount(setupBytes) && setupBytes > 0 && setupBytes <= LARGEST_HELPER
    const build = /^(\d+\.\d+\.\d+)\.\d+$/.exec(String(buildVersion))
    demand(said.schema === 1 && pinned && sized && build?.[1] === version, 'foreign')
    return said as unknown as SetupMetadata
  }

  async #start(): Promise<void> {
    const { root, launch = start } = this.#options
    try {
      const setup = launch(this.#path('setup'), root)
      this.#setup = setup
      // A late exit of an earlier program must not clear one that was launched since.
      setup.once('exit', () => {
        if (this.#setup === setup) this.#setup = undefined
      })
      // Both listeners are attached in the same turn as the launch, before either event can come.
      await new Promise<void>((resolve, reject) => setup.once('spawn', () => resolve()).once('error', reject))
      setup.unref()
    } catch {
      // A program that failed to start may give no exit, so it is cleared here; otherwise each
      // later `open` would be told that the setup is open.
      this.#setup = undefined
      throw new Error(texts.failed)
    }
  }
}
