/*
 * Recognises a prompt that picks a theme and asks for nothing more. The first sentence must fit
 * CHOICE, and later ones may only promise, in the words of KEPT, to leave things alone.
 */
import { type OverlayStudioTheme, overlayStudioThemes } from '../overlay-projects/layout-record.ts'

const CHOICE = new RegExp(
  `^(?:use|switch to|change (?:the )?(?:overlay )?theme to) (?:the )?(${overlayStudioThemes.join('|')})(?: theme)?$`,
  'i',
)
const KEPT =
  /^(?:keep (?:every (?:item|widget) in its current position|all other settings|all positions|this portrait layout and all item positions)|do not change any other item)$/i

/** The theme that a request asks for, if it asks for nothing else. */
export function exactOverlayTheme(prompt: string): OverlayStudioTheme | undefined {
  const clauses = prompt.split(/[.!?]+/).map((clause) => clause.trim())
  const [first = '', ...others] = clauses.filter((clause) => clause !== '')
  const theme = CHOICE.exec(first)?.[1]?.toLowerCase()
  // One unknown sentence discards even a clearly named theme.
  return others.every((clause) => KEPT.test(clause)) ? (theme as OverlayStudioTheme | undefined) : undefined
}
