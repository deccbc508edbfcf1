import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { NamedPlaces } from '../../core/named-steps.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { setAttribute } from '../../page-tools/window/index.ts'
import { type ArrivalStep, arrivalSteps, type DrawingStep, drawingSteps, type StatusChange } from '../status-steps.ts'
import type { NewsLine } from './news-line.ts'
import type { StreamSession } from './stream-session.ts'

export type StatusDrawing = (status: BridgeStatus, change: StatusChange) => void

/** How snapshots of the main process reach the screen. */
export interface StatusView {
  /** The last snapshot taken in; absent until the first one came. */
  readonly current: BridgeStatus | undefined
  /** Whose data the window shows: until they sign out or another creator takes over. Empty when nobody is signed in. */
  readonly creator: string
  /** Whether the service knows this computer. Without it nothing can be asked or saved there, but what is shown stays. */
  readonly connected: boolean
  /** The Dazivo Dirududov was asked for, or a platform is read. The page's words and buttons speak of this. */
  readonly assistantRunning: boolean
  /** Whether anything of a stream runs: the assistant, or the microphone alone. */
  readonly sessionActive: boolean
  /** Draws every snapshot from now on, and at once the one that is there. */
  draw(drawing: StatusDrawing, step?: DrawingStep): void
  /** Hears of every snapshot that the main process sent, before it is drawn. */
  arrive(arrival: StatusDrawing, step?: ArrivalStep): void
  /** Draws a snapshot that an action got as its answer. Throws what a drawing throws, once all had their turn. */
  applyStatusSnapshot(status: BridgeStatus): void
  /** Tells something in the header's line of news. */
  say(sentence: string): void
  reportStatusRenderingFailure(error: unknown): void
}

export interface StatusSource {
  status(): Promise<BridgeStatus>
  /** Asks the service first. */
  refreshHealth(): Promise<BridgeStatus>
  onStatus(listener: (status: BridgeStatus) => void): void
}

export interface StatusViewOptions {
  source: StatusSource
  session: StreamSession
  news: Pick<NewsLine, 'say'>
  /** Whether every page is there, and not the first one alone. */
  isWhole?(): boolean
}

export interface StartedStatusView extends StatusView {
  initializeDesktopStatus(attempt?: number): Promise<void>
  /** Mounts features as if no snapshot had come yet. Then everybody takes in the one that is there. */
  startOver(mount: () => void): void
}

interface Listed {
  readonly run: StatusDrawing
  /** Whose snapshot it has taken in. An action's answer is only drawn, and may come before the push. */
  seen: string
}

const MOST_ATTEMPTS = 3
const RETRY_PAUSE = 1000

/** Tells the main process, which looks 3 s after loading, how far the page got. */
export function setRendererReady(state: 'booted' | 'true' | 'error'): void {
  setAttribute(document.documentElement, 'data-qiv-renderer-ready', state)
}

/** A reader that can't run now is on all the same: it starts again by itself. */
function readsChat({ activePlatforms, wantedPlatforms }: BridgeStatus): boolean {
  return activePlatforms.length > 0 || wantedPlatforms.length > 0
}

/** The one way in which a snapshot of the main process reaches the screen. */
export function createStatusView({
  source,
  session,
  news,
  isWhole = () => true,
}: StatusViewOptions): StartedStatusView {
  const drawings = new NamedPlaces<DrawingStep, Listed>(drawingSteps)
  const arrivals = new NamedPlaces<ArrivalStep, Listed>(arrivalSteps)
  let current: BridgeStatus | undefined

  function takeTurn(listed: Listed, status: BridgeStatus): void {
    const creator = status.creatorId
    const creatorChanged = creator !== listed.seen
    listed.run(status, { creator, creatorChanged, creatorLeft: creatorChanged && listed.seen !== '' })
    listed.seen = creator
  }

  /** One that throws keeps none of the others from their turn; its error is thrown after the last. */
  function run(all: readonly Listed[], status: BridgeStatus): void {
    const errors: unknown[] = []
    for (const listed of all) {
      try {
        takeTurn(listed, status)
      } catch (error) {
        errors.push(error)
      }
    }
    if (errors.length > 0) throw errors[0]
    if (isWhole()) setRendererReady('true')
  }

  function applyStatusSnapshot(status: BridgeStatus): void {
    current = status
    run(drawings.inOrder(), status)
  }

  function takeIn(status: BridgeStatus): void {
    current = status
    run([...arrivals.inOrder(), ...drawings.inOrder()], status)
  }

  function draw(drawing: StatusDrawing, step: DrawingStep = 'panels'): void {
    const listed = { run: drawing, seen: '' }
    drawings.add(step, listed)
    if (!current) return
    try {
      takeTurn(listed, current)
    } catch (error) {
      reportStatusRenderingFailure(error)
    }
  }

  const say = (sentence: string) => news.say(sentence)

  function reportStatusRenderingFailure(error: unknown): void {
    setRendererReady('error')
    say('QIV Tavrin received your account status but could not finish displaying it. Retrying automatically…')
    console.error('QIV Tavrin status rendering failed:', friendlyBridgeError(error, 'Unknown desktop rendering error'))
  }

  async function initializeDesktopStatus(attempt = 1): Promise<void> {
    try {
      const status = attempt === 1 ? await source.status() : await source.refreshHealth()
      // A reader that runs means that the assistant does, whatever the page forgot when it was reloaded.
      if (readsChat(status)) session.requestStreamAssistant(true)
      takeIn(status)
    } catch (error) {
      reportStatusRenderingFailure(error)
      if (attempt < MOST_ATTEMPTS) setTimeout(() => void initializeDesktopStatus(attempt + 1), RETRY_PAUSE)
    }
  }

  function show(status: BridgeStatus): void {
    try {
      takeIn(status)
    } catch (error) {
      reportStatusRenderingFailure(error)
    }
  }

  function startOver(mount: () => void): void {
    const known = current
    current = undefined
    try {
      mount()
    } finally {
      if (known) show(known)
    }
  }

  source.onStatus(show)

  return {
    get current() {
      return current
    },
    get creator() {
      return current?.creatorId ?? ''
    },
    get connected() {
      return current?.paired ?? false
    },
    get assistantRunning() {
      return session.streamAssistantRequested || (current !== undefined && readsChat(current))
    },
    get sessionActive() {
      return this.assistantRunning || session.voiceListeningActive
    },
    draw,
    arrive: (arrival, step = 'features') => arrivals.add(step, { run: arrival, seen: '' }),
    applyStatusSnapshot,
    say,
    reportStatusRenderingFailure,
    initializeDesktopStatus,
    startOver,
  }
}
