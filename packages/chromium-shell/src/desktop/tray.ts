import { EventEmitter } from 'node:events'
import type { Menu } from './menu.ts'

export const trays: Tray[] = []

/** An icon beside the clock that nobody sees; its menu can be chosen from through the control socket. */
export class Tray extends EventEmitter {
  menu: Menu | null = null

  constructor(_image: unknown) {
    super()
    trays.push(this)
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu
  }

  setToolTip(_text: string): void {}

  destroy(): void {
    const place = trays.indexOf(this)
    if (place >= 0) trays.splice(place, 1)
  }
}
