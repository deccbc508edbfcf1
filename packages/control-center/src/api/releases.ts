/*
 * Publishes installers and serves them, together with the release details that clients use to find
 * an update. Publishing writes the file and then lists it with its hash and size; lookups pick the
 * highest version in a channel, and the download handler accepts only versions on that list. The
 * address path doubles as the file path under the service's folder, so building and parsing it
 * must stay in step.
 */
import { createHash, randomBytes } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { reviewedBundleHost } from '../../../../app/src/chat/tiktok-live/page-map.ts'
import type { Release } from '../contract.ts'
import { LIVE_BUNDLE } from '../live-page/live-bundle.ts'
import { Refusal } from '../refusal.ts'
import type { Reply } from '../reply.ts'
import type { SavedRelease } from '../saved.ts'
import type { Answers, Service } from '../service.ts'
import { isOlder } from '../versions.ts'

const RELEASES_KEPT = 20
const FIRST_SIZE = 64 * 1024
const FIRST_VERSION = '1.0.0'
/**
 * Has to match what pathOf builds. The captured version is digits and dots only, so a path with
 * further separators does not match.
 */
const DOWNLOAD = /^\/downloads\/QIV-Tavrin-Setup-(\d+\.\d+\.\d+)\.exe$/

const pathOf = (version: string) => `/downloads/QIV-Tavrin-Setup-${version}.exe`
/**
 * The path from pathOf starts with a slash, but join treats it as a continuation and stays under
 * the folder, where resolve would jump to the root.
 */
const fileOf = (service: Service, version: string) => join(service.folder, pathOf(version))

/** Publishes a release whose installer is a file of random bytes. */
export async function publish(
  service: Service,
  { version, channel, notes, size }: { version: string; channel: 'stable' | 'beta'; notes: string; size: number },
): Promise<void> {
  const installer = randomBytes(size)
  await mkdir(join(service.folder, 'downloads'), { recursive: true })
  // The file is written before the release is listed, so a listed release never points to a file
  // whose write failed.
  await writeFile(fileOf(service, version), installer)
  const sha256 = createHash('sha256').update(installer).digest('hex')
  const others = service.saved.releases.filter((release) => release.version !== version)
  // Publishing a version again replaces its entry and moves it to the end. Beyond 20 releases the
  // entries at the front drop off the list, and their downloads are then answered with 404.
  service.saved.releases = [...others, { version, channel, releaseNotes: notes, sha256, size }].slice(-RELEASES_KEPT)
  service.keep()
}

/**
 * Provides the stable release that releaseOf and the latest endpoint take for granted with their
 * non-null assertions, so it has to run before they are asked. With a stable release already saved
 * it does nothing.
 */
export async function publishFirst(service: Service): Promise<void> {
  if (service.saved.releases.some(({ channel }) => channel === 'stable')) return
  await publish(service, { version: FIRST_VERSION, channel: 'stable', notes: 'The first release.', size: FIRST_SIZE })
}

/**
 * Compares versions rather than trusting the order of the list, so a 1.2.0 published after 1.3.0
 * does not win. An empty channel gives undefined.
 */
function newest(service: Service, channel: 'stable' | 'beta'): SavedRelease | undefined {
  const releases = service.saved.releases.filter((release) => release.channel === channel)
  return releases.reduce<SavedRelease | undefined>(
    (best, release) => (best && isOlder(release.version, best.version) ? best : release),
    undefined,
  )
}

/**
 * The artifact's fields appear twice, at the top level and under win32. The newest stable version
 * is named even when the release itself is a beta.
 */
function releaseOf(service: Service, release: SavedRelease): Release {
  const artifact = {
    downloadUrl: service.origin + pathOf(release.version),
    sha256: release.sha256,
    size: release.size,
  }
  return {
    version: release.version,
    channel: release.channel,
    stableVersion: newest(service, 'stable')!.version,
    releaseNotes: release.releaseNotes,
    ...artifact,
    artifacts: { win32: artifact },
  }
}

export function releaseAnswers(
  service: Service,
): Answers<'update' | 'GET /api/desktop/latest' | 'GET /api/desktop/tiktok-reviewed-bundles'> {
  return {
    update(_asked, { creator }) {
      // A creator without a release channel, or with one that has no releases, gets null.
      const release = creator.releaseChannel && newest(service, creator.releaseChannel)
      return release ? releaseOf(service, release) : null
    },
    'GET /api/desktop/latest': () => releaseOf(service, newest(service, 'stable')!),
    'GET /api/desktop/tiktok-reviewed-bundles': () => ({
      version: 1,
      entries: [{ path: LIVE_BUNDLE, actor: 'a', reviewedAt: '2026-01-01', host: reviewedBundleHost }],
    }),
  }
}

/** An installer, or what is left of it from `range` on. */
export async function downloadReply(service: Service, path: string, range: string | undefined): Promise<Reply> {
  const version = DOWNLOAD.exec(path)?.[1]
  const release = service.saved.releases.find((known) => known.version === version)
  if (!release) throw new Refusal(404, 'There is no such download.')
  const whole = await readFile(fileOf(service, release.version))
  const headers = { 'content-type': 'application/octet-stream', 'accept-ranges': 'bytes', 'cache-control': 'no-store' }
  // Only the open-ended form is understood, such as bytes=60000-. A missing header or any other
  // form, like bytes=0-99, ends up as NaN and gets the whole file with status 200.
  const from = Number(/^bytes=(\d+)-$/.exec(range ?? '')?.[1] ?? Number.NaN)
  if (Number.isNaN(from)) return { status: 200, headers, body: whole }
  // Offsets count from zero, so for a file of 65536 bytes 65535 is the last one that can be
  // served, and 65536 is already out of range.
  if (from >= whole.length) {
    return { status: 416, headers: { ...headers, 'content-range': `bytes */${whole.length}` }, body: '' }
  }
  // The end of the range is inclusive: from 60000 in a file of 65536 bytes this reads bytes
  // 60000-65535/65536, and the body holds the remaining 5536 bytes.
  const covered = `bytes ${from}-${whole.length - 1}/${whole.length}`
  return { status: 206, headers: { ...headers, 'content-range': covered }, body: whole.subarray(from), whole }
}
