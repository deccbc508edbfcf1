const NAME = '@?([a-z0-9_-]{2,50})\\b'
/** Words that may stand before the name. None of them is the name itself. */
const BEFORE_NAMES = ['destination', 'to', 'out']

const phrasings = [
  // "Record our Kick raid to CreatorName"
  `\\b(?:record|save|prepare|set)\\s+(?:(?:the|our)\\s+)?kick\\s+raid\\s+(?:destination\\s+)?(?:to\\s+)?${NAME}`,
  // "Kick raid to CreatorName"
  `\\bkick\\s+raid\\s+(?:destination\\s+)?to\\s+${NAME}`,
  // "We are raiding out to CreatorName on Kick"
  '\\braid(?:ing)?\\s+(?:out\\s+)?(?:to\\s+)?@?([a-z0-9_-]{2,50})\\s+on\\s+kick\\b',
].map((words) => new RegExp(words, 'i'))

/** The Kick channel that the creator says they raid; nothing when they say something else. */
export function kickRaidDestinationFromVoice(transcript: string): string | undefined {
  if (!/\bkick\b/i.test(transcript)) return undefined
  for (const phrasing of phrasings) {
    const name = transcript.match(phrasing)?.[1]
    if (name) return BEFORE_NAMES.includes(name.toLowerCase()) ? undefined : name
  }
  return undefined
}
