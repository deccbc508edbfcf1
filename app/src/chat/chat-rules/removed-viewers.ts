import type { RemovedViewer } from './removed-viewer.ts'
import type { Viewer } from './viewer.ts'

/** More than a raid of bots brings. */
const MOST = 5000
/** Platforms tell of support some seconds later than of removals. */
const LATER = 5000

const plain = (text = '') => text.normalize('NFKC').toLowerCase().replace(/\s+/g, ' ').trim()
const named = (name = '') => plain(name).replace(/^@/, '')

/** Chat shows paid messages with the signs that paid for them ("Cheer100 hello"); events may come without. */
const unpaid = (message: string) =>
  plain(message)
    .split(' ')
    .filter((word) => !/^[a-z]+\d+$/.test(word))
    .join(' ')

/** By what a viewer may be found. The list is long after a raid of bots, and every name on stream is looked up. */
function keysOf({ platform = '', id, account, name }: Viewer): string[] {
  const marks = [id && `id ${plain(id)}`, ...[account, name].map((each) => named(each) && `name ${named(each)}`)]
  // What says no platform, such as a list of winners, goes by the name alone.
  const homes = platform ? [plain(platform)] : ['']
  return marks.flatMap((mark) => (mark ? homes.map((home) => `${home} ${mark}`) : []))
}

/** Whether it is the same account. Several viewers can go by one shown name. */
function isSame({ platform, authorId, account, name }: RemovedViewer, viewer: Viewer): boolean {
  const isSameId = plain(authorId) === plain(viewer.id)
  // TikTok's page names accounts by their handles in some places, and by their numbers in others.
  if (authorId && viewer.id && (isSameId || platform !== 'tiktok')) return isSameId
  if (account && viewer.account) return named(account) === named(viewer.account)
  return [account, name].some((known) => known !== '' && named(known) === named(viewer.name))
}

/** A shown name alone doesn't tell: several viewers can go by it, and a ban of one must not cost another the evening. */
function isStillOut({ forGood, authorId, account, name }: RemovedViewer, viewer: Viewer): boolean {
  if (!forGood || !viewer.platform) return false
  const isSameId = authorId !== '' && plain(authorId) === plain(viewer.id)
  return isSameId || (Boolean(viewer.account) && named(account || name) === named(viewer.account))
}

const isLater = ({ at = '' }: Viewer, { removedAt }: RemovedViewer) => Date.parse(at) > Date.parse(removedAt) + LATER

/** The viewers whom platforms have removed in one evening. Whatever shows, says or posts a viewer's name asks here. */
export class RemovedViewers {
  #list: readonly RemovedViewer[] = []
  readonly #found = new Map<string, RemovedViewer[]>()

  /** Rises with every change. */
  revision = 0

  get list(): readonly RemovedViewer[] {
    return this.#list
  }

  add(viewer: RemovedViewer): void {
    if (this.#list.length >= MOST) this.replace(this.#list.slice(MOST / 10))
    this.#list = [...this.#list, viewer]
    this.revision += 1
    this.#index(viewer)
  }

  replace(viewers: readonly RemovedViewer[]): void {
    this.#list = viewers.slice(-MOST)
    this.#found.clear()
    this.revision += 1
    for (const viewer of this.#list) this.#index(viewer)
  }

  /** Whether this viewer was banned or timed out after that, or is still banned. */
  has(viewer: Viewer): boolean {
    return this.#of(viewer).some(({ banned }) => banned)
  }

  /** Whether this very message of theirs was removed. What they gave with it still counts. */
  took(words: string, viewer: Viewer): boolean {
    const said = plain(words)
    const isThat = (removed: string) => [plain(removed), unpaid(removed)].includes(said)
    return said !== '' && this.#of(viewer).some((removed) => !removed.banned && isThat(removed.words))
  }

  /** Hears that this viewer writes in chat. Answers whether that shows that they were let back in. */
  wrote(viewer: Viewer): boolean {
    const over = this.#of(viewer).filter((removed) => removed.forGood && isLater(viewer, removed))
    if (over.length === 0) return false
    this.replace(this.#list.map((removed) => (over.includes(removed) ? { ...removed, forGood: false } : removed)))
    return true
  }

  #of(viewer: Viewer): RemovedViewer[] {
    return keysOf(viewer)
      .flatMap((key) => this.#found.get(key) ?? [])
      .filter((removed) => isSame(removed, viewer) && (isStillOut(removed, viewer) || !isLater(viewer, removed)))
  }

  #index(removed: RemovedViewer): void {
    const { platform, authorId: id, account, name } = removed
    const keys = new Set([platform, ''].flatMap((home) => keysOf({ platform: home, id, account, name })))
    for (const key of keys) this.#found.set(key, [...(this.#found.get(key) ?? []), removed])
  }
}
