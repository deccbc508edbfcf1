import { normalizeVoiceText } from '../listening/voice-text.ts'
import { nameOf, soundsLike, type VoiceIdentity, voiceWakePhrases } from '../listening/wake-phrases.ts'

/** Right before the assistant's name, these make a request something that is only told, asked about or denied. */
const onlyTold =
  /\b(?:(?:sa(?:id|y|ys|ying)|t(?:old|ell|ells|elling)|ask(?:ed|s|ing)?)(?: (?!(?:it|me|so|that|you)$)\S+)?|don t|do not|never|not|if|when|how|why|did)$/
const politeness =
  /^(?:[\s,.!:;-]+|(?:hey|hi|hello|yo|oh|um|uh|well|alright|okay|ok|please|now|just|maybe|perhaps|so|and|then|can you|could you|would you|will you|can we|let['’]?s|go ahead and|i want(?: you)? to|i(?:['’]d| would) like(?: you)? to)(?![\p{L}\p{N}'’]))+/iu

const politeEnding = /(?:[\s,]+(?:please|for me))+(?=[\s.!?]*$)/iu

export const withoutPlease = (said: string) => said.replace(politeEnding, '')

/** What stands before the assistant's name and behind it; all of a sentence without the name stands behind. */
function aroundName(said: string, identity: VoiceIdentity): { before: string; after: string } {
  const sentence = withoutPlease(said)
  const names = voiceWakePhrases(identity).map(nameOf)
  const words = [...sentence.matchAll(/[\p{L}\p{M}\p{N}]+/gu)]
  const name = words.find(([word]) => names.some((known) => soundsLike(word.toLowerCase(), known)))
  const [before, after] = name
    ? [sentence.slice(0, name.index), sentence.slice(name.index + name[0].length)]
    : ['', sentence]
  return { before, after: after.replace(politeness, '').trim() }
}

/**
 * What the creator asks of the assistant: the words behind its name, without politeness. A request is only carried out
 * when it begins like one, so "don't spin the wheel" and "I said spin the wheel" do nothing.
 */
export function spokenRequest(said: string, identity: VoiceIdentity): string {
  const { before, after } = aroundName(said, identity)
  if (normalizeVoiceText(after) === '') return before.replace(politeness, '').replace(/[\s,]+$/, '')
  return onlyTold.test(normalizeVoiceText(before)) ? '' : after
}

/** Whether more than a greeting stands before the name, as when a viewer's "Tavrin, switch to ending" is read out. */
export function isInPassing(said: string, identity: VoiceIdentity): boolean {
  const { before, after } = aroundName(said, identity)
  return normalizeVoiceText(after) !== '' && before.replace(politeness, '') !== ''
}
