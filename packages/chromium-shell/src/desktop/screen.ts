/*
 * Keeps the known displays in a list whose first entry counts as the primary one. It begins with
 * one imagined display, so questions asked before `learn` still get an answer, and `learn`
 * replaces the list as a whole.
 */
import { EventEmitter } from 'node:events'
import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'

type Display = Pick<Electron.Display, 'id' | 'bounds' | 'workArea' | 'size' | 'workAreaSize' | 'scaleFactor'>

/** Without a screen, windows stand on this one. */
const IMAGINED = { x: 0, y: 0, width: 1920, height: 1080 }

function display(id: number, bounds: Electron.Rectangle, workArea: Electron.Rectangle, scaleFactor: number): Display {
  const size = ({ width, height }: Electron.Rectangle) => ({ width, height })
  return { id, bounds, workArea, scaleFactor, size: size(bounds), workAreaSize: size(workArea) }
}

function overlap(a: Electron.Rectangle, b: Electron.Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
  // Each side is cut off at zero before multiplying; otherwise two negative gaps would make a
  // positive area.
  return Math.max(0, width) * Math.max(0, height)
}

class Screen extends EventEmitter {
  #displays = [display(1, IMAGINED, IMAGINED, 1)]

  /** Takes over what Chromium found, the primary display first. */
  learn(found: Protocol.Emulation.ScreenInfo[]): void {
    this.#displays = found
      .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
      .map(({ left: x, top: y, width, height, availLeft, availTop, availWidth, availHeight, devicePixelRatio }, at) => {
        const workArea = { x: availLeft, y: availTop, width: availWidth, height: availHeight }
        // Ids follow the sorted order from 1, so the primary display has 1, as the imagined one
        // had.
        return display(at + 1, { x, y, width, height }, workArea, devicePixelRatio)
      })
  }

  getAllDisplays(): Display[] {
    return [...this.#displays]
  }

  getPrimaryDisplay(): Display {
    return this.#displays[0]!
  }

  getDisplayMatching(bounds: Electron.Rectangle): Display {
    // The sort is stable, so bounds that touch no display get the primary one.
    return this.#displays.toSorted((a, b) => overlap(bounds, b.bounds) - overlap(bounds, a.bounds))[0]!
  }
}

export const screen = new Screen()
