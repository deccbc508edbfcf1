/*
 * Describes one frame by its address, name and parent, and works out the rest on demand, so a new
 * url shows in origin at once.
 */
import { EventEmitter } from 'node:events'
import type Electron from 'electron'

/** One frame of a page, as the main process sees it. */
export class WebFrameMain
  extends EventEmitter
  implements Pick<Electron.WebFrameMain, 'url' | 'origin' | 'parent' | 'top' | 'name' | 'routingId' | 'processId'>
{
  url = ''
  name = ''
  readonly parent: Electron.WebFrameMain | null
  readonly processId = 1
  readonly routingId: number

  constructor(parent: WebFrameMain | null, routingId: number) {
    super()
    this.parent = parent as Electron.WebFrameMain | null
    this.routingId = routingId
  }

  /**
   * An address that can't be parsed, such as the initial empty one, gives the text 'null', not the
   * value null.
   */
  get origin(): string {
    return URL.canParse(this.url) ? new URL(this.url).origin : 'null'
  }

  /**
   * Climbs parent by parent; a frame without one is its own top.
   */
  get top(): Electron.WebFrameMain {
    return this.parent?.top ?? (this as unknown as Electron.WebFrameMain)
  }
}
