/*
 * Turns a short request into a Halloween design, or refines a given one, by fixed word lists
 * alone. The prompt is cut into parts at punctuation, "and" and "with"; one unknown word refuses
 * the whole request. Each part then changes a copy of the normalized design in turn, and colours
 * are chosen last, over all parts together. Amounts may leave their range on the way, because
 * normalizeStreamDesign brings them back at the end. The summary compares the normalized designs
 * from before and after, so a step that the range swallowed isn't reported.
 */
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'
import { halloweenColours, halloweenMoods, halloweenWords } from './halloween-words.ts'

export type HalloweenDraftResult =
  { ok: true; changed: boolean; design: StreamDesignSettings; summary: string[] } | { ok: false; message: string }

const HELP =
  'This first version makes Halloween designs using the existing pumpkins, bats and fog. Try “Halloween inspired, purple and orange”, “gentler”, “fewer bats”, “thinner frame” or “no animation”.'
const UNCHANGED = 'Nothing changed: the design is already like that.'

const COLLECTION = 'midnight-halloween'

/** By how much one request changes each. What goes too far stops at the end of its range. */
const steps = { glow: 15, thickness: 2, motionSpeed: 2, spookyFrequency: 30 } as const
type Amount = keyof typeof steps
/**
 * The glow that "turn on the glow" gives to a design whose glow is 0.
 */
const USUAL_GLOW = 35

const more = ['more', 'increase', 'higher', 'some']
const less = ['less', 'fewer', 'reduce', 'reduced', 'lower']
const none = ['no', 'without', 'off', 'remove', 'stop', 'disable']
const directions = [...more, ...less, ...none]
/**
 * The words that name what a part is about. "Often" and "frequency" count as figures, so "more
 * often" works like "more bats".
 */
const things = {
  glow: ['glow', 'glowing'],
  frame: ['frame', 'frames', 'border', 'borders'],
  figures: ['bat', 'bats', 'pumpkin', 'pumpkins', 'fog', 'eyes', 'often', 'frequent', 'frequency'],
  animation: ['animation', 'animations', 'motion', 'animated', 'animate', 'movement'],
} as const

/** What one part of a request says, such as "fewer bats". */
class Part {
  readonly #words: readonly string[]
  /** The words that say more, less or none. "No glow and animation" says it once for both parts. */
  readonly #direction: readonly string[]

  /**
   * A part without a direction of its own takes over the one before it, but only if it holds
   * nothing but names of things. In "fewer bats and pumpkins" the second part is also fewer; in
   * "no glow and purple" the colour takes over nothing. The direction handed on may itself be
   * inherited, so it carries through a longer list.
   */
  constructor(words: readonly string[], before: Part | undefined) {
    this.#words = words
    const own = words.filter((word) => directions.includes(word))
    const bare = words.every((word) =>
      Object.values(things).some((names) => (names as readonly string[]).includes(word)),
    )
    this.#direction = before && own.length === 0 && bare ? before.#direction : own
  }

  has(...words: readonly string[]): boolean {
    return words.some((word) => this.#words.includes(word))
  }

  /** 1 for more, -1 for less, 0 for neither. */
  get way(): number {
    const says = (words: readonly string[]) => this.#direction.some((word) => words.includes(word))
    // A part that says both more and less comes out as 0.
    return Number(says(more)) - Number(says(less))
  }

  get isOff(): boolean {
    return this.#direction.some((word) => none.includes(word))
  }

  get colours(): string[] {
    // "No purple" asks for no purple.
    const named = this.#words.filter((_, at) => !none.includes(this.#words[at - 1] ?? ''))
    // A mood stands for its two colour names, as potion does for green and purple. A colour names
    // itself, and other words give nothing.
    return named.flatMap((word) => halloweenMoods[word] ?? (Object.hasOwn(halloweenColours, word) ? [word] : []))
  }
}

/** Nothing when a word isn't known. */
function partsOf(prompt: string): Part[] | undefined {
  const parts: Part[] = []
  for (const text of prompt.toLowerCase().split(/[,.;:!?]+|\b(?:and|with)\b/)) {
    // Hyphens and other signs separate words too, so "Halloween-inspired" is looked up as two.
    const words = text.split(/[^\p{L}\p{N}]+/u).filter(Boolean)
    // One unknown word drops the whole prompt, so a request is never carried out in half.
    if (!words.every((word) => halloweenWords.has(word))) return undefined
    // A part with "keep" asks for no change and is left out, though its words must still be known.
    // The next part then looks back to the last one that was taken in.
    if (words.length > 0 && !words.includes('keep')) parts.push(new Part(words, parts.at(-1)))
  }
  return parts
}

/**
 * Counts a missing amount as 0 and doesn't check the range, which is left to the normalizing at
 * the end of the draft.
 */
function step(design: StreamDesignSettings, name: Amount, times: number): void {
  design[name] = (design[name] ?? 0) + times * steps[name]
}

function changeFigures(design: StreamDesignSettings, part: Part): void {
  // A higher spookyFrequency means fewer bats, hence the minus: "more bats" goes from 60 to 30.
  // "No bats" adds three steps, 90 in all, which ends at the top of the range from any start.
  if (part.has(...things.figures)) step(design, 'spookyFrequency', part.isOff ? 3 : -part.way)
  if (part.has('occasionally', 'occasional')) step(design, 'spookyFrequency', 1)
  // Comes after the steps, so "regular" wins over them within the same part.
  if (part.has('regular')) design.spookyFrequency = 30
  const levels = ['subtle', 'balanced', 'bold'] as const
  const named = levels.find((level) => part.has(level))
  // One level up or down from the present one. Beyond subtle or bold there is no such entry, and
  // the level stays: "more intensity" turns balanced into bold and leaves bold alone.
  const next = levels[levels.indexOf(design.spookyIntensity ?? 'balanced') + part.way]
  design.spookyIntensity = named ?? (part.has('intensity') && next ? next : design.spookyIntensity) ?? 'balanced'
}

function changeMotion(design: StreamDesignSettings, part: Part): void {
  // A higher motionSpeed means slower movement, so "slower" counts as plus one. The bats follow
  // the same step: "slower" adds 2 to motionSpeed and 30 to spookyFrequency.
  const slower = Number(part.has('slow', 'slower')) - Number(part.has('fast', 'faster'))
  const speed = slower || (part.has('speed') ? -part.way : 0)
  step(design, 'motionSpeed', speed)
  step(design, 'spookyFrequency', speed)
  if (!part.has(...things.animation)) return
  // "Less animation" slows things down and returns before motion is set, so it neither stops a
  // moving design nor starts a still one.
  if (part.way < 0) {
    step(design, 'motionSpeed', 1)
    return
  }
  design.motion = !part.isOff
  // Without motion the reactions and rewards go as well. Switching motion on later doesn't bring
  // these two back.
  if (part.isOff) Object.assign(design, { spookyReactions: false, spookyRewards: false })
}

function changeLight(design: StreamDesignSettings, part: Part): void {
  const brighter = Number(part.has('bright', 'brighter')) - Number(part.has('dim', 'dimmer'))
  step(design, 'glow', brighter)
  if (part.has(...things.glow)) {
    // Off is looked at first and sets 0 outright. "On" fills in the usual glow only where there is
    // none, so a glow of 20 stays 20.
    if (part.isOff) design.glow = 0
    else if (part.has('on', 'enable')) design.glow ||= USUAL_GLOW
    else step(design, 'glow', part.way)
  }
  step(design, 'thickness', Number(part.has('thick', 'thicker')) - Number(part.has('thin', 'thinner')))
  // A frame always stays, as thin as it can be.
  if (part.isOff && part.has(...things.frame)) design.thickness = 1
}

/**
 * Hands the part to the three groups of changes, which pass over words that aren't theirs. The
 * gentle words come last and touch several settings at once: glow 35 becomes 20, motionSpeed 6
 * becomes 8, and the decorations end up subtle even if the same part named another level.
 */
function change(design: StreamDesignSettings, part: Part): void {
  changeLight(design, part)
  changeFigures(design, part)
  changeMotion(design, part)
  if (!part.has('gentle', 'gentler', 'softer', 'soft', 'calmer', 'calm')) return
  step(design, 'glow', -1)
  step(design, 'motionSpeed', 1)
  design.spookyIntensity = 'subtle'
}

/**
 * Takes the first two colours across all parts as primary and secondary, and ignores further ones.
 * A single colour goes to the primary unless "secondary" is said somewhere: "pink secondary"
 * changes the secondary and leaves the primary.
 */
function colour(design: StreamDesignSettings, parts: readonly Part[]): void {
  const [first, second] = parts.flatMap((part) => part.colours).map((name) => halloweenColours[name]!)
  const onlySecond = !second && parts.some((part) => part.has('secondary'))
  if (first && !onlySecond) design.primary = first
  const other = onlySecond ? first : second
  if (other) design.secondary = other
}

/** What became of a design, for the creator. */
function summaryOf(before: StreamDesignSettings, after: StreamDesignSettings): string[] {
  const rises = (name: Amount) => Math.sign((after[name] ?? 0) - (before[name] ?? 0))
  const told: Readonly<Record<Amount, readonly [lower: string, higher: string]>> = {
    glow: ['Less glow.', 'More glow.'],
    thickness: ['A thinner frame.', 'A thicker frame.'],
    motionSpeed: ['Faster movement.', 'Slower movement.'],
    spookyFrequency: ['More bats.', 'Fewer bats.'],
  }
  // The sign picks the sentence: -1 gives index 0, 1 gives index 1. An unchanged amount gives 0.5,
  // where there is no entry, and so says nothing.
  const amounts = (Object.keys(told) as Amount[]).flatMap((name) => told[name][(rises(name) + 1) / 2] ?? [])
  const repainted = before.primary !== after.primary || before.secondary !== after.secondary
  return [
    ...(repainted ? ['New colors.'] : []),
    ...amounts,
    ...(before.spookyIntensity === after.spookyIntensity ? [] : [`Decorations are ${after.spookyIntensity}.`]),
    ...(before.motion === after.motion ? [] : [after.motion ? 'It moves.' : 'Nothing moves any more.']),
  ]
}

/** A Halloween look in a few plain words. Refines the given design, and leaves the object as it is. */
export function draftHalloweenDesign(prompt: string, current?: StreamDesignSettings): HalloweenDraftResult {
  const parts = partsOf(prompt)
  // An unknown word and a prompt without any usable part get the same help text.
  if (!parts || parts.length === 0) return { ok: false, message: HELP }
  // Motion is on unless the given design says otherwise, while the collection is set last and so
  // replaces the given one.
  const start = normalizeStreamDesign({ motion: true, ...current, collection: COLLECTION })!
  // The parts write into this copy, so that start remains to compare with in the summary.
  const design = { ...start }
  for (const part of parts) change(design, part)
  colour(design, parts)
  const result = normalizeStreamDesign(design)!
  // Compares as text, so the order of keys counts as well. Without a current design there is no
  // text to match, and a first draft counts as changed.
  const changed = JSON.stringify(result) !== JSON.stringify(current)
  const summary = current ? summaryOf(start, result) : ['A new Halloween look.']
  return { ok: true, changed, design: result, summary: changed && summary.length > 0 ? summary : [UNCHANGED] }
}
