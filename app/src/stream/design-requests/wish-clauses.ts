import { text as shortText } from '../../base/core/normalize.ts'
import { DesignQuestion } from './design-clarification.ts'
import { readWords, type Word } from './wish-words.ts'

const LONGEST_QUOTE = 60

/** As much of the creator's words as fits into a sentence. */
export function quoted(text: string): string {
  return text.length > LONGEST_QUOTE ? `${shortText(text, LONGEST_QUOTE)}…` : text
}

/** A wish that isn't understood as a whole. The message names what was unclear, for the creator. */
export class UnclearWish extends DesignQuestion {}

type Of<Kind extends Word['is']> = Extract<Word, { is: Kind }>

const names: readonly Word['is'][] = ['item', 'everything', 'it', 'foreign']

/** Begins a thought of its own: what follows doesn't belong to what was said before. */
const ORDER =
  /\b(?:but|put|move|place|position|make|set|change|turn|get|give|go|goes|take|bring|use|want|need|stick|slide|throw|slap|push|pull|drag|shift|align|line|stack)\b/i

/** One part of a wish, such as "chat a bit bigger". */
export class Clause {
  readonly text: string
  readonly words: readonly Word[]

  constructor(text: string, words: readonly Word[]) {
    this.text = text
    this.words = words
  }

  has(...kinds: readonly Word['is'][]): boolean {
    return this.words.some(({ is }) => kinds.includes(is))
  }

  all<Kind extends Word['is']>(kind: Kind): Of<Kind>[] {
    return this.words.filter((word): word is Of<Kind> => word.is === kind)
  }

  /** Nothing but names: what becomes of them stands in the clause before or after. */
  get onlyNames(): boolean {
    const lacksPartner = this.has('swap') && this.all('item').length < 2
    return lacksPartner || this.words.every(({ is }) => names.includes(is))
  }

  /** Names that belong to what was said before: "hide chat and the goal", but not "hide chat and move the goal". */
  get isAddition(): boolean {
    return this.onlyNames && !this.has('swap') && !ORDER.test(this.text)
  }

  /** Goes on with names that wait: "camera and chat to the left", but not "I want the camera and hide the chat". */
  get goesOn(): boolean {
    return !this.has('item') || names.includes(this.words[0]!.is)
  }

  /** "Hide the border" takes a line away, and no item. */
  get hidesItems(): boolean {
    return this.has('hide') && !this.has('border') && !this.all('style').some(({ style }) => style.look)
  }

  /** A line, and nothing that becomes of it: after "hide the chat", nobody knows what "and its border" asks for. */
  get onlyLine(): boolean {
    return this.has('border') && this.without('border').onlyNames && !ORDER.test(this.text)
  }

  /** "A red border, 3 pixels": nothing but a line is so wide. */
  ofLine(): Clause {
    if (this.words.some(({ is }) => is !== 'pixels')) return this
    return new Clause(
      this.text,
      this.all('pixels').map(({ pixels }) => ({ is: 'thickness', pixels })),
    )
  }

  without(...kinds: readonly Word['is'][]): Clause {
    return new Clause(
      this.text,
      this.words.filter(({ is }) => !kinds.includes(is)),
    )
  }

  with(other: Clause): Clause {
    return new Clause(`${this.text} and ${other.text}`, [...this.words, ...other.words])
  }
}

/** What a creator adds so that nothing else changes. Nothing else ever does. */
const KEPT =
  /\b(?:(?:and|but) )?(?:(?:keep|leave) (?:(?:everything|all) else|(?:all )?the (?:rest|others?)|everything|all other settings|all positions)(?: (?:unchanged|alone|the same|as is|as it is|where it is|where they are|in place))?|(?:do not|don['’]?t) (?:change|touch|move) (?:anything(?: else)?|any other items?|the rest)|nothing else|only that|that['’]?s (?:it|all))(?= *(?:$|[,.;!?]| and | but ))/gi
const KEPT_ITEM = /^(?:keep|leave) (.+?)(?: (?:where it is|as it is|as is|alone|there|unchanged|in place|the same))?$/
const POLITE =
  /^(?:(?:please|pls|thanks|thank|you|hey|hi|ok|okay|tavrin|now|so|well|cool|great|nice|yes|yeah|no|nope|perfect|awesome|looks? (?:good|great|nice)|love(?: it| that| this)?) ?)*$/
const SAVED = /^(?:(?:please|now|just|then) )*(?:apply|save)(?: it| that| this)?(?: please| now)*$/
const BREAK =
  /[,;:!?\n]+|\.(?!\d)| (?:and|then|plus|while|(?<!\bgo )with(?= (?:a|my|the) )|&|\+) |(?<!everything|all|nothing) (?=but )/i

/** The words alone, as the phrasebook writes them. */
function plain(text: string): string {
  return text
    .toLowerCase()
    .replace(/['’]s\b|['’]/g, '')
    .replace(/[^\p{L}\p{N}%#.]+/gu, ' ')
    .trim()
    .replace(/^but /, '')
    .replace(/^(.*)\b(turn|switch) (.+?)(?: back)? (on|off)$/, '$1$2 $4 $3')
    .replace(/^(.+) on$/, 'show $1')
    .replace(/\b(?:increase|enlarge|grow) (.+?)(?: size| width)? by (\d+ ?(?:%|percent))$/, '$1 $2 bigger')
    .replace(/\b(?:decrease|reduce|shrink) (.+?)(?: size| width)? by (\d+ ?(?:%|percent))$/, '$1 $2 smaller')
    .replace(/\b(?:only show|show only|keep only|show just|show nothing but) |^only /, 'hide everything except ')
    .replace(/\b(?:everything else|all else|(?:all )?the (?:rest|others))$/, 'everything except it')
    .replace(/\b(?:bring|give me|get|have|want) (.+) back$/, 'bring back $1')
    .replace(/\b(?:put|move) (.+) (?<!the )back$/, 'reset $1')
}

/** "The camera half the size of the chat" compares two items, and speaks of one. */
function namesOneThing(words: readonly Word[]): boolean {
  const joined = words.some(({ is }) => is === 'relation' || is === 'swap')
  return joined || words.filter(({ is }) => is === 'item').length < 2
}

/** "Chat left camera right": not everybody writes commas. Nothing unless each part names its item and what becomes of it. */
function unpunctuated(text: string, words: readonly Word[]): Clause[] {
  const isItem = ({ is }: Word) => is === 'item'
  const ends = words.flatMap((word, at) => (isItem(word) ? at : []))
  const cuts = isItem(words[0]!) ? [...ends, words.length] : [0, ...ends.map((at) => at + 1)]
  const parts = cuts.slice(1).map((cut, part) => words.slice(cuts[part], cut))
  const whole = cuts.at(-1) === words.length && parts.every(({ length }) => length > 1)
  return whole ? parts.map((part) => new Clause(text, part)) : []
}

const unclearPart = (text: string) =>
  `“${quoted(text)}” isn’t clear to me, so nothing changed. Name an item and what becomes of it, such as “chat to the top right”, “camera bigger” or “hide the goal”.`

function clausesOf(text: string): Clause[] {
  const words = plain(text)
  if (POLITE.test(words)) return []
  if (SAVED.test(words)) throw new UnclearWish('Only you can save a design: press Apply for that. Nothing changed.')
  const kept = readWords(KEPT_ITEM.exec(words)?.[1] ?? '')
  if (kept?.length && kept.every(({ is }) => names.includes(is))) return [new Clause(text, [{ is: 'keep' }, ...kept])]
  const read = readWords(words)
  if (read && read.length > 0) {
    const clauses = namesOneThing(read) ? [new Clause(text, read)] : unpunctuated(text, read)
    if (clauses.length > 0) return clauses
  }
  throw new UnclearWish(unclearPart(text))
}

/** "Switch chat and camera", unlike "switch to glass and hide chat". */
const SWITCHED = /\bswitch (?=(?:the |my )?\w+ (?:and|with) (?:the |my )?\w+(?: around| places| please)?\W*$)/i

/** The parts of a wish. Throws unless every one of them is understood. */
export function readClauses(prompt: string): Clause[] {
  const parts = ` ${prompt} `.replace(/\s+/g, ' ').replace(KEPT, '.').replace(SWITCHED, 'swap ').split(BREAK)
  const clauses: Clause[] = []
  let waiting: Clause | undefined
  for (const clause of parts.flatMap((part) => clausesOf(part.trim()))) {
    if (clause.has('keep')) {
      clauses.unshift(clause)
      continue
    }
    if (waiting && !clause.goesOn) clauses.push(waiting)
    const before = clauses.at(-1)
    const whole: Clause = waiting && clause.goesOn ? waiting.with(clause) : clause
    const joined = before?.has('border', 'style') ? whole.ofLine() : whole
    waiting = undefined
    if (before?.has('hide') && joined.onlyLine) throw new UnclearWish(unclearPart(joined.text))
    // "Up and to the left."
    if (before?.has('nudge') && joined.words.every(({ is }) => is === 'area'))
      clauses.splice(-1, 1, before.with(joined))
    else if (!joined.onlyNames) clauses.push(joined)
    // "Hide chat and the goal."
    else if (before?.words.at(-1)?.is === 'item' && joined.isAddition) clauses.splice(-1, 1, before.with(joined))
    else waiting = joined
  }
  // "Hide the chat border and the goal" may hide the goal, or its border.
  const isClear = !clauses.at(-1)?.has('hide', 'keep') || clauses.at(-1)?.hidesItems
  const last = waiting?.isAddition && isClear ? clauses.pop() : undefined
  if (waiting) clauses.push(last?.with(waiting) ?? waiting)
  return clauses
}
