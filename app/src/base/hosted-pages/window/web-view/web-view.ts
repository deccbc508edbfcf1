import { controlCenterPartition } from '../../../app-window/control-urls.ts'
import { HOSTED_PAGES } from '../../../core/service-contract.ts'

/** The part of the desktop shell's web view element that the window uses. Before its guest is attached, calls throw. */
export interface ControlWebview extends HTMLElement {
  src: string
  getURL(): string
  isLoading(): boolean
  loadURL(address: string): Promise<void>
  executeJavaScript(code: string): Promise<unknown>
}

interface MainFrameEvent {
  url: string
  isMainFrame: boolean
}

export interface WebviewEvents {
  'did-start-navigation': MainFrameEvent & { isInPlace: boolean }
  'did-redirect-navigation': MainFrameEvent
  'did-frame-navigate': MainFrameEvent & { httpResponseCode: number }
  'did-navigate': { url: string }
  'did-navigate-in-page': MainFrameEvent
  'did-fail-load': { errorCode: number; validatedURL: string; isMainFrame: boolean }
  'did-finish-load': object
  'did-stop-loading': object
  'dom-ready': object
  'render-process-gone': object
  'console-message': { level: number; message: string; sourceId: string }
}

/** The error code of a load that a newer navigation replaced. */
export const replacedByNewer = -3

/** Answers what stops the listening. */
export function listen<Name extends keyof WebviewEvents>(
  view: HTMLElement,
  name: Name,
  listener: (event: WebviewEvents[Name]) => void,
): () => void {
  const hear = (event: Event) => listener(event as unknown as WebviewEvents[Name])
  view.addEventListener(name, hear)
  return () => view.removeEventListener(name, hear)
}

/** Gives the page's web view its guest. What the guest may do is read from the element at that moment. */
export function openControlWebview(view: ControlWebview, origin: string): void {
  view.setAttribute('partition', controlCenterPartition)
  view.setAttribute('allowpopups', '')
  view.setAttribute('src', origin + HOSTED_PAGES.dashboard)
}

/** Whether the view has a guest that got as far as having an address. */
export function attached(view: ControlWebview): boolean {
  try {
    return view.getURL() !== ''
  } catch {
    return false
  }
}

/** The address that the view shows, or an empty text while it has no guest. */
export function shownAddress(view: ControlWebview): string {
  return attached(view) ? view.getURL() : ''
}

const GUEST_WAIT = 10_000

/** Resolves once the view can be asked something, or after the wait: a guest that never comes fails at the next call. */
export function awaitWebviewGuest(view: ControlWebview, timeoutMs = GUEST_WAIT): Promise<void> {
  if (attached(view)) return Promise.resolve()
  return new Promise((resolve) => {
    const settle = () => {
      clearTimeout(timer)
      forget()
      resolve()
    }
    const forget = listen(view, 'did-stop-loading', settle)
    const timer = setTimeout(settle, timeoutMs)
  })
}
