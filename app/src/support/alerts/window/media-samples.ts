import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { LocalAlertAsset } from '../local-alert-config.ts'

type Sample = { readonly root: HTMLElement; show(asset: LocalAlertAsset | undefined): void }

/** Plays the chosen sound to the creator alone. */
export function createSoundSample(overlayOrigin: string, volume: () => number): Sample {
  const player = new Audio()
  let address = ''
  const root = createButton('Listen', 'quiet', () => {
    if (!player.paused) return player.pause()
    player.src = address
    player.volume = volume()
    // A file that can't be played stays silent; its alerts say so in the Reliability Center.
    player.play().catch(() => {})
  })
  for (const event of ['playing', 'pause', 'ended']) {
    player.addEventListener(event, () => setText(root, player.paused ? 'Listen' : 'Stop'))
  }
  // With its editor or page, the way to stop it is gone.
  player.addEventListener('timeupdate', () => {
    if (!root.checkVisibility()) player.pause()
  })
  return {
    root,
    show(asset) {
      const next = asset ? `${overlayOrigin}/asset/${asset.id}` : ''
      if (next !== address) player.pause()
      address = next
      show(root, asset !== undefined)
    },
  }
}

/** The chosen picture or video, small. */
export function createVisualSample(overlayOrigin: string): Sample {
  const root = element('div', { class: 'alertVisualSample', hidden: true })
  let shown = ''
  return {
    root,
    show(asset) {
      show(root, asset !== undefined)
      if (shown === (asset?.id ?? '')) return
      shown = asset?.id ?? ''
      if (!asset) return root.replaceChildren()
      const src = `${overlayOrigin}/asset/${asset.id}`
      const video = asset.mimeType.startsWith('video/')
      root.replaceChildren(video ? element('video', { src, muted: true }) : element('img', { src, alt: '' }))
    },
  }
}
