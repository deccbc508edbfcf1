import { cartoonBorder, cartoonCameraFrame, garlandStrip, inkBulbPictures } from './winter/cartoon.ts'
import * as cartoon from './winter/cartoon-props.ts'
import { createDrawing, type Drawing, type FrameOptions } from './winter/drawing.ts'
import { glassBulbPictures, pineStrip, polishedBorder, polishedCameraFrame } from './winter/polished.ts'
import * as polished from './winter/polished-props.ts'

export type { FrameOptions } from './winter/drawing.ts'

/** "cartoon"; any other word draws the polished look. */
type Draw = (style: string, options?: FrameOptions) => string
type Look = (art: Drawing, options: FrameOptions) => string

const drawings = {
  border: [polishedBorder, cartoonBorder],
  cameraFrame: [polishedCameraFrame, cartoonCameraFrame],
  presents: [polished.presents, cartoon.presents],
  cocoa: [polished.cocoa, cartoon.cocoa],
  cookies: [polished.cookies, cartoon.cookies],
  candyCane: [polished.candyCane, cartoon.candyCane],
  lantern: [polished.lantern, cartoon.lantern],
  penguin: [polished.penguin, cartoon.penguin],
} as const satisfies Record<string, readonly [Look, Look]>

export type WinterArtId = keyof typeof drawings
export type WinterKitArt = Readonly<Record<WinterArtId, Draw>>

/**
 * The winter pieces as SVG text, each in two looks. Style sheets move its bulbs (`wkBulb`), steam (`wkSteam`) and glow
 * (`wkGlow`); all else stands still.
 */
export function createWinterKitArt(): WinterKitArt {
  const each = Object.entries(drawings).map(([id, [smooth, drawn]]): [string, Draw] => [
    id,
    (style, options = {}) => (style === 'cartoon' ? drawn : smooth)(createDrawing(), options),
  ])
  return Object.fromEntries(each) as unknown as WinterKitArt
}

/** As the address of a picture, so that it is drawn once however often it stands on a page. */
function address(viewBox: string, draw: (art: Drawing) => string): string {
  const art = createDrawing()
  return `url("data:image/svg+xml,${encodeURIComponent(art.svg(0, 0, draw(art)).replace('0 0 0 0', viewBox))}")`
}

/** A single bulb as it hangs there, and its light over it, each as a picture of 60 by 60 with the socket at 30, 15. */
export function bulbPictures(style: string, colour: string): { dark: string; lit: string } {
  const pictures = style === 'cartoon' ? inkBulbPictures : glassBulbPictures
  const picture = (part: 'dark' | 'lit') => address('-30 -15 60 60', (art) => pictures(art, colour)[part])
  return { dark: picture('dark'), lit: picture('lit') }
}

/** A strip of fir that can be laid under something. */
export function garlandPicture(style: string): string {
  return address('0 -8 640 74', (art) => (style === 'cartoon' ? garlandStrip() : pineStrip(art)))
}
