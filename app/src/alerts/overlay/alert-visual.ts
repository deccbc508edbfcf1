import type { PageAlert } from './page-alert.ts'

/** A picture or video that can be drawn whole. */
export interface AlertPicture {
  element: HTMLImageElement | HTMLVideoElement
  /** "round" for a viewer's own picture, which the emblem accompanies; "wide" for what the creator chose. */
  shape: 'round' | 'wide'
}

export interface AlertVisual {
  /** Answers with nothing when neither the alert's picture nor the viewer's can be shown. */
  readonly loaded: Promise<AlertPicture | undefined>
  /** The alert's own picture was given up. */
  readonly failed: boolean
  release(): void
}

/** A server that takes longer has lost its chance. */
const LOAD_LIMIT = 10_000

export function isVideo(alert: PageAlert): boolean {
  return alert.visualUrl !== '' && alert.visualMimeType.startsWith('video/')
}

export async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.alt = ''
  image.src = address
  await image.decode()
  return image
}

function loadVideo({ visualUrl, videoSoundEnabled, volume }: PageAlert): Promise<HTMLVideoElement> {
  const video = document.createElement('video')
  video.muted = !videoSoundEnabled
  video.volume = volume
  video.playsInline = true
  video.preload = 'auto'
  video.src = visualUrl
  return new Promise((resolve, reject) => {
    video.oncanplay = () => resolve(video)
    video.onerror = () => reject(new Error('The video can not be played.'))
    video.load()
  })
}

/** Lets go of a video's file, or of a picture that still loads. */
function unload(element: HTMLImageElement | HTMLVideoElement): void {
  if (element instanceof HTMLVideoElement) {
    element.oncanplay = element.onerror = element.onended = null
    element.pause()
    element.removeAttribute('src')
    element.load()
  }
  element.remove()
}

function inTime<Result>(work: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const late = setTimeout(() => reject(new Error('The picture did not come in time.')), LOAD_LIMIT)
    work.then(resolve, reject).finally(() => clearTimeout(late))
  })
}

/** Begins to load what an alert shows, so that its card never enters with half a picture. */
export function createAlertVisual(alert: PageAlert): AlertVisual {
  const { visualUrl, profileImageUrl, eventType } = alert
  let released = false
  let failed = false
  let shown: AlertPicture | undefined

  async function load(): Promise<AlertPicture | undefined> {
    const ofViewer = visualUrl === profileImageUrl && eventType !== 'Channel Points'
    const own = async (): Promise<AlertPicture> => ({
      element: await (isVideo(alert) ? loadVideo(alert) : loadImage(visualUrl)),
      shape: ofViewer ? 'round' : 'wide',
    })
    if (!visualUrl) return undefined
    try {
      return await inTime(own())
    } catch {
      failed = true
      return ofViewer ? undefined : viewerPicture(alert)
    }
  }

  const loaded = load().then((picture) => {
    if (released && picture) unload(picture.element)
    shown = released ? undefined : picture
    return shown
  })
  return {
    loaded,
    get failed() {
      return failed
    },
    release() {
      released = true
      if (shown) unload(shown.element)
    },
  }
}

/** The viewer's own picture, for an alert whose own one can't be shown. */
export async function viewerPicture({ profileImageUrl }: PageAlert): Promise<AlertPicture | undefined> {
  if (!profileImageUrl) return undefined
  try {
    return { element: await inTime(loadImage(profileImageUrl)), shape: 'round' }
  } catch {
    return undefined
  }
}
