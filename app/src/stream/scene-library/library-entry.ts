import { hasWords } from '../../base/core/has-words.ts'
import { designCollection, type StreamDesignCollection } from '../stream-design/design-collections.ts'

/** Something that a creator can find in the library and put on their stream. */
export interface LibraryEntry {
  id: string
  name: string
  /** One plain sentence. */
  sentence: string
  category: string
  /** Further words by which it is found. */
  tags: readonly string[]
  /** It answers what happens on the stream. */
  reacts: boolean
  /** It moves on its own. */
  animated?: boolean
  /** The design collection that it belongs to. */
  design?: StreamDesignCollection['id']
  /** It is shown, and can't be added yet. */
  soon?: true
}

/** The theme that an entry belongs to, as the creator reads it. */
export function themeNameOf({ design }: Pick<LibraryEntry, 'design'>): string {
  return designCollection(design)?.name ?? 'Theme'
}

/** An entry is found by parts of words, in any order. */
export function matchesQuery(entry: LibraryEntry, query: string): boolean {
  const { name, sentence, category, tags, design } = entry
  return hasWords([name, sentence, category, design ? themeNameOf(entry) : '', ...tags].join(' '), query)
}
