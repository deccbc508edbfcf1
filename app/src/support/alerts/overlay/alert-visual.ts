import type { PageAlert } from './page-alert.ts'

type Medium = HTMLImageElement | HTMLVideoElement

/** A picture or video that can be drawn whole. */
export interface AlertPicture {
  element: Medium
  /** "round" for the picture of a viewer, or of the reward they chose; "wide" for what the creator made. */
  shape: 'round' | 'wide'
}

export interface AlertVisual {
  /** Answers with nothing when neither the alert's picture nor the viewer's can be shown. */
  readonly loaded: Promise<AlertPicture | undefined>
  /** The picture or video that the creator chose could not be loaded. */
  readonly failed: boolean
  release(): void
}

/** How long a picture or video may take to load. */
const LOAD_LIMIT = 10_000

export function isVideo(alert: PageAlert): boolean {
  return alert.visualUrl !== '' && alert.visualMimeType.startsWith('video/')
}

function createImage(address: string): HTMLImageElement {
  const image = new Image()
  image.alt = ''
  image.src = address
  return image
}

/** More pictures than are ever loaded at the same time. */
const TURNS = 4
let turn = 0

/**
 * Pictures with one address share one animation. The next card's picture is loaded while the same one may still move on
 * screen, and would come in at its end.
 */
function ownAnimation(address: string): string {
  if (!address.startsWith('/asset/')) return address
  turn = (turn + 1) % TURNS
  return `${address}?turn=${turn}`
}

function createVideo({ visualUrl, videoSoundEnabled, volume }: PageAlert): HTMLVideoElement {
  const video = document.createElement('video')
  video.muted = !videoSoundEnabled
  video.volume = volume
  video.playsInline = true
  video.preload = 'auto'
  video.src = visualUrl
  return video
}

/** Answers once the first frame is there, whole and decoded. */
function firstFrame(element: Medium): Promise<unknown> {
  if (element instanceof HTMLImageElement) return element.decode()
  return new Promise((resolve, reject) => {
    element.oncanplay = resolve
    element.onerror = element.onemptied = reject
  })
}

async function ready(element: Medium): Promise<void> {
  let limit: ReturnType<typeof setTimeout> | undefined
  const late = new Promise((_, reject) => {
    limit = setTimeout(reject, LOAD_LIMIT)
  })
  try {
    await Promise.race([firstFrame(element), late])
  } finally {
    clearTimeout(limit)
  }
}

/** Lets go of the file, also while it still loads. */
function unload(element: Medium): void {
  element.onerror = null
  element.removeAttribute('src')
  if (element instanceof HTMLVideoElement) {
    element.onended = null
    element.pause()
    element.load()
  }
  element.remove()
}

/** The viewer's own picture, for an alert whose own one can't be shown. */
export async function viewerPicture({ profileImageUrl }: PageAlert): Promise<AlertPicture | undefined> {
  if (!profileImageUrl) return undefined
  const element = createImage(profileImageUrl)
  return ready(element).then(
    () => ({ element, shape: 'round' }),
    () => undefined,
  )
}

/** Begins to load what an alert shows, so that its card never enters with half a picture. */
export function createAlertVisual(alert: PageAlert): AlertVisual {
  const { visualUrl, profileImageUrl } = alert
  if (!visualUrl) return { loaded: Promise.resolve(undefined), failed: false, release() {} }
  const ofViewer = visualUrl === profileImageUrl
  const element = isVideo(alert) ? createVideo(alert) : createImage(ownAnimation(visualUrl))
  let released = false
  let failed = false

  async function load(): Promise<AlertPicture | undefined> {
    try {
      await ready(element)
      return released ? undefined : { element, shape: ofViewer ? 'round' : 'wide' }
    } catch {
      if (released) return undefined
      // The creator can do nothing about a viewer without a picture, so this is no failure.
      failed = !ofViewer
      unload(element)
      return ofViewer ? undefined : viewerPicture(alert)
    }
  }

  return {
    loaded: load(),
    get failed() {
      return failed
    },
    release() {
      released = true
      unload(element)
    },
  }
}
