import { element } from '../element.ts'
import type { ArcadeCrowdArt, CrowdArtLook } from './arcade-crowd-art.ts'
import { poseOf } from './rig.ts'
import { type CrowdMember, MOST_GROWN } from './tavrin-looks.ts'

const CONFETTI_STAYS = 2000
const PIECES_FOR_ALL = 240
const MOST_KEPT = 200
const MOST_IN_FRAME = 6
const CONFETTI = ['#ff6fb1', '#ffd257', '#7dfcff', '#8fe36b', '#b38bff', '#ff8a5c'] as const

/** The same member and moment always give the same draws. */
function seeded(slot: number, time: number): () => number {
  let seed = (Math.abs(slot || 1) * 9301 + Math.abs(Math.trunc(time)) * 49_297) % 233_280
  return () => {
    seed = (seed * 9301 + 49_297) % 233_280
    return seed / 233_280
  }
}

function confettiPieces(slot: number, time: number, count: number): HTMLElement[] {
  const draw = seeded(slot, time)
  return Array.from({ length: count }, (_, index) => {
    const angle = -Math.PI / 2 + (draw() - 0.5) * 2.4
    const distance = 40 + draw() * 55
    const piece = element('i')
    const style = {
      '--x': `${Math.round(Math.cos(angle) * distance)}px`,
      '--y': `${Math.round(Math.sin(angle) * distance + 70)}px`,
      '--up': `${Math.round(Math.sin(angle) * distance)}px`,
      '--turn': `${Math.round(draw() * 720 - 360)}deg`,
      '--wait': `${Math.round(draw() * 180)}ms`,
      '--colour': CONFETTI[index % CONFETTI.length]!,
    }
    // At once: hundreds of pieces fly together.
    piece.style.cssText = Object.entries(style)
      .map((pair) => pair.join(':'))
      .join(';')
    return piece
  })
}

/**
 * Spreads work over the next frames. When somebody supports the stream, the whole crowd celebrates at once, and all of its
 * new pictures in one frame would hold up everything else.
 */
function spreadOverFrames(mostInFrame: number) {
  let waiting: (() => void)[] = []
  let done = 0
  function nextFrame(): void {
    const now = waiting.splice(0, mostInFrame)
    done = now.length
    if (done > 0) requestAnimationFrame(nextFrame)
    for (const work of now) work()
  }
  return {
    run(work: () => void): void {
      // While nobody sees the page, there are no frames.
      const inTurn = !document.hidden
      if (inTurn && done >= mostInFrame) {
        waiting.push(work)
        return
      }
      if (inTurn && done === 0) requestAnimationFrame(nextFrame)
      if (inTurn) done += 1
      work()
    },
    forget(): void {
      waiting = []
    },
  }
}

export interface SceneMember extends Omit<CrowdMember, 'name'> {
  /** It is on its way somewhere. */
  walks: boolean
  /** It stands behind the others. */
  behind: boolean
}

/** Keeps the picture in each member's box in line with what the member is and does. */
export function createArcadeCrowdScene(art: ArcadeCrowdArt) {
  const drawn = new WeakMap<HTMLElement, string>()
  const burst = new WeakMap<HTMLElement, number>()
  const timers = new Set<ReturnType<typeof setTimeout>>()
  const frames = spreadOverFrames(MOST_IN_FRAME)
  /** Members stop and go on over and over. The browser has a picture at once as long as it is still held somewhere. */
  const kept = new Map<string, HTMLImageElement>()

  /** A picture is one thing to the browser. As elements, each figure would be hundreds, sorted anew at every step. */
  function stripOf(key: string, look: CrowdArtLook): HTMLImageElement {
    const known = kept.get(key)
    const src = known?.src ?? `data:image/svg+xml,${encodeURIComponent(art.strip(look))}`
    const strip = element('img', { class: 'vt-art-strip', src, alt: '' })
    if (!known && kept.size >= MOST_KEPT) kept.clear()
    if (!known) kept.set(key, strip)
    return strip
  }

  /** Until its next picture is there, a member keeps the one it has. */
  async function draw(box: HTMLElement, key: string, look: CrowdArtLook): Promise<void> {
    if (drawn.get(box) !== key) return
    const strip = stripOf(key, look)
    if (!strip.complete) await strip.decode().catch(() => {})
    if (drawn.get(box) !== key) return
    box.dataset.character = look.character
    box.dataset.pose = look.pose
    box.dataset.grown = String(look.growthStage)
    box.querySelector('.vt-art')!.replaceChildren(strip)
  }

  function throwConfetti(box: HTMLElement, { slot, reactionAt }: SceneMember, members: number): void {
    const count = Math.min(14, Math.max(6, Math.floor(PIECES_FOR_ALL / Math.max(1, members))))
    const pieces = element('div', { class: 'vt-confetti' }, ...confettiPieces(slot, reactionAt, count))
    box.append(pieces)
    const timer = setTimeout(() => {
      pieces.remove()
      timers.delete(timer)
    }, CONFETTI_STAYS)
    timers.add(timer)
  }

  return {
    /** Pictures are made again only when the look, the growth or the pose changes. */
    show(box: HTMLElement, member: SceneMember, members: number, still: boolean): void {
      const { character, color, accessory, finish, reaction, reactionAt, walks, behind } = member
      const growthStage = Math.min(MOST_GROWN, Math.max(0, Math.trunc(member.growthStage)))
      const pose = walks ? 'walk' : (poseOf[reaction] ?? 'idle')
      const look = { character, color, accessory, finish, growthStage, pose, behind } as const
      const key = JSON.stringify(look)
      if (drawn.get(box) !== key) {
        drawn.set(box, key)
        frames.run(() => void draw(box, key, look))
      }
      if (reaction !== 'celebrate' || burst.get(box) === reactionAt) return
      burst.set(box, reactionAt)
      if (!still) frames.run(() => throwConfetti(box, member, members))
    },
    dispose(): void {
      frames.forget()
      for (const timer of timers) clearTimeout(timer)
      timers.clear()
    },
  }
}
