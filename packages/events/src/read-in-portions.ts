const LONGEST = 1000
const SHORTEST_CUT = 500

/** What is read aloud at once, and what is left for later. A long text is cut between two words, where it can be. */
export function firstPortion(text: string): { portion: string; rest: string } {
  if (text.length <= LONGEST) return { portion: text, rest: '' }
  const blank = text.lastIndexOf(' ', LONGEST)
  const end = blank > SHORTEST_CUT ? blank : LONGEST
  return { portion: text.slice(0, end), rest: text.slice(end).trim() }
}
