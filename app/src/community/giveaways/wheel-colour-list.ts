/*
 * Splits typed text at spaces, commas and semicolons, keeps the colours in it and words a reply
 * that says how many were saved or left out.
 */
import { counted } from '../../base/core/counted.ts'
import { colour } from '../../base/core/normalize.ts'
import { normalizeWheelColors } from '../../stream/overlay-projects/giveaway-look.ts'

/** The colours that a creator has typed, and a sentence on what became of them. */
export function readWheelColours(typed: string): { colours: string[]; words: string } {
  const entries = typed.split(/[\s,;]+/).filter(Boolean)
  const colours = normalizeWheelColors(entries)
  // Counted entry by entry rather than as a difference of lengths, so only entries that aren't
  // colours are reported as such.
  const skipped = entries.filter((entry) => !colour(entry, '')).length
  const kept = `Saved ${counted(colours.length, skipped > 0 ? 'colour' : 'slice colour')}.`
  const left = `${counted(skipped, 'entry was', 'entries were')} not a colour`
  const out = `like #00b4d8 and ${skipped === 1 ? 'was' : 'were'} left out.`
  // An empty list is a valid result: `sliceColours` then falls back to the accent palette.
  if (colours.length > 0) return { colours, words: skipped > 0 ? `${kept} ${left} ${out}` : kept }
  const none = 'No colours like #00b4d8 were found, so the wheel uses your accent colours.'
  return { colours, words: skipped > 0 ? none : 'The wheel uses your accent colours.' }
}
