import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

/** A look for one widget that a creator installs. Its fields stand in its file in this order. */
export interface DesignPack {
  schemaVersion: 1
  id: string
  /** Three whole numbers: "1.0.0" */
  version: string
  name: string
  publisher: string
  minimumTavrinVersion: string
  widget: string
  style: string
  license: string
}

export const countdownPackId = 'qiv-countdown-neon'

/**
 * A pack counts as approved when its file is this one, byte for byte. So what was published once never changes: another
 * text is a further entry with a higher version.
 */
export const countdownPack: DesignPack = {
  schemaVersion: 1,
  id: countdownPackId,
  version: '1.0.0',
  name: 'Neon Countdown',
  publisher: 'Orvale',
  minimumTavrinVersion: '0.31.0',
  widget: 'countdown',
  style: 'neon',
  license: 'Free to use on your own streams with QIV Tavrin.',
}

/** The whole text of a pack's file. */
export function packBytes({
  schemaVersion,
  id,
  version,
  name,
  publisher,
  minimumTavrinVersion,
  widget,
  style,
  license,
}: DesignPack): string {
  const inOrder = { schemaVersion, id, version, name, publisher, minimumTavrinVersion, widget, style, license }
  return `${JSON.stringify(inOrder, undefined, 2)}\n`
}

export interface DesignPackStatus {
  creatorId: string
  /** What this release of the app brings. */
  available: DesignPack
  installed: DesignPack[]
  projects: { id: string; name: string }[]
  activeProject: string
  format: OverlayStudioCanvasFormat
}

/** The live part that names the creator's installed packs. */
export const DESIGN_PACKS = 'designPacks'
