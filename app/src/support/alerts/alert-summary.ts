/*
 * Puts into words what an alert plays: one line for a draft, and the labels for choosing no sound
 * or no picture. Both turn asset ids into names through the saved assets.
 */
import { type QuickDraft, tiktokGiftPictureChoice } from './alert-draft.ts'
import { DEFAULT_SECONDS, type LocalAlertConfig, type LocalAlertRule } from './local-alert-config.ts'
import { playedRule } from './private-alert-sample.ts'

/** What an alert plays, in a line. */
export function alertSummary(
  { soundAssetId, visualAssetId, volume, durationSeconds }: QuickDraft,
  assets: LocalAlertConfig['assets'],
  decorated: boolean,
): string {
  // An id that no longer has an asset gives undefined, and the line then reads as if nothing had
  // been chosen.
  const nameOf = (id: string) => assets.find((asset) => asset.id === id)?.name
  const [sound, picture] = [nameOf(soundAssetId), nameOf(visualAssetId)]
  const isGift = visualAssetId === tiktokGiftPictureChoice
  const shown = picture ? `Picture: ${picture}` : 'No picture'
  // An undecorated draft puts false last, which the filter below removes. A decorated one can read
  // "Sound: Ding · No picture · 80% · 6 seconds · Framed card."
  const parts = [
    sound ? `Sound: ${sound}` : 'No sound',
    isGift ? 'TikTok gift picture' : shown,
    `${volume}%`,
    `${durationSeconds || DEFAULT_SECONDS} seconds`,
    decorated && (visualAssetId ? 'Decorated' : 'Framed card'),
  ]
  return `${parts.filter(Boolean).join(' · ')}.`
}

/** What it means to choose no sound or no picture: a more general alert may still bring one. */
export function withoutOwnMedia(
  { soundAssetId: _sound, visualAssetId: _picture, ...bare }: LocalAlertRule,
  { rules, assets }: Pick<LocalAlertConfig, 'rules' | 'assets'>,
): { sound: string; picture: string } {
  // The rule goes in without its two media ids, so the answer is for the case in which neither is
  // chosen.
  const played = playedRule(bare, rules)
  const without = (kind: string, id: string | undefined, plays: string) => {
    const inherited = assets.find((asset) => asset.id === id)
    return inherited ? `No ${kind} of its own (${plays} ${inherited.name})` : `No ${kind}`
  }
  return {
    sound: without('sound', played.soundAssetId, 'plays'),
    picture: without('picture', played.visualAssetId, 'shows'),
  }
}
