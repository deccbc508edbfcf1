/*
 * Builds a figure with the creator's artwork and the winner's name, hidden until a draw calls for
 * it. `wear` takes over the look and keeps the artwork address and the claim setting, which
 * `showWinnerCard` reads later; before a look with artwork has been worn, no card can be shown.
 */
import './winner-card.css'
import { element } from '@qiv/events/element'
import type { GiveawayLook } from '../../../stream/overlay-projects/giveaway-look.ts'
import { studioAssetAddress } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { fitName } from '../../../support/alerts/overlay/fit-name.ts'
import type { RevealEvent } from './reveal-event.ts'

const CLAIM = 'Say anything in chat to claim'

export interface WinnerCard {
  readonly root: HTMLElement
  wear(look: GiveawayLook): void
  /** Answers whether there is a card for this draw. */
  showWinnerCard(event: RevealEvent & { claimless?: boolean }): boolean
  hideWinnerCard(): void
}

/** The creator's own artwork with the winner's name on it. */
export function createWinnerCard(): WinnerCard {
  const picture = element('img', { alt: '' })
  const name = element('strong', { id: 'winnerCardName', dir: 'auto' })
  const claim = element('span', { class: 'winnerCardClaim' })
  const words = element('figcaption', {}, name, claim)
  const root = element('figure', { class: 'winnerCard', hidden: true }, picture, words)
  let winnerCardSettings: { artwork: string; claimLine: boolean } = { artwork: '', claimLine: true }

  function hideWinnerCard(): void {
    root.hidden = true
  }
  return {
    root,
    wear({ winnerCardImageAssetId, winnerCardNamePosition, winnerCardClaimLine }) {
      const artwork = winnerCardImageAssetId && studioAssetAddress(winnerCardImageAssetId)
      // The picture is touched only when its address changes, so wearing the same look again
      // doesn't set `src` anew.
      if (artwork !== winnerCardSettings.artwork) {
        if (artwork) picture.src = artwork
        else picture.removeAttribute('src')
      }
      winnerCardSettings = { artwork, claimLine: winnerCardClaimLine }
      words.dataset.position = winnerCardNamePosition
      // A look without artwork also takes down a card that is showing.
      if (!artwork) hideWinnerCard()
    },
    showWinnerCard({ winner, claimDeadline, claimless, publicFreeEntry }) {
      const { artwork, claimLine } = winnerCardSettings
      // A winner from a public free entry gets no card, even with artwork.
      if (publicFreeEntry || !artwork) return false
      name.textContent = winner
      claim.textContent = claimLine && claimDeadline && !claimless ? CLAIM : ''
      root.hidden = false
      // This must follow the unhiding: a hidden figure has no layout, and its width would be read
      // as 0.
      fitName(name, words.clientWidth)
      return true
    },
    hideWinnerCard,
  }
}
