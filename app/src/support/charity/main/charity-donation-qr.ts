/*
 * Turns a donation address into an SVG QR code and keeps finished drawings by address, so that a
 * repeated request needs no new one.
 */
import { renderSVG } from 'uqr'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { safeExtraLifeUrl } from '../../fundraiser/extra-life-campaign.ts'

const MOST_CODES = 32
const WIDTH = 190

function drawCode(address: string): string {
  const drawn = renderSVG(address, { ecc: 'M', border: 4, blackColor: '#000000', whiteColor: '#ffffff' })
  return drawn.replace('<svg ', `<svg width="${WIDTH}" height="${WIDTH}" `)
}

/** Draws donation pages' addresses as QR codes, on this computer alone. */
export class CharityDonationQr {
  readonly #codes = new Map<string, string>()

  svg(donationUrl: string): string {
    const address = safeExtraLifeUrl(donationUrl)
    if (!address) throw new Error('Donation link unavailable.')
    const code = this.#codes.get(address) ?? drawCode(address)
    // Setting a key that exists keeps its place in a Map, so a code's age counts from its first
    // drawing.
    this.#codes.set(address, code)
    forgetOldest(this.#codes, MOST_CODES)
    return code
  }
}
