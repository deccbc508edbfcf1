/*
 * Keeps the whole state in one JSON file. `openSaved` loads it, or starts afresh, and hands out
 * one live object that others change in place, calling `keep` afterwards. Writes are delayed, run
 * one after another and replace the file by a rename, so that a reader finds either the old state
 * or the new one.
 */
import { mkdir, open, readFile, rename } from 'node:fs/promises'
import { join } from 'node:path'
import type { Iso, Millis } from './contract.ts'
import { type Creator, newCreator } from './creator.ts'

/** A connected computer. Of its key only the hash is kept. */
export interface Device {
  id: string
  name: string
  creatorId: string
  keyHash: string
  connectedAt: Iso
  lastSeenAt: Iso
}

export interface Session {
  keyHash: string
  creatorId: string
  expiresAt: Millis
}

export interface SavedRelease {
  version: string
  channel: 'stable' | 'beta'
  releaseNotes: string
  sha256: string
  size: number
}

/** All that outlives a restart, in one file. */
export interface Saved {
  creators: Creator[]
  devices: Device[]
  sessions: Session[]
  releases: SavedRelease[]
  minimumVersion: string
  lastNumber: number
}

interface SavedFile {
  readonly saved: Saved
  /** Writes soon; several changes in a row cost one write. */
  keep(): void
  close(): Promise<void>
}

const WRITE_DELAY = 100
const FIRST_CREATOR = 'Robin'

/**
 * `beforeWrite` runs just before the state is turned into text, so what it changes in `saved` is
 * still part of that write.
 */
export async function openSaved(folder: string, beforeWrite: (saved: Saved) => void): Promise<SavedFile> {
  const file = join(folder, 'state.json')
  await mkdir(folder, { recursive: true })
  const saved = await load(file)
  let timer: NodeJS.Timeout | undefined
  let writing = Promise.resolve()

  const write = () => {
    // Drops a write that is still waiting. `close` is this same function, so it writes at once and
    // leaves no timer behind.
    clearTimeout(timer)
    timer = undefined
    beforeWrite(saved)
    // The text is made now and not when its turn comes, so a queued write holds the state of the
    // moment it was asked for.
    const text = JSON.stringify(saved, null, 1)
    // Writes share one temporary file, so each waits for the one before it.
    writing = writing.then(() => replace(file, text))
    return writing
  }
  const keep = () => {
    // While a timer waits, further calls change nothing: calls at 0, 30 and 90 milliseconds lead
    // to one write at about 100, with all three changes in it.
    timer ??= setTimeout(() => write().catch(explain), WRITE_DELAY)
  }
  // Brings a new or completed state into the file even if nobody changes anything.
  keep()
  return { saved, keep, close: write }
}

async function load(file: string): Promise<Saved> {
  const nothing: Saved = {
    creators: [newCreator(FIRST_CREATOR)],
    devices: [],
    sessions: [],
    releases: [],
    minimumVersion: '1.0.0',
    lastNumber: 0,
  }
  const text = await readFile(file, 'utf8').catch((error: NodeJS.ErrnoException) => {
    // Only a missing file means a fresh start. Any other failure stops the opening, since going on
    // would later write an empty state over the one that could not be read.
    if (error.code === 'ENOENT') return undefined
    throw error
  })
  if (text === undefined) return nothing
  try {
    const stored = JSON.parse(text) as Saved
    // A creator saved by an older build may lack the newest settings.
    const creators = stored.creators.map((creator) => ({ ...newCreator(creator.name), ...creator }))
    // Fields that the file lacks keep their defaults.
    return { ...nothing, ...stored, creators }
  } catch {
    // Set aside under a name with the time, or the next write would replace it. A file that parses
    // but has no list of creators comes here too, because `map` throws.
    await rename(file, `${file}.unreadable-${Date.now()}`)
    return nothing
  }
}

async function replace(file: string, text: string): Promise<void> {
  const next = `${file}.next`
  // Readable and writable by its owner only. The rename keeps these permissions.
  const handle = await open(next, 'w', 0o600)
  try {
    await handle.writeFile(text)
    // Brings the content to the disk before the rename, or a power cut could leave the final name
    // on an incomplete file.
    await handle.sync()
  } finally {
    await handle.close()
  }
  await rename(next, file)
}

function explain(error: unknown): void {
  console.error(`The control center could not save its state: ${error instanceof Error ? error.message : error}`)
}
