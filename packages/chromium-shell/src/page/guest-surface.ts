import { fromBase64 } from '../wire.ts'

/**
 * Lies inside a `<webview>` and shows its guest's pictures. It is an element of its own since only custom elements hear
 * at once that they were moved.
 */
export class GuestSurface extends HTMLElement {
  onAttach = () => {}
  onDetach = () => {}
  onRoom = (_width: number, _height: number) => {}
  readonly #canvas = document.createElement('canvas')
  readonly #size = new ResizeObserver(() => this.onRoom(this.clientWidth, this.clientHeight))
  #received = 0
  #drawn = 0

  constructor() {
    super()
    this.#canvas.style.cssText = 'display: block; width: 100%; height: 100%'
    this.attachShadow({ mode: 'closed' }).append(this.#canvas)
  }

  connectedCallback(): void {
    this.style.cssText = 'display: block; flex: 1; width: 100%; height: 100%; overflow: hidden'
    this.onAttach()
    this.tellRoom()
  }

  disconnectedCallback(): void {
    this.#size.disconnect()
    this.#canvas.width = 0
    this.#drawn = ++this.#received
    this.onDetach()
  }

  /** Once the page is laid out for its next frame: asked at once, it would be laid out only for this. */
  tellRoom(): void {
    this.#size.unobserve(this)
    this.#size.observe(this)
  }

  async draw(png: string): Promise<void> {
    const turn = ++this.#received
    const picture = await createImageBitmap(new Blob([fromBase64(png)], { type: 'image/png' }))
    // A small picture is unpacked sooner than a large one that came before it.
    if (turn < this.#drawn) return
    this.#drawn = turn
    this.#canvas.width = picture.width
    this.#canvas.height = picture.height
    this.#canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(picture)
  }
}

const NAME = 'qiv-guest-surface'

export function createSurface(): GuestSurface {
  if (!customElements.get(NAME)) customElements.define(NAME, GuestSurface)
  return document.createElement(NAME) as GuestSurface
}
