export interface RoadmapItem {
  title: string
  text: string
}

/** Integrations that are not finished. They are told, never shown as controls that do nothing. */
export const roadmap: readonly RoadmapItem[] = [
  {
    title: 'Native QIV Stream Deck plugin',
    text: 'Your Tavrin’s actions as keys on a Stream Deck, with their state on the key.',
  },
  {
    title: 'Broadcast scene controls coming later',
    text: 'Scene links and scene hotkeys are intentionally unavailable today.',
  },
]
