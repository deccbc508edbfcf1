import { sendInput } from './guest-input.ts'
import { createSurface, type GuestSurface } from './guest-surface.ts'
import type { UnderPointer } from './guest-world.ts'
import { GUEST_CALL, type PageServices } from './services.ts'

interface GuestState {
  id: number
  url: string
  loading: boolean
}

const NOTHING = { cursor: '', up: false, down: false }
const NOT_READY =
  'The WebView must be attached to the DOM and the dom-ready event emitted before this method can be called.'
const STYLE = ':where(webview:not([hidden])) { display: inline-flex; outline: none }'

/** The elements whose guests are there, each under the number of its present guest. */
const views = new Map<number, WebView>()
let lastKey = 0

/** A `<webview>`: the element that the page wrote, and the guest that is drawn into it while it is in the page. */
class WebView {
  readonly surface: GuestSurface = createSurface()
  readonly #element: HTMLElement
  readonly #services: PageServices
  readonly #source: MutationObserver
  /** Every guest has its own, so that nothing late of an earlier one is taken for news. */
  #key = 0
  #guest: GuestState | undefined
  #under: UnderPointer = NOTHING
  #tabsOut = false

  constructor(element: HTMLElement, services: PageServices) {
    this.#element = element
    this.#services = services
    this.#source = new MutationObserver(() => this.#load(element.getAttribute('src') ?? ''))
    this.#source.observe(element, { attributes: true, attributeFilter: ['src'] })
    this.surface.onAttach = () => this.#attach()
    this.surface.onDetach = () => this.#detach()
    this.surface.onRoom = (width, height) => services.send('guest:room', this.#key, width, height)
    sendInput(element, {
      send: (kind, event) => services.send(`guest:${kind}`, this.#key, event),
      scrolls: (deltaY) => (deltaY < 0 ? this.#under.up : this.#under.down),
      tabsOut: () => this.#tabsOut,
    })
    element.tabIndex = 0
    Object.defineProperties(element, Object.getOwnPropertyDescriptors(this.#methods()))
    element.append(this.surface)
  }

  happened(name: string, fields: Record<string, unknown>, state: GuestState): void {
    this.#guest = state
    if (name === 'did-frame-navigate' && fields.isMainFrame) this.#show(state.url)
    this.#element.dispatchEvent(Object.assign(new Event(name), fields))
  }

  pointsAt(under: UnderPointer): void {
    this.#under = under
    this.surface.style.cursor = under.cursor
  }

  /** The guest has no further place for the keyboard, so one press of the key is for the page around it. */
  tabbedOut(backwards: boolean): void {
    this.#tabsOut = true
    this.#element.addEventListener('blur', () => (this.#tabsOut = false), { once: true })
    this.#services.send('guest:tab-out', this.#key, backwards)
  }

  /** An element without an address has no guest yet. */
  #attach(): void {
    if (!this.#element.getAttribute('src')) return
    this.#key = ++lastKey
    views.set(this.#key, this)
    const attributes = [...this.#element.attributes].map(({ name, value }) => [name, value])
    this.#services.send('guest:attach', this.#key, Object.fromEntries(attributes))
    this.surface.tellRoom()
  }

  /** The element left the page or moves in it: either way its guest is gone. */
  #detach(): void {
    this.#services.send('guest:detach', this.#key)
    views.delete(this.#key)
    this.#key = 0
    this.#guest = undefined
    this.#under = NOTHING
  }

  /** Keeps the attribute at the page that is shown, so that a moved element brings it back. */
  #show(url: string): void {
    if (this.#element.getAttribute('src') === url) return
    this.#element.setAttribute('src', url)
    this.#source.takeRecords()
  }

  #load(url: string): void {
    if (!this.#key && this.surface.isConnected) this.#attach()
    else if (this.#guest && url) this.#call('loadURL', url).catch(() => {})
  }

  #state(): GuestState {
    if (!this.#guest) throw new Error(NOT_READY)
    return this.#guest
  }

  #call(name: string, ...input: unknown[]): Promise<unknown> {
    const guest = this.#state()
    if (name === 'loadURL') Object.assign(guest, { url: String(input[0]), loading: true })
    return this.#services.invoke(GUEST_CALL, this.#key, name, ...input)
  }

  #methods(): object {
    const element = this.#element
    return {
      get src() {
        return element.getAttribute('src') ?? ''
      },
      set src(url: string) {
        element.setAttribute('src', url)
      },
      getURL: () => this.#state().url,
      getWebContentsId: () => this.#state().id,
      isLoading: () => this.#state().loading,
      loadURL: (url: string) => this.#call('loadURL', url),
      executeJavaScript: (code: string, userGesture = false) => this.#call('executeJavaScript', code, userGesture),
    }
  }
}

/** Makes a guest's element of every `<webview>` as soon as the page has it. */
export function startWebViews(services: PageServices): void {
  const known = new WeakSet<Element>()
  /** Looks only at what is new: searching the whole page after every change would cost more than most changes. */
  const look = (changes: MutationRecord[]) => {
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes]).filter((node) => node instanceof Element)
    for (const element of added.flatMap((place) => [place, ...place.querySelectorAll('webview')])) {
      if (element.localName !== 'webview' || known.has(element)) continue
      known.add(element)
      new WebView(element as HTMLElement, services)
    }
  }
  services.listen('guest:event', (key, name, fields, state) => {
    views.get(key as number)?.happened(name as string, fields as Record<string, unknown>, state as GuestState)
  })
  services.listen('guest:picture', (key, png) => void views.get(key as number)?.surface.draw(png as string))
  services.listen('guest:tabbed-out', (key, backwards) => views.get(key as number)?.tabbedOut(backwards as boolean))
  services.listen('guest:under-pointer', (key, under) => views.get(key as number)?.pointsAt(under as UnderPointer))
  const style = new CSSStyleSheet()
  style.replaceSync(STYLE)
  document.adoptedStyleSheets.push(style)
  new MutationObserver(look).observe(document, { childList: true, subtree: true })
}
