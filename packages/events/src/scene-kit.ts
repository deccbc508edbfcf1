import './kit/scene-kit.css'
import { element } from './element.ts'
import type { DrawnKit, DrawnPiece } from './kit/drawn-piece.ts'
import { createLights } from './kit/lights-piece.ts'
import { playReaction, type ReactingPiece } from './kit/piece-reactions.ts'
import { createText } from './kit/text-piece.ts'
import { lessMotion } from './less-motion.ts'
import { createWinterKitArt, type WinterArtId } from './theme-kit-winter.ts'

export interface SceneKitController {
  /** Draws the kit as it is now; pieces that didn't change stay as they are. */
  update(kit: DrawnKit): void
  /** What texts end in, by its kind, such as "goal". */
  tell(detail: string, words: string): void
  /** A moment of the stream, for all pieces or for one of them. */
  react(moment: string, size?: number, pieceId?: string): void
  destroy(): void
}

const arts: Readonly<Record<string, WinterArtId>> = {
  border: 'border',
  'camera-frame': 'cameraFrame',
  presents: 'presents',
  cocoa: 'cocoa',
  cookies: 'cookies',
  'candy-cane': 'candyCane',
  lantern: 'lantern',
  penguin: 'penguin',
}

const art = createWinterKitArt()

/** The drawing of a piece as SVG text; nothing for a kind that has none. */
export function pieceDrawing(kind: string, style: string, portrait = false): string | undefined {
  const id = Object.hasOwn(arts, kind) ? arts[kind]! : undefined
  return id && art[id](style, kind === 'border' && portrait ? { width: 1080, height: 1920 } : {})
}

/** Units across the page; sizes are in `em`, of which one is ten units. */
const ACROSS = 1920

interface Entry extends ReactingPiece {
  piece: DrawnPiece
  /** All of it but its place. */
  drawn: string
  animations: Animation[]
  /** When each moment may play again, by `performance.now()`. */
  rests: Map<string, number>
}

function drawPiece({ kind, lights, text, motion, twinkle, place }: DrawnPiece, { style, portrait }: DrawnKit) {
  if (lights) return createLights(lights, motion, style, (place.w / 100) * ACROSS)
  if (text) return createText(text, motion, style)
  const drawing = pieceDrawing(kind, style, portrait)
  if (!drawing) return undefined
  const root = element('div', { class: 'kitArt', 'data-mode': motion.mode })
  root.innerHTML = drawing
  if (root.querySelector('.wkBulb')) root.dataset.twinkle = twinkle ?? 'gentle'
  root.style.setProperty('--pace', `${(7 - (motion.speed * 5) / 100).toFixed(1)}s`)
  return root
}

function put({ box, turn }: ReactingPiece, { place: { x, y, w, rotation = 0 } }: DrawnPiece): void {
  Object.assign(box.style, { left: `${x - w / 2}%`, top: `${y}%`, width: `${w}%` })
  turn.style.transform = rotation ? `rotate(${rotation}deg)` : ''
}

/** Draws the placed pieces of a scene in an element. Nothing without a piece. */
export function installSceneKit(host: HTMLElement, kit: DrawnKit | undefined): SceneKitController | undefined {
  if (!kit?.pieces.length) return undefined
  const layer = element('div', { class: 'sceneKit' })
  host.append(layer)
  const entries = new Map<string, Entry>()
  const details = new Map<string, string>()
  const calm = lessMotion()

  const scale = () => {
    layer.style.fontSize = `${((host.clientWidth || ACROSS) / ACROSS) * 10}px`
  }
  const observer = new ResizeObserver(scale)
  observer.observe(host)
  scale()

  function writeDetails(root: ParentNode): void {
    for (const place of root.querySelectorAll<HTMLElement>('[data-detail]')) {
      const words = details.get(place.dataset.detail!) ?? ''
      if (place.textContent !== words) place.textContent = words
      // A countdown that doesn't run leaves the words alone.
      const dot = place.previousElementSibling
      if (dot?.className === 'kitDot') dot.toggleAttribute('hidden', words === '')
    }
  }

  function remove(id: string, { box, animations }: Entry): void {
    for (const animation of animations) animation.cancel()
    box.remove()
    entries.delete(id)
  }

  function create(piece: DrawnPiece, next: DrawnKit, drawn: string): Entry | undefined {
    const body = drawPiece(piece, next)
    if (!body) return undefined
    const { id, kind } = piece
    const isFrame = kind === 'border' || kind === 'camera-frame'
    const shine = isFrame ? element('i', { class: 'kitShine' }) : undefined
    const turn = element('div', {}, body, shine)
    const box = element('div', { class: 'kitPiece', 'data-kind': kind, 'data-kit-piece-id': id }, turn)
    const cartoon = next.style === 'cartoon'
    const entry: Entry = { piece, drawn, kind, cartoon, box, turn, animations: [], rests: new Map() }
    if (shine) entry.shine = shine
    writeDetails(box)
    return entry
  }

  function update(next: DrawnKit): void {
    for (const [id, entry] of entries) if (next.pieces.every((piece) => piece.id !== id)) remove(id, entry)
    let before: Element | null = null
    for (const piece of next.pieces) {
      const { place, reactions: _, ...looks } = piece
      // The bulbs of a string are as large as its width lets them be.
      const drawn = JSON.stringify([looks, next.style, next.portrait, looks.lights && place.w])
      const known = entries.get(piece.id)
      if (known && known.drawn !== drawn) remove(piece.id, known)
      const entry = known?.drawn === drawn ? known : create(piece, next, drawn)
      if (!entry) continue
      entry.piece = piece
      entries.set(piece.id, entry)
      put(entry, piece)
      const follows: Element | null = before ? before.nextElementSibling : layer.firstElementChild
      if (follows !== entry.box) layer.insertBefore(entry.box, follows)
      before = entry.box
    }
  }
  update(kit)

  return {
    update,
    tell(detail, words) {
      details.set(detail, words)
      writeDetails(layer)
    },
    react(moment, size = 1, pieceId) {
      if (calm.matches || document.hidden) return
      const now = performance.now()
      for (const entry of pieceId === undefined ? entries.values() : [entries.get(pieceId)]) {
        const rule = entry?.piece.reactions[moment]
        if (!entry || !rule || rule.reaction === 'none') continue
        if (pieceId === undefined && now < (entry.rests.get(moment) ?? 0)) continue
        entry.rests.set(moment, now + rule.cooldown * 1000)
        const running = entry.animations.filter(({ playState }) => playState !== 'finished')
        entry.animations = [...running, ...playReaction(entry, rule.reaction, moment, size)]
      }
    },
    destroy() {
      observer.disconnect()
      for (const [id, entry] of entries) remove(id, entry)
      layer.remove()
    },
  }
}
