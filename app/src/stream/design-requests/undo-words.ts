/**
 * Recognises sentences that do nothing but take changes back, one step or all of them. The prompt
 * is reduced to lowercase letters and single spaces, so the patterns needn't deal with punctuation
 * or digits.
 */
const POLITE = '(?:(?:please|pls|can you|could you|no|nope|ok|okay|hey|tavrin|actually|wait|oops|hmm|sorry|just) )*'
const IT = '(?:it|that|this|them)'
const LAST = [
  `undo(?: ${IT}| the last (?:one|change|thing|step))?`,
  `revert(?: ${IT}| the last (?:one|change))?`,
  `(?:take|put|change|move|set|turn|switch) ${IT} back(?: (?:to )?(?:how|where|the way|what) it was)?`,
  'go back(?: a step| one step)?',
  'step back',
  'never ?mind',
  '(?:it|that) (?:was|looked) better before',
]
const ALL = [
  '(?:undo|revert) (?:everything|all|all of it|all changes|all of that|all that)',
  'start (?:over|again|from scratch)',
  'reset(?: all)?(?: my)?(?: changes)?',
  '(?:(?:go|change it|put it|put everything|take me) )?back to (?:the |my )?(?:original|start|beginning|saved|old)(?: (?:design|layout|one|version))?',
]

/**
 * Anchored at both ends, with polite words allowed around the phrase. "Please undo that!" matches,
 * while "undo that and hide the chat" doesn't, because it asks for more.
 */
const whole = (phrases: readonly string[]) =>
  new RegExp(`^${POLITE}(?:${phrases.join('|')})(?: please| pls| again| then)*$`)
const [last, all] = [whole(LAST), whole(ALL)]

/** Which of their changes a creator takes back with these words, if any. */
export function takesBack(prompt: string): 'last' | 'all' | undefined {
  const words = prompt
    .toLowerCase()
    .replace(/[^\p{L}]+/gu, ' ')
    .trim()
  if (all.test(words)) return 'all'
  return last.test(words) ? 'last' : undefined
}
