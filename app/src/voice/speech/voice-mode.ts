import { whenNeeded } from '../../base/core/when-needed.ts'

/**
 * Cuts a message into the pieces that the voice makes one after another: sentence by sentence, the first one alone, so
 * that it is heard soon. Lengths count UTF-16 units.
 */

/** No piece is longer. */
const SPEECH_WHOLE_LIMIT = 200
/** A later piece that is shorter takes the next sentence with it, for a row of them sounds chopped. */
const SHORT_SENTENCE = 40
/** The least length at which an overlong sentence is cut before a joining word or after a pause mark. */
const RUN_ON_MINIMUM = 80

/** Ending marks with the quotes and brackets that they close. A point within a word or a number is followed by neither. */
const SENTENCE_END = /[.!?…。！？]+["'”’)\]]*(?=\s)/g
const ABBREVIATIONS = /(?:^|[\s(])(?:mr|mrs|ms|dr|st|jr|sr|vs|e\.g|i\.e)\.$/i
const LONGEST_ABBREVIATION = 8

const JOINING_WORD = /\s(?:and|but|so|because|then|or)(?![A-Za-z0-9_])/gi
const STRONG_PAUSE = /[;:](?=\s)/g
const COMMA = /,(?=\s)/g
const SPACE = /\s/g

function sentencesOf(text: string): string[] {
  const sentences: string[] = []
  let start = 0
  for (const { 0: marks, index } of text.matchAll(SENTENCE_END)) {
    const end = index + marks.length
    if (marks === '.' && ABBREVIATIONS.test(text.slice(Math.max(start, end - LONGEST_ABBREVIATION), end))) continue
    sentences.push(text.slice(start, end).trim())
    start = end
  }
  return [...sentences, text.slice(start).trim()].filter(Boolean)
}

function matches(window: string, pattern: RegExp, minimum: number): number[] {
  return [...window.matchAll(pattern)].map(({ index }) => index).filter((index) => index >= minimum)
}

function firstMatch(window: string, pattern: RegExp, minimum: number): number {
  return matches(window, pattern, minimum)[0] ?? -1
}

function lastMatch(window: string, pattern: RegExp, minimum: number): number {
  return matches(window, pattern, minimum).at(-1) ?? -1
}

const characters = whenNeeded(() => new Intl.Segmenter())

/** Where to cut so that no emoji, flag or accented letter is taken apart. */
function graphemeBoundaryAtOrBefore(text: string, limit: number): number {
  let boundary = 0
  for (const { index } of characters().segment(text)) {
    if (index > limit) break
    boundary = index
  }
  if (boundary > 0) return boundary
  // One character alone is longer than a piece; a pair of surrogates still stays whole.
  return /[\uD800-\uDBFF]/.test(text.charAt(limit - 1)) ? limit - 1 : limit
}

/** The most natural place for a cut that leaves a first part of at most `maximum`. */
function cutOf(text: string, maximum: number): number {
  const window = text.slice(0, maximum + 1)
  const minimum = Math.min(RUN_ON_MINIMUM, Math.floor(0.4 * maximum))
  const join = firstMatch(window, JOINING_WORD, minimum)
  if (join >= 0) return join
  for (const mark of [STRONG_PAUSE, COMMA]) {
    const pause = lastMatch(window, mark, minimum)
    if (pause >= 0) return pause + 1
  }
  const space = lastMatch(window, SPACE, 1)
  return space > 0 ? space : graphemeBoundaryAtOrBefore(text, maximum)
}

/** The parts of one sentence that is too long for a piece. */
function splitRunOn(sentence: string, maximum: number): string[] {
  const parts: string[] = []
  let rest = sentence
  while (rest.length > maximum) {
    const cut = cutOf(rest, maximum)
    parts.push(rest.slice(0, cut).trim())
    rest = rest.slice(cut).trim()
  }
  return [...parts, rest].filter(Boolean)
}

export function speechChunks(text: string, maximum = SPEECH_WHOLE_LIMIT): string[] {
  const whole = text.trim()
  const sentences = sentencesOf(whole)
  if (sentences.length <= 1 && whole.length <= maximum) return whole ? [whole] : []

  const units = sentences.flatMap((sentence) =>
    sentence.length > maximum ? splitRunOn(sentence, maximum) : [sentence],
  )
  const pieces: string[] = []
  for (const unit of units) {
    const previous = pieces.at(-1) ?? ''
    const joins = pieces.length > 1 && previous.length < SHORT_SENTENCE && previous.length + 1 + unit.length <= maximum
    if (joins) pieces[pieces.length - 1] = `${previous} ${unit}`
    else pieces.push(unit)
  }
  return pieces
}
