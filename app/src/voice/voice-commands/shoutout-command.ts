import type { ServiceRequest } from '../../base/core/service-contract.ts'

export type VoiceShoutout = ServiceRequest<'shoutout'>

const address = String.raw`(?:[\w-]{1,30}\s*,\s*)?(?:please\s+)?`
const handle = String.raw`@?([\w-]{1,25})`
const ending = String.raw`(?:\s+on\s+(twitch|kick))?(?:\s+please)?[.!]?$`

const phrasings = [
  // "Shout out CreatorName on Twitch"
  String.raw`^${address}shout\s*out\s+(?:to\s+)?${handle}${ending}`,
  // "Give CreatorName a shout-out"
  String.raw`^${address}(?:give|send)\s+${handle}\s+(?:a\s+)?shout[\s-]*out${ending}`,
].map((words) => new RegExp(words, 'i'))

/** The channel that a sentence asks to present; nothing for one that only speaks of shout-outs. */
export function shoutoutFromVoice(sentence: string): VoiceShoutout | undefined {
  const said = sentence.normalize('NFKC').replace(/['’]/g, '').trim()
  for (const phrasing of phrasings) {
    const [, name, platform] = phrasing.exec(said) ?? []
    if (name) {
      return {
        handle: name.toLowerCase(),
        ...(platform && { platform: platform.toLowerCase() as 'twitch' | 'kick' }),
      }
    }
  }
  return undefined
}
