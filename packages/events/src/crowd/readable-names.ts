/** How long a name has stood or been away before another one, or it, has its turn. */
const TURN = 8000

export interface NameTag {
  slot: number
  /** Where its middle is, and how wide it is. */
  x: number
  width: number
  /** Its viewer has just come or done something. */
  news: boolean
  shown: boolean
  /** When it was last shown or hidden. */
  since: number
}

/** The names that can stand side by side without covering each other. Who did something comes first, the rest take turns. */
export function readableNames(tags: readonly NameTag[], now: number): Set<number> {
  const rank = ({ news, shown, since }: NameTag) => {
    if (news) return 0
    if (shown) return now - since < TURN ? 1 : 3
    return 2
  }
  const inTurn = [...tags].sort((a, b) => rank(a) - rank(b) || a.since - b.since || a.slot - b.slot)
  const chosen: NameTag[] = []
  for (const tag of inTurn) {
    const isFree = chosen.every(({ x, width }) => Math.abs(x - tag.x) > (width + tag.width) / 2)
    if (isFree) chosen.push(tag)
  }
  return new Set(chosen.map(({ slot }) => slot))
}
