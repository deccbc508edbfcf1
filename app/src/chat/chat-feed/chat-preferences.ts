import { isRecord } from '../../base/core/normalize.ts'

/** The browser's own storage: unlike with `PageStorage`, values that can't be read stay as they are. */
type RawStorage = Pick<Storage, 'getItem' | 'setItem'>

/** Replies that the creator approved, by the question that they answer. */
export type ApprovedAnswers = Record<string, string>

const MOST_ANSWERS = 250
/** Earlier releases kept one library for every creator. The first one who signs in takes a copy of it. */
const olderLibrary = 'qiv-approved-answer-library'
const olderLibraryOwner = 'qiv-approved-answer-library-migrated'
const unsafeKeys = ['__proto__', 'constructor', 'prototype']

export function creatorChatPreferenceKey(kind: 'answers' | 'welcomes', creatorId: string): string | undefined {
  return creatorId ? `qiv-chat-${kind}:${encodeURIComponent(creatorId)}` : undefined
}

function readStored(read: () => string | null | undefined): unknown {
  try {
    return JSON.parse(read() ?? 'null')
  } catch {
    // A preference that can't be read counts as none. It stays as it is on disk.
    return undefined
  }
}

export function readApprovedAnswers(read: () => string | null | undefined): ApprovedAnswers {
  const stored = readStored(read)
  if (!isRecord(stored)) return {}
  const answers = Object.entries(stored).filter(
    (entry): entry is [string, string] => typeof entry[1] === 'string' && !unsafeKeys.includes(entry[0]),
  )
  return Object.fromEntries(answers.slice(-MOST_ANSWERS))
}

/** The library with one more answer. A question that is known keeps its place; beyond the bound the oldest go. */
export function withApprovedAnswer(answers: ApprovedAnswers, question: string, answer: string): ApprovedAnswers {
  if (!question || unsafeKeys.includes(question)) return answers
  return Object.fromEntries(Object.entries({ ...answers, [question]: answer }).slice(-MOST_ANSWERS))
}

/** Answers whether they could be kept. */
export function saveApprovedAnswers(storage: RawStorage, creatorId: string, answers: ApprovedAnswers): boolean {
  const key = creatorChatPreferenceKey('answers', creatorId)
  if (!key) return false
  try {
    storage.setItem(key, JSON.stringify(answers))
    return true
  } catch {
    return false
  }
}

/** The viewers whom the assistant has welcomed. */
export function readSpokenWelcomes(read: () => string | null | undefined): Set<string> {
  const stored = readStored(read)
  return new Set(Array.isArray(stored) ? stored.filter((key) => typeof key === 'string') : [])
}

/** The creator's approved answers; for the first creator on this computer those of the older library. */
export function readCreatorApprovedAnswers(storage: RawStorage, creatorId: string): ApprovedAnswers {
  const key = creatorChatPreferenceKey('answers', creatorId)
  if (!key) return {}
  try {
    const own = storage.getItem(key)
    return own === null ? claimOlderLibrary(storage, creatorId, key) : readApprovedAnswers(() => own)
  } catch {
    return {}
  }
}

function claimOlderLibrary(storage: RawStorage, creatorId: string, key: string): ApprovedAnswers {
  const owner = storage.getItem(olderLibraryOwner)
  if (owner !== null && owner !== creatorId) return {}
  const library = storage.getItem(olderLibrary)
  if (library === null) return {}
  const answers = readApprovedAnswers(() => library)
  // The owner is written first: should the copy fail, the answers must not go to the next creator.
  if (owner === null) storage.setItem(olderLibraryOwner, creatorId)
  storage.setItem(key, JSON.stringify(answers))
  return answers
}
