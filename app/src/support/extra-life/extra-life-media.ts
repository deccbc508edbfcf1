import { clipFiles } from './clip-files.ts'

export type ExtraLifeMediaId =
  `donation-${5 | 10 | 15}` | 'wings' | `break-${1 | 2 | 3 | 4}` | `banner-${'dark' | 'light'}`

/** A picture or clip of the Extra Life look that ships with the app. */
export interface ExtraLifeClip {
  id: ExtraLifeMediaId
  name: string
  /** In the packaged folder. */
  fileName: string
  mimeType: 'video/webm' | 'video/mp4' | 'image/png'
  /** 0 for a picture. */
  durationSeconds: number
  hasAudio: boolean
  /** A donation's alert, a picture for a break that plays again and again, or one for the top of the stream. */
  kind: 'donation' | 'break' | 'banner'
  sha256: string
  bytes: number
}

function donation(id: ExtraLifeMediaId, name: string, fileName: keyof typeof clipFiles, seconds: number) {
  const hasAudio = id === 'wings'
  const played = { mimeType: 'video/webm', durationSeconds: seconds, hasAudio, kind: 'donation' } as const
  return { id, name, fileName, ...played, ...clipFiles[fileName] }
}

function pause(number: 1 | 2 | 3 | 4) {
  const fileName = `Extra-Life-Commercial-Break-${number}.mp4` as const
  const played = { mimeType: 'video/mp4', durationSeconds: 18, hasAudio: false, kind: 'break' } as const
  return {
    id: `break-${number}`,
    name: `Extra Life break · ${number}`,
    fileName,
    ...played,
    ...clipFiles[fileName],
  } as const
}

function banner(id: ExtraLifeMediaId, colour: string, fileName: keyof typeof clipFiles) {
  const shown = { mimeType: 'image/png', durationSeconds: 0, hasAudio: false, kind: 'banner' } as const
  return { id, name: `Original top banner · ${colour}`, fileName, ...shown, ...clipFiles[fileName] }
}

/** In the order in which they are offered. */
export const extraLifeMedia: readonly ExtraLifeClip[] = [
  donation('donation-5', 'Donation animation · 5 seconds', 'DonoAlert-5s.webm', 5.022),
  donation('donation-10', 'Donation animation · 10 seconds', 'DonoAlert-10s.webm', 10.043),
  donation('donation-15', 'Donation animation · 15 seconds', 'DonoAlert-15s.webm', 15.032),
  donation('wings', 'Wings stinger · 2.25 seconds', 'Stinger-EL-Wings-1080.webm', 2.25),
  pause(1),
  pause(2),
  pause(3),
  pause(4),
  banner('banner-dark', 'Dark blue', 'Extra-Life-Overlay---top-dark-blue-40-.png'),
  banner('banner-light', 'Light blue', 'Extra-Life-Overlay---top-light-blue-75-.png'),
]

export const EXTRA_LIFE_CLIPS = '/extra-life-media/'

/** Where the creator's private previews read a packaged clip from. */
export function clipAddress({ id }: ExtraLifeClip): string {
  return EXTRA_LIFE_CLIPS + id
}

/** Whoever names a clip does so by its id: no text from outside ever names a file. */
export function extraLifeClip(id: unknown): ExtraLifeClip | undefined {
  return extraLifeMedia.find((clip) => clip.id === id)
}
