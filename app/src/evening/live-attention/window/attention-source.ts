import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveAttentionItem } from '../live-attention.ts'

/** Notices about the voice, which count as connection matters but are settled with the voices. */
const voiceNotices = ['natural-voice-fallback', 'voice-moved-to-natural']

function routeOf({ dedupeKey, kind }: LiveAttentionItem): string {
  if (voiceNotices.includes(dedupeKey)) return 'tavrin-voice'
  return kind === 'connection' ? 'connections' : 'live'
}

/** Opens the page where an item is handled. `place` is what deals with its kind on the Live page. */
export function openAttentionSource(
  { navigation }: Pick<Shell, 'navigation'>,
  item: LiveAttentionItem,
  place: HTMLElement,
): void {
  const route = routeOf(item)
  navigation.openSidebarRoute(route)
  if (route === 'live') place.scrollIntoView({ behavior: 'smooth', block: 'start' })
}
