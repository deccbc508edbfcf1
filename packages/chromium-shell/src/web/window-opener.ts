import type Electron from 'electron'
import type { HeldPage } from '../chromium/chromium.ts'

type Handler = Parameters<Electron.WebContents['setWindowOpenHandler']>[0]
type Request = { url: string; frameName: string; features: string }
type Options = Electron.BrowserWindowConstructorOptions

export interface Popup {
  page: HeldPage
  details: Electron.DidCreateWindowDetails
}

interface Agreed extends Request {
  options: Options
}

const referrer = { url: '', policy: 'strict-origin-when-cross-origin' } as const

/** The size and place that a script asks for its window. */
function wished(features: string): Options {
  const values = new Map(
    features.split(',').map((feature) => feature.split('=').map((part) => part.trim()) as [string, string]),
  )
  const read = (...names: string[]) =>
    names.map((name) => Number.parseInt(values.get(name) ?? '', 10)).find(Number.isFinite)
  const options = {
    width: read('width', 'innerWidth'),
    height: read('height', 'innerHeight'),
    x: read('left'),
    y: read('top'),
  }
  return Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined))
}

/** Decides about the windows that one page wants to open. */
export class WindowOpener {
  handler: Handler = () => ({ action: 'allow' })
  /** Whether this page may open windows at all; the handler isn't asked for one that may not. */
  readonly #mayOpen: boolean
  readonly #opened: (popup: Popup) => void
  readonly #names = new Map<string, HeldPage>()
  /** Windows that were allowed and are about to appear. */
  readonly #agreed: Agreed[] = []
  /** What Chromium said of windows that nobody asked us about: links and forms that open one. */
  readonly #announced: Request[] = []

  constructor(mayOpen: boolean, opened: (popup: Popup) => void) {
    this.#mayOpen = mayOpen
    this.#opened = opened
  }

  watch(page: HeldPage): void {
    page.onPopup = (popup) => this.#appeared(popup)
    page.session.on('Page.windowOpen', ({ url, windowName }) => {
      const frameName = windowName === '_blank' ? '' : windowName
      this.#announced.push({ url: url || 'about:blank', frameName, features: '' })
    })
  }

  /** Asked before a script's window opens. A name that is in use opens none: the script gets the window that has it. */
  allows(request: Request): boolean {
    if (request.frameName && this.#names.has(request.frameName)) return true
    const agreed = this.#ask(request)
    if (agreed) this.#agreed.push(agreed)
    return agreed !== undefined
  }

  #ask(request: Request): Agreed | undefined {
    if (!this.#mayOpen) return undefined
    const disposition = request.features ? 'new-window' : 'foreground-tab'
    const { action, overrideBrowserWindowOptions } = this.handler({ ...request, disposition, referrer })
    if (action !== 'allow') return undefined
    return { ...request, options: { ...wished(request.features), ...overrideBrowserWindowOptions } }
  }

  #appeared(page: HeldPage): void {
    const announced = this.#announced.shift() ?? { url: 'about:blank', frameName: '', features: '' }
    const agreed = this.#agreed.shift() ?? this.#ask(announced)
    if (!agreed) {
      page.close()
      return
    }
    const { url, frameName, options } = agreed
    if (frameName) this.#names.set(frameName, page)
    page.session.on('Target.detachedFromTarget', () => this.#names.delete(frameName))
    this.#opened({ page, details: { url, frameName, options, referrer, disposition: 'new-window' } })
  }
}
