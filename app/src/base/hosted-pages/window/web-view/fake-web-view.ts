import type { ControlWebview, WebviewEvents } from './web-view.ts'

/** For tests: the desktop shell's web view element, with a guest that loads what a test prepared. */
export interface FakeWebview {
  readonly view: ControlWebview
  /** How each path answers: an HTTP status, no connection, or no answer at all. Every other path answers 200. */
  readonly pages: Record<string, number | 'refused' | 'silent'>
  /** The path that a path redirects to. */
  readonly redirects: Record<string, string>
  /** Every address that the window asked the view to load. */
  readonly loads: string[]
  /** What the window ran in the page. */
  readonly calls: { name: string; input: unknown[] }[]
  /** What the page answers, by the name of the script's function. */
  readonly answers: Record<string, (...input: unknown[]) => unknown>
  /** Holds back the next loads that the window asks for: the view knows of them, but their events are yet to come. */
  hold(until?: Promise<void>): void
  fire<Name extends keyof WebviewEvents>(name: Name, event?: Partial<WebviewEvents[Name]>): void
  /** Follows a link inside the page. */
  follow(address: string): Promise<void>
}

const CALL = /return hosted\.(\w+)\(\.\.\.JSON\.parse\((.*)\)\)/

export function createFakeWebview(origin: string): FakeWebview {
  const view = document.createElement('webview') as ControlWebview
  const pages: FakeWebview['pages'] = {}
  const redirects: FakeWebview['redirects'] = {}
  const loads: string[] = []
  const calls: FakeWebview['calls'] = []
  const answers: FakeWebview['answers'] = {}
  let address = 'about:blank'
  let loading = false
  let held: Promise<void> | undefined

  const fire: FakeWebview['fire'] = (name, event = {}) => {
    view.dispatchEvent(Object.assign(new Event(name), event))
  }

  function stop(): void {
    loading = false
    fire('did-stop-loading')
  }

  async function navigate(asked: string): Promise<void> {
    loading = true
    fire('did-start-navigation', { url: asked, isMainFrame: true, isInPlace: false })
    const target = redirects[new URL(asked).pathname]
    const url = target ? origin + target : asked
    if (target) fire('did-redirect-navigation', { url, isMainFrame: true })
    await Promise.resolve()
    const page = pages[new URL(url).pathname] ?? 200
    if (page === 'silent') return new Promise(() => {})
    address = url
    if (page === 'refused') {
      fire('did-fail-load', { errorCode: -102, validatedURL: url, isMainFrame: true })
      stop()
      throw new Error('ERR_CONNECTION_REFUSED')
    }
    fire('did-frame-navigate', { url, httpResponseCode: page, isMainFrame: true })
    fire('did-navigate', { url })
    fire('dom-ready')
    fire('did-finish-load')
    void stopSoon()
  }

  /** Whoever waits for the load goes on before the view says that it has stopped. */
  async function stopSoon(): Promise<void> {
    for (let turn = 0; turn < 10; turn += 1) await Promise.resolve()
    stop()
  }

  Object.assign(view, {
    getURL: () => address,
    isLoading: () => loading,
    loadURL(url: string) {
      loads.push(url.slice(origin.length))
      // The shell names the page that it was asked for before it has it.
      address = url
      if (!held) return navigate(url)
      loading = true
      return held.then(() => navigate(url))
    },
    async executeJavaScript(code: string) {
      const [, name = '', words = '""'] = CALL.exec(code) ?? []
      const input = JSON.parse(JSON.parse(words)) as unknown[]
      calls.push({ name, input })
      return answers[name]?.(...input)
    },
  })
  // A guest begins with the address that the element carries when it enters the page.
  new MutationObserver(() => {
    if (view.isConnected) void navigate(view.getAttribute('src') ?? '').catch(() => {})
  }).observe(view, { attributeFilter: ['src'] })

  const hold: FakeWebview['hold'] = (until) => {
    held = until
  }
  return { view, pages, redirects, loads, calls, answers, hold, fire, follow: navigate }
}
