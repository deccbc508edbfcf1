import './live-attention.css'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { pageStorage, secondHand, sparingly } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../live-screen/window/index.ts'
import {
  type AttentionKind,
  type AttentionMatcher,
  type AttentionReport,
  fromFormerWindow,
  type LiveAttentionItem,
  ofTheEvening,
  parseLiveAttention,
  pruneLiveAttention,
  resolveLiveAttention,
  sameLiveAttention,
  upsertLiveAttention,
} from '../live-attention.ts'
import { createAttentionCard } from './attention-card.ts'
import { openAttentionSource } from './attention-source.ts'

/** Saving holds up the whole window, and a raid changes the list for minutes. */
const BETWEEN_SAVES = 10_000

/** The creator's inbox of what needs them while they stream. */
export interface LiveAttention {
  /** Open items first, the most urgent on top. */
  readonly liveAttentionItems: readonly LiveAttentionItem[]
  addLiveAttention(report: AttentionReport): void
  /** Marks the open items that match as handled. Cheap when there are none. */
  resolveAttentionWhere(matches: AttentionMatcher): void
  /** Takes items out for good, the handled ones too: they hold words that a platform removed. */
  forgetAttentionWhere(matches: AttentionMatcher): void
  /** Shows the inbox on the Live page. */
  showAttention(): void
  /** Says which part of the Live page deals with items of this kind. Others are dealt with in the inbox. */
  providePlace(kind: AttentionKind, place: HTMLElement): void
}

/** Shows the inbox on the Live page and keeps it for each creator. */
export function mountLiveAttention(
  shell: Shell,
  live: Pick<LiveScreen, 'place'>,
  storage: PageStorage = pageStorage(),
): LiveAttention {
  let scope = ''
  let items: LiveAttentionItem[] = []

  const places = new Map<AttentionKind, HTMLElement>()
  const open = (item: LiveAttentionItem) => openAttentionSource(shell, item, places.get(item.kind) ?? card.root)
  const card = createAttentionCard({ open, done: ({ id }) => resolveAttentionWhere((item) => item.id === id) })
  const key = () => `qiv-live-attention:${encodeURIComponent(scope)}`

  function save(): void {
    // Without room on disk the list still holds for as long as the window is open.
    if (scope) storage.write(key(), items)
  }

  const saveSoon = sparingly(save, BETWEEN_SAVES)
  // What the creator does is drawn at once.
  const drawReports = () => card.render(items)
  addEventListener('pagehide', save)

  function replaceItems(next: LiveAttentionItem[]): void {
    if (sameLiveAttention(next, items)) return
    items = next
    saveSoon()
    card.render(items)
  }

  const resolveAttentionWhere = (matches: AttentionMatcher) =>
    replaceItems(pruneLiveAttention(resolveLiveAttention(items, matches)))

  const { session } = shell
  let requested = session.streamAssistantRequested
  const leaveEvening = () => resolveAttentionWhere(ofTheEvening)
  session.newEvening.add(leaveEvening)
  session.changed.add(() => {
    if (requested && !session.streamAssistantRequested) leaveEvening()
    requested = session.streamAssistantRequested
  })
  shell.status.draw((_status, { creator }) => {
    if (creator === scope) return
    save()
    scope = creator
    items = scope ? fromFormerWindow(parseLiveAttention(storage.read(key())), requested) : []
    card.render(items)
  })
  card.render(items)
  live.place('attention', card.root)

  return {
    get liveAttentionItems() {
      return items
    },
    addLiveAttention(report) {
      items = pruneLiveAttention(upsertLiveAttention(items, report))
      saveSoon()
      secondHand.join(drawReports)
    },
    resolveAttentionWhere,
    forgetAttentionWhere: (matches) => replaceItems(items.filter((item) => !matches(item))),
    showAttention() {
      shell.navigation.openSidebarRoute('live')
      card.root.scrollIntoView({ behavior: 'smooth', block: 'start' })
    },
    providePlace: (kind, place) => void places.set(kind, place),
  }
}
