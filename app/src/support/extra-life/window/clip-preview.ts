/*
 * Plays one packaged clip at a time in a preview that stays hidden until then. A donation's clip
 * goes to the alert preview as a sample alert, a break's becomes a muted video, and any other is
 * shown as an image. Each play begins with a stop, so nothing of the previous clip remains, and
 * load or playback failures of the video and image are told through the caller's say.
 */
import { element, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createAlertPreview } from '../../alerts/window/index.ts'
import { sampleDonation, sampleThanks } from '../../charity/sample-donation.ts'
import { clipAddress, type ExtraLifeClip } from '../extra-life-media.ts'

const texts = {
  banner:
    'Private original artwork sample · blank donation square is not a QR code. Fundraiser QR is available in your charity widget.',
  video: 'Private sample · muted · no donation, broadcast event or chat post.',
  noBanner: 'This computer could not load the original banner. Your saved media is unchanged.',
  noVideo: 'This computer could not load the private sample. Your saved media is unchanged.',
  notPlayed: 'This computer could not play the private sample. Your saved media is unchanged.',
} as const

export interface ClipPreview {
  readonly root: HTMLElement
  play(clip: ExtraLifeClip, hospital: string): void
  stop(): void
}

/** Shows a packaged clip to the creator alone: a donation's on the stream's own alert page, with a donor in it. */
export function createClipPreview(
  overlayOrigin: string,
  editing: Editing,
  say: (words: string, tone?: 'bad') => void,
): ClipPreview {
  const alert = createAlertPreview(overlayOrigin, editing)
  const picture = element('div', { class: 'clipPicture' })
  const root = element('div', { class: 'clipPreview', hidden: true }, alert.root, picture)

  function stop(): void {
    alert.clear()
    const video = picture.querySelector('video')
    if (video) {
      // The handler goes first, so that taking the video apart can't be reported as a failed load.
      // Removing src and calling load() then makes the browser let go of the media, which
      // detaching the element alone doesn't ensure.
      video.onerror = null
      video.pause()
      video.removeAttribute('src')
      video.load()
    }
    picture.replaceChildren()
    show(root, false)
  }

  // The message follows the spread so that the thanks for this hospital win over any message in
  // the sample. The duration is rounded up to whole seconds, so a clip of 5.022 s gets 6 and isn't
  // cut off.
  function playDonation(clip: ExtraLifeClip, hospital: string): void {
    alert.play({
      alert: {
        platform: 'Extra Life',
        ...sampleDonation,
        message: sampleThanks(hospital),
        visualUrl: clipAddress(clip),
        visualMimeType: clip.mimeType,
        extraLifeMediaId: clip.id,
        durationSeconds: Math.ceil(clip.durationSeconds),
      },
    })
  }

  function playVideo(src: string): void {
    const video = element('video', { muted: true, playsInline: true, preload: 'metadata', src })
    video.onerror = () => say(texts.noVideo, 'bad')
    picture.replaceChildren(video)
    video.play().catch(() => {
      // play() also rejects when a stop or another clip takes the video away, which is no failure,
      // and when loading failed, which onerror reports.
      if (video.isConnected && !video.error) say(texts.notPlayed, 'bad')
    })
  }

  return {
    root,
    stop,
    play(clip, hospital) {
      stop()
      show(root, true)
      show(alert.root, clip.kind === 'donation')
      show(picture, clip.kind !== 'donation')
      // Said before anything loads, so a message about a failure comes after it and isn't
      // overwritten.
      say(clip.kind === 'banner' ? texts.banner : texts.video)
      const src = overlayOrigin + clipAddress(clip)
      if (clip.kind === 'donation') playDonation(clip, hospital)
      else if (clip.kind === 'break') playVideo(src)
      else {
        const image = element('img', { alt: clip.name, src })
        image.onerror = () => say(texts.noBanner, 'bad')
        picture.replaceChildren(image)
      }
    },
  }
}
