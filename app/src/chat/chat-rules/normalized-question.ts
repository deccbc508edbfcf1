import { plainWords } from '../../base/core/plain-words.ts'

/** The same question, typed again with other capitals, spaces or marks, has the same key. */
export const normalizedQuestion = plainWords
