import type { LibraryView } from './library-search.ts'

/** What the creator looks for in the library. A search goes through every part of it, and leads back once it is emptied. */
export class LibraryQuery {
  #view: LibraryView = 'themes'
  #words = ''
  /** Where an emptied search leads back to. */
  #before: LibraryView | undefined
  /** Keeps only some entries of a part. */
  chip = 'all'

  get view(): LibraryView {
    return this.#view
  }

  get words(): string {
    return this.#words
  }

  open(view: LibraryView, words = ''): void {
    this.#words = words
    this.#view = words ? 'all' : view
    this.#before = words && view !== 'all' ? view : undefined
    this.chip = 'all'
  }

  /** Turns to one part, with the same words. */
  choose(view: LibraryView): void {
    this.#view = view
    this.#before = undefined
    this.chip = 'all'
  }

  type(words: string): void {
    this.#words = words
    if (words && this.#view !== 'all') {
      this.#before = this.#view
      this.#view = 'all'
      this.chip = 'all'
    } else if (!words && this.#before) {
      this.#view = this.#before
      this.#before = undefined
    }
  }
}
