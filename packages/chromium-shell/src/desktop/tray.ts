import { EventEmitter } from 'node:events'
import type { Menu } from './menu.ts'

export const trays: Tray[] = []

/** An icon beside the clock that nobody sees; its menu can be chosen from through the control socket. */
export class Tray extends EventEmitter {
  menu: Menu | null = null
  #destroyed = false

  constructor(_image: unknown) {
    super()
    trays.push(this)
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu
  }

  setToolTip(_text: string): void {}

  setImage(_image: unknown): void {}

  isDestroyed(): boolean {
    return this.#destroyed
  }

  destroy(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    trays.splice(trays.indexOf(this), 1)
  }
}
