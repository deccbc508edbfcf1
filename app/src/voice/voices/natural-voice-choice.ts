/**
 * A voice id is "natural:" and an id of the catalog. Earlier releases also saved "native:" (Windows) and "browser:"
 * voices: they stay saved as they are, and the default speaks in their place.
 */
const NATURAL = 'natural:'

/** The catalog's id of the voice that speaks until the creator chooses another. */
export const DEFAULT_VOICE = 'af_heart'
const DEFAULT_NATURAL_VOICE = `${NATURAL}${DEFAULT_VOICE}`

export const VOICE_MOVED_NOTICE =
  'Your Tavrin now uses the natural Heart voice. The older Windows voice was retired because it sounded robotic. Choose another natural voice in Voice settings any time.'

export const VOICE_SKIPPED_NOTICE = "Voice couldn't play this message. Trying again with the next one."

export function isNaturalVoice(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith(NATURAL)
}

/** The voice that plays: the first natural one of the choices, which come in their order of precedence. */
export function effectiveNaturalVoice(...choices: readonly unknown[]): string {
  return choices.find(isNaturalVoice) ?? DEFAULT_NATURAL_VOICE
}

function savedSystemVoice(value: unknown): boolean {
  return typeof value === 'string' && /^(?:native|browser):/.test(value)
}

function noticeKey(creatorId: string): string {
  return `qiv-voice-moved-to-natural:${creatorId}`
}

/**
 * Whether to tell this creator now that their saved voice was replaced: once on this computer, or once a page session
 * where page storage can't be used. `shown` holds the creators who were told since the page was loaded.
 */
export function takeVoiceMoveNotice(
  storage: Pick<Storage, 'getItem' | 'setItem'> | undefined,
  creatorId: string,
  savedVoice: unknown,
  shown: Set<string>,
): boolean {
  if (!creatorId || !savedSystemVoice(savedVoice) || shown.has(creatorId)) return false
  shown.add(creatorId)
  try {
    if (storage?.getItem(noticeKey(creatorId)) === 'yes') return false
    storage?.setItem(noticeKey(creatorId), 'yes')
  } catch {
    // Without storage the notice comes back after a restart, which is better than never.
  }
  return true
}
