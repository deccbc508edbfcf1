import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { setAttribute, setText } from '../../page-tools/window/index.ts'
import { arrivalSteps, type StatusChange, statusSteps } from '../status-steps.ts'
import type { StatusDrawing, StatusView, StreamSession } from './shell.ts'

export interface StatusSource {
  status(): Promise<BridgeStatus>
  /** Asks the service first. */
  refreshHealth(): Promise<BridgeStatus>
  onStatus(listener: (status: BridgeStatus) => void): void
}

export interface StatusViewOptions {
  source: StatusSource
  session: StreamSession
  /** The window's one status line. */
  detail: HTMLElement
}

export interface StartedStatusView extends StatusView {
  initializeDesktopStatus(attempt?: number): Promise<void>
}

const MOST_ATTEMPTS = 3
const RETRY_PAUSE = 1000

/** Tells the main process, which looks 3 s after loading, how far the page got. */
export function setRendererReady(state: 'booted' | 'true' | 'error'): void {
  setAttribute(document.documentElement, 'data-qiv-renderer-ready', state)
}

/** The one way in which a snapshot of the main process reaches the screen. */
export function createStatusView({ source, session, detail }: StatusViewOptions): StartedStatusView {
  const drawings = new Map<string, StatusDrawing[]>()
  let current: BridgeStatus | undefined
  /** Whose snapshot each kind of step has seen: an action's answer is only drawn, and may come before the push. */
  const seen = { draw: '', arrive: '' }

  function add(step: string, drawing: StatusDrawing): void {
    drawings.set(step, [...(drawings.get(step) ?? []), drawing])
  }

  function creatorOf(status: BridgeStatus | undefined): string {
    return status?.paired ? status.creatorId : ''
  }

  /** A drawing that throws ends the round: what came before it stands, and the next snapshot draws everything anew. */
  function run(steps: readonly string[], group: keyof typeof seen, status: BridgeStatus): void {
    const creator = creatorOf(status)
    const change: StatusChange = { creator, creatorChanged: creator !== seen[group] }
    for (const step of steps) for (const draw of drawings.get(`${group}:${step}`) ?? []) draw(status, change)
    seen[group] = creator
  }

  function applyStatusSnapshot(status: BridgeStatus): void {
    current = status
    run(statusSteps, 'draw', status)
    setRendererReady('true')
  }

  function takeIn(status: BridgeStatus): void {
    current = status
    run(arrivalSteps, 'arrive', status)
    applyStatusSnapshot(status)
  }

  const say = (sentence: string) => setText(detail, sentence)

  function reportStatusRenderingFailure(error: unknown): void {
    setRendererReady('error')
    say('QIV Tavrin received your account status but could not finish displaying it. Retrying automatically…')
    console.error('QIV Tavrin status rendering failed:', friendlyBridgeError(error, 'Unknown desktop rendering error'))
  }

  async function initializeDesktopStatus(attempt = 1): Promise<void> {
    try {
      const status = attempt === 1 ? await source.status() : await source.refreshHealth()
      // A reader that runs means that the assistant does, whatever the page forgot when it was reloaded.
      if (status.activePlatforms.length > 0) session.requestStreamAssistant(true)
      takeIn(status)
    } catch (error) {
      reportStatusRenderingFailure(error)
      if (attempt < MOST_ATTEMPTS) setTimeout(() => void initializeDesktopStatus(attempt + 1), RETRY_PAUSE)
    }
  }

  source.onStatus((status) => {
    try {
      takeIn(status)
    } catch (error) {
      reportStatusRenderingFailure(error)
    }
  })

  return {
    get current() {
      return current
    },
    get creator() {
      return creatorOf(current)
    },
    get sessionActive() {
      const reading = (current?.activePlatforms.length ?? 0) > 0
      return session.streamAssistantRequested || session.voiceListeningActive || reading
    },
    draw: (step, drawing) => add(`draw:${step}`, drawing),
    arrive: (step, drawing) => add(`arrive:${step}`, drawing),
    applyStatusSnapshot,
    say,
    reportStatusRenderingFailure,
    initializeDesktopStatus,
  }
}
