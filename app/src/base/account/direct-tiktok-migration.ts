import type { SavedSettings } from '../core/saved-settings.ts'

/**
 * Brings a record of an earlier release to Direct TikTok, in place, and answers whether that changed it. It touches the
 * source and the retired switches alone: a missing handle is the creator's to enter.
 */
export function migrateDirectTikTok(saved: SavedSettings): boolean {
  const retired = saved.tikfinityCompatibilityEnabled === true || saved.tikfinityChatEnabled === true
  if (saved.tiktokSource === 'direct' && !retired && saved.mode !== 'bridge') return false
  if (saved.mode === 'bridge') saved.mode = 'tavrin'
  saved.tiktokSource = 'direct'
  saved.tikfinityCompatibilityEnabled = false
  saved.tikfinityChatEnabled = false
  return true
}
