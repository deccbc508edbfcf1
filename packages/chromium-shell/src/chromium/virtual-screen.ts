import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, mkdtempSync, openSync, readSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import type { DistantPicture } from '../native-image.ts'
import type { Bitmap } from '../png.ts'
import type { DevtoolsSession } from './devtools.ts'
import { programOnPath } from './find-chromium.ts'
import { type Area, watchScreen } from './screen-changes.ts'

/** Room for two large surfaces, one below the other. */
export const SCREEN = { width: 3840, height: 4096 }
const PIXEL = 4
const STRIDE = SCREEN.width * PIXEL
/** So many fit into the processor's cache. */
const ROWS_AT_ONCE = 32

const touch = (a: Area, b: Area) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height

/** A part of the virtual screen that belongs to one window. */
export class Surface {
  changed = () => {}
  area: Area = { x: 0, y: 0, width: 0, height: 0 }
  readonly #screen: VirtualScreen
  #filled = false

  constructor(screen: VirtualScreen) {
    this.#screen = screen
  }

  /** Answers false when the screen has no such room left. */
  resize(width: number, height: number): boolean {
    const area = this.#screen.roomFor(this, width, height)
    if (area) this.area = area
    return area !== undefined
  }

  /** Puts the page's window here, in this size. */
  async fill({ session, width, height }: { session: DevtoolsSession; width: number; height: number }): Promise<void> {
    const { area } = this
    if (this.#filled && area.width === width && area.height === height) return
    if (!this.resize(width, height)) return
    this.#filled = true
    const { windowId } = await session.send('Browser.getWindowForTarget')
    const { x: left, y: top } = this.area
    await session.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } })
  }

  /** What stands here now. Its pixels are read when they are wanted: a large picture has 23 MB. */
  picture(): DistantPicture {
    const { x: left, y: top, width, height } = this.area
    const read = ({ x, y, ...size }: Area) => this.#screen.read({ x: left + x, y: top + y, ...size })
    return { width, height, read }
  }

  release(): void {
    this.changed = () => {}
    this.#screen.surfaces.delete(this)
  }
}

/** A screen that nobody sees: an X server that keeps its picture as plain pixels in a file. */
export class VirtualScreen {
  readonly display: string
  readonly surfaces = new Set<Surface>()
  readonly #picture: number
  /** Where the pixels begin in the file. */
  readonly #start: number
  #stopWatching = () => {}
  readonly #rows = Buffer.alloc(ROWS_AT_ONCE * STRIDE)

  static get available(): boolean {
    return process.platform === 'linux' && programOnPath(process.env, ['Xvfb']) !== undefined
  }

  static async start(): Promise<VirtualScreen> {
    const folder = mkdtempSync(join(tmpdir(), 'qiv-screen-'))
    const size = `${SCREEN.width}x${SCREEN.height}x24`
    // It ends by itself once nobody is connected, also when this process was ended by force.
    const words = ['-displayfd', '3', '-screen', '0', size, '-fbdir', folder, '-nocursor', '-nolisten', 'tcp']
    const server = spawn('Xvfb', [...words, '-terminate'], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
      detached: true,
    })
    try {
      const display = await displayOf(server)
      const screen = new VirtualScreen(display, openSync(join(folder, 'Xvfb_screen0'), 'r'))
      screen.#stopWatching = await watchScreen(display, (area) => screen.#changed(area))
      return screen
    } catch (error) {
      server.kill()
      throw error
    } finally {
      // The file lives on for those who have it open, and leaves nothing behind.
      rmSync(folder, { recursive: true, force: true })
    }
  }

  private constructor(display: string, picture: number) {
    this.display = `:${display}`
    this.#picture = picture
    const header = Buffer.alloc(80)
    readSync(picture, header, 0, header.length, 0)
    const [length, colours] = [header.readUInt32BE(0), header.readUInt32BE(76)]
    this.#start = length + 12 * colours
  }

  /** A window's own part of the screen, if there is room for it. */
  take(width: number, height: number): Surface | undefined {
    const surface = new Surface(this)
    if (!surface.resize(width, height)) return undefined
    this.surfaces.add(surface)
    return surface
  }

  /** At the top, or below one of the other surfaces. */
  roomFor(surface: Surface, width: number, height: number): Area | undefined {
    const others = [...this.surfaces].filter((other) => other !== surface).map(({ area }) => area)
    return [0, ...others.map(({ y, height }) => y + height)]
      .map((y) => ({ x: 0, y, width, height }))
      .filter((area) => width <= SCREEN.width && area.y + height <= SCREEN.height)
      .find((area) => !others.some((other) => touch(area, other)))
  }

  /** A file has no rectangles, so whole rows are read and cut. */
  read({ x, y, width, height }: Area): Bitmap {
    const pixels = Buffer.allocUnsafeSlow(width * height * PIXEL)
    const length = width * PIXEL
    for (let row = 0; row < height; row++) {
      const at = row % ROWS_AT_ONCE
      if (at === 0) this.#readRows(y + row, Math.min(ROWS_AT_ONCE, height - row))
      const from = at * STRIDE + x * PIXEL
      this.#rows.copy(pixels, row * length, from, from + length)
    }
    return { width, height, pixels }
  }

  close(): void {
    this.#stopWatching()
    closeSync(this.#picture)
  }

  #readRows(first: number, count: number): void {
    readSync(this.#picture, this.#rows, 0, count * STRIDE, this.#start + first * STRIDE)
  }

  #changed(area: Area): void {
    for (const surface of this.surfaces) if (touch(surface.area, area)) surface.changed()
  }
}

/** The server takes a free number itself and tells it when it is ready. */
async function displayOf(server: ChildProcess): Promise<string> {
  const ended = once(server, 'exit').then(() => {
    throw new Error('The virtual screen could not start.')
  })
  const [number] = await Promise.race([once(server.stdio[3] as Readable, 'data'), ended])
  return String(number).trim()
}
