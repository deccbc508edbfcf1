import { type FileHandle, mkdir, open, readFile, rm, stat, statfs, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isOutOfRoom } from '../../core/main/index.ts'
import { wait } from '../../core/wait.ts'

export interface UpdateDownloadOptions {
  url: string
  /** In bytes, exactly. */
  size: number
  sha256: string
  /** Where the bytes are gathered. What they belong to lies beside it, in a file of the same name and ".json". */
  partial: string
  /** Told how much is on disk, also of earlier calls. */
  progress(received: number, size: number): void
  /** Asked before every piece: its words stop the download, which goes on from there the next time. */
  stop?: () => Promise<string | undefined>
  fetch?: typeof fetch
  /** Silence that ends an attempt. */
  stallMs?: number
  attempts?: number
  wait?: (milliseconds: number) => Promise<void>
}

const STALL_MS = 90_000
const ATTEMPTS = 6
const FIRST_PAUSE = 2000
const LONGEST_PAUSE = 30_000
const MEGABYTE = 1024 * 1024
/** The last of a disk belongs to what the creator saves and records. */
const LEFT_FREE = 1024 * MEGABYTE

/** The download was stopped by whoever asked for it. */
export class UpdateDownloadStopped extends Error {
  override readonly name = 'UpdateDownloadStopped'
}

/** No further attempt would end otherwise. */
class UpdateDownloadRefused extends Error {}

export function downloadPercent(received: number, size: number): number {
  return Math.min(100, Math.floor((received / size) * 100))
}

export function updateDownloadStatus(received: number, size: number): string {
  const megabytes = (bytes: number) => Math.round(bytes / MEGABYTE)
  return `Downloading update… ${downloadPercent(received, size)}% (${megabytes(received)} of ${megabytes(size)} MB)`
}

const descriptionFile = (partial: string) => `${partial}.json`

function descriptionOf({ url, size, sha256 }: UpdateDownloadOptions): string {
  return JSON.stringify({ url, size, sha256: sha256.toUpperCase() })
}

export async function discardUpdatePartial(partial: string): Promise<void> {
  for (const file of [partial, descriptionFile(partial)]) await rm(file, { force: true }).catch(() => {})
}

async function resumableBytes(options: UpdateDownloadOptions): Promise<number> {
  try {
    if ((await readFile(descriptionFile(options.partial), 'utf8')) !== descriptionOf(options)) return 0
    const { size } = await stat(options.partial)
    return size < options.size ? size : 0
  } catch {
    return 0
  }
}

/** In this order, so that bytes of another release never pass for this one's. */
async function beginAnew(options: UpdateDownloadOptions): Promise<void> {
  await mkdir(dirname(options.partial), { recursive: true })
  await rm(options.partial, { force: true })
  await writeFile(descriptionFile(options.partial), descriptionOf(options))
}

async function checkRoom({ partial, size }: UpdateDownloadOptions, resumed: number): Promise<void> {
  const { bavail, bsize } = await statfs(dirname(partial))
  if (bavail * bsize >= size - resumed + LEFT_FREE) return
  throw new Error("The update needs more room on this computer's disk. Free some space, then try again.")
}

/** The sign-in page of a café's network answers every address, and must not be taken for a piece of the installer. */
function isPage(response: Response): boolean {
  return /^text\/html\b/i.test(response.headers.get('content-type') ?? '')
}

/** At which byte of the file the answer begins. */
function beginningOf({ status, headers }: Response): number {
  return status === 206 ? Number(/^bytes (\d+)-/.exec(headers.get('content-range') ?? '')?.[1]) : 0
}

async function writeAll(file: FileHandle, bytes: Uint8Array): Promise<void> {
  for (let at = 0; at < bytes.length; ) at += (await file.write(bytes, at)).bytesWritten
}

/** One request. Answers how many bytes are on disk once it has ended. */
async function attempt(options: UpdateDownloadOptions, resumed: number): Promise<number> {
  const { url, size, partial, progress, stop, stallMs = STALL_MS } = options
  const request = new AbortController()
  const stall = setTimeout(() => request.abort(new Error('The update server went silent.')), stallMs)
  let file: FileHandle | undefined
  try {
    const response = await (options.fetch ?? fetch)(url, {
      redirect: 'error',
      signal: request.signal,
      headers: { 'accept-encoding': 'identity', ...(resumed > 0 && { range: `bytes=${resumed}-` }) },
    })
    let received = beginningOf(response)
    // Bytes from any other place would spoil the file: the next attempt asks for the whole.
    const continues = received === 0 || received === resumed
    if (!continues && !isPage(response)) await discardUpdatePartial(partial)
    if (!response.ok || !response.body || isPage(response) || !continues) {
      throw new Error(`The update download could not be started (HTTP ${response.status}).`)
    }
    progress(received, size)
    file = await open(partial, received > 0 ? 'a' : 'w')
    for await (const piece of response.body) {
      stall.refresh()
      if (received + piece.length > size) throw new UpdateDownloadRefused('Update exceeded its expected size.')
      const reason = await stop?.()
      if (reason) throw new UpdateDownloadStopped(reason)
      await writeAll(file, piece)
      received += piece.length
      progress(received, size)
    }
    await file.sync()
    return received
  } finally {
    clearTimeout(stall)
    request.abort()
    await file?.close()
  }
}

/**
 * Brings an installer onto the disk, however often the connection breaks off. It only counts the bytes: whether they are
 * the right ones is for the caller to check.
 */
export async function downloadUpdateFile(options: UpdateDownloadOptions): Promise<void> {
  const { size, partial, attempts = ATTEMPTS } = options
  if (!Number.isSafeInteger(size) || size <= 0) {
    throw new Error('The update size is missing, so the download cannot be checked.')
  }
  let cause: unknown
  for (let number = 0; number < attempts; number += 1) {
    if (number > 0) await (options.wait ?? wait)(Math.min(LONGEST_PAUSE, FIRST_PAUSE * 2 ** (number - 1)))
    const resumed = await resumableBytes(options)
    if (resumed === 0) await beginAnew(options)
    await checkRoom(options, resumed)
    try {
      if ((await attempt(options, resumed)) === size) return
      cause = new Error('The update download ended early.')
    } catch (error) {
      if (error instanceof UpdateDownloadStopped) throw error
      if (error instanceof UpdateDownloadRefused || isOutOfRoom(error)) {
        await discardUpdatePartial(partial)
        throw error
      }
      cause = error
    }
  }
  throw new Error(
    'The update download kept stopping, so it was paused. It will continue from where it stopped next time.',
    { cause },
  )
}
