import type { Shell } from '../../window-shell/window/index.ts'
import type { AttentionKind, LiveAttentionItem } from '../live-attention.ts'

interface Place {
  route: string
  /** The id of what is brought into view there. */
  element?: string
}

/** Notices about the voice, which count as connection matters but are settled with the voices. */
const voiceNotices = ['natural-voice-fallback', 'voice-moved-to-natural']

const onLivePage: Partial<Record<AttentionKind, string>> = { question: 'questionQueueCard', moderation: 'feed' }

function placeOf({ dedupeKey, kind }: LiveAttentionItem): Place {
  if (voiceNotices.includes(dedupeKey)) return { route: 'tavrin-voice' }
  if (kind === 'connection') return { route: 'connections' }
  return { route: 'live', element: onLivePage[kind] ?? 'liveAttentionCard' }
}

/** Opens the place where an item is handled. */
export function openAttentionSource({ navigation }: Pick<Shell, 'navigation'>, item: LiveAttentionItem): void {
  const { route, element } = placeOf(item)
  navigation.openSidebarRoute(route)
  if (element) document.getElementById(element)?.scrollIntoView({ behavior: 'smooth', block: 'start' })
}
