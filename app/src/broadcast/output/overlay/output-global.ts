import type { OutputPageCalls } from '../output-configuration.ts'

/** What the overlay pages in the output's frames ask of the page around them. */
export interface GraphicsHost {
  /** Answers a page's data. Rejects what no page of this output may ask. */
  fetchGraphics(source: Window, address: string, options?: RequestInit): Promise<Response>
  /** Lets the output hear a sound or a film of the page, and nobody else. */
  routeGraphicsAudio(source: Window, media: HTMLMediaElement): void
}

declare global {
  interface Window {
    QIVBroadcastOutput?: GraphicsHost & OutputPageCalls
  }
}
