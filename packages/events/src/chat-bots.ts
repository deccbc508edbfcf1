/** When the list below was last gone through. */
export const knownChatBotsVersion = '2026-11-16'

/** Account names of widely used chat bots and stream tools, in lower case. */
export const knownChatBotAccounts: readonly string[] = Object.freeze([
  'nightbot',
  'streamelements',
  'stream elements',
  'stream_elements',
  'streamlabs',
  'streamlabsbot',
  'streamlabs cloudbot',
  'cloudbot',
  'moobot',
  'fossabot',
  'wizebot',
  'wzbot',
  'botisimo',
  'phantombot',
  'deepbot',
  'ankhbot',
  'coebot',
  'scorpbot',
  'mixitupapp',
  'mix it up bot',
  'streamerbot',
  'streamer.bot',
  'sery_bot',
  'soundalerts',
  'sound alerts',
  'soundalertsbot',
  'kofistreambot',
  'own3d',
  'own3dbot',
  'streamstickers',
  'streamloots',
  'streamlootsbot',
  'tangia',
  'tangiabot',
  'blerp',
  'pokemoncommunitygame',
  'stay_hydrated_bot',
  'restreambot',
  'restream.io',
  'botrix',
  'botrixoficial',
  'kickbot',
  'creatisbot',
  'tikfinity',
])

/** How account names are compared: without spaces around them, without "@", in lower case. */
export function normalizeBotAccount(name: unknown): string {
  return String(name ?? '')
    .trim()
    .replace(/^@/, '')
    .toLowerCase()
}

/** "stream_bot", "ChatterBot12": an ending that marks a bot, never a plain word that happens to end in "bot". */
const botEnding = /(?:[\s._-][Bb][Oo][Tt]|[a-z0-9]Bot|[A-Z0-9]BOT)\d{0,3}$/

/** A looser test than the list, for places where a wrong "yes" costs little. */
export function isLikelyChatBot(name: unknown, extraNames: readonly unknown[] = []): boolean {
  const account = normalizeBotAccount(name)
  if (!account) return false
  if (knownChatBotAccounts.includes(account) || extraNames.some((extra) => normalizeBotAccount(extra) === account))
    return true
  return botEnding.test(String(name).trim().replace(/^@/, ''))
}
