/*
 * Runs the pages embedded in another page as hidden web contents of their own. An attach letter
 * from the embedder creates a guest under its element's key, and later letters use that key to
 * size the guest, send it input, call it or end it. What the guest does and draws goes back to the
 * embedder under the same key. The map from key to guest is the state that both directions share,
 * and it is emptied when the embedder navigates, crashes or is destroyed.
 */
import { fileURLToPath } from 'node:url'
import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { Letter } from '../page/letter.ts'
import { GUEST_CALL } from '../page/services.ts'
import { shellEvent } from '../shell-event.ts'
import type { Answer } from './page-link.ts'
import { session } from './session.ts'
import { WebContents } from './web-contents.ts'

/** What the page wrote on a `<webview>` element. */
type Attributes = Record<string, string>

/** The fields of each event that a page hears from its guest, in the order in which the main process hears them. */
const EVENTS: Record<string, string[]> = {
  'did-start-loading': [],
  'did-stop-loading': [],
  'did-finish-load': [],
  'dom-ready': [],
  'did-fail-load': ['errorCode', 'errorDescription', 'validatedURL', 'isMainFrame'],
  'did-start-navigation': ['url', 'isInPlace', 'isMainFrame'],
  'did-redirect-navigation': ['url', 'isInPlace', 'isMainFrame'],
  'will-navigate': ['url'],
  'did-frame-navigate': ['url', 'httpResponseCode', 'httpStatusText', 'isMainFrame'],
  'did-navigate': ['url'],
  'did-navigate-in-page': ['url', 'isMainFrame'],
  'render-process-gone': ['details'],
}

/** An embedded page without a ground of its own, or none yet, shows the one behind it. */
const TRANSPARENT = { color: { r: 0, g: 0, b: 0, a: 0 } }

/** What a page may call on its guest and waits for. */
const METHODS = ['loadURL', 'executeJavaScript'] as const

/**
 * The page hears a console level as its index in this list, so warning arrives as 2. Reordering
 * the entries changes what pages receive.
 */
const LEVELS = ['debug', 'info', 'warning', 'error']

/**
 * Reads the comma-separated text of webpreferences, where a name alone counts as yes: "a, b=no,
 * c=x" gives a true, b false and c the string x. The partition and preload attributes are spread
 * last, so they win over entries of the same name.
 */
function preferencesOf({ preload, webpreferences = '', partition }: Attributes): Electron.WebPreferences {
  const values = webpreferences.split(',').filter(Boolean)
  const switches = values.map((entry) => {
    const [name = '', value = 'yes'] = entry.split('=').map((part) => part.trim())
    return [name, ['yes', '1', 'true'].includes(value) || (!['no', '0', 'false'].includes(value) && value)]
  })
  return {
    ...Object.fromEntries(switches),
    ...(partition && { partition }),
    ...(preload && { preload: preload.startsWith('file:') ? fileURLToPath(preload) : preload }),
  }
}

/** The pages embedded in one page. They are drawn into it, and its pointer and keys are sent to them. */
export class Guests {
  readonly #embedder: WebContents
  readonly #guests = new Map<number, WebContents>()

  constructor(embedder: WebContents) {
    // In-page navigations aren't among these events, because the document and its elements survive
    // them.
    this.#embedder = embedder
    // A page that is replaced takes its elements with it.
    for (const event of ['did-navigate', 'render-process-gone', 'destroyed']) embedder.on(event, () => this.#clear())
  }

  /** Takes what the shell's part of the page tells of its elements. */
  take({ channel, input }: Letter, reply: (answer: Answer) => void): void {
    const [key, ...rest] = input as [number, ...unknown[]]
    // Stays undefined for an unknown or detached key. Orders for such a key are dropped, but a
    // call is still answered, since the page waits for it.
    const guest = this.#guests.get(key)
    if (channel === 'guest:attach') this.#attach(key, rest[0] as Attributes)
    else if (channel === 'guest:detach') this.#detach(key)
    else if (channel === GUEST_CALL) this.#call(guest, rest, reply)
    else if (guest) this.#orders[channel]?.(guest, ...(rest as never[]))
  }

  readonly #orders: Record<string, (guest: WebContents, ...input: never[]) => void> = {
    'guest:room': (guest, width: number, height: number) => guest.setRoom(width, height),
    'guest:focus': (guest, enabled: boolean) =>
      guest.tell((page) => page.tell('Emulation.setFocusEmulationEnabled', { enabled })),
    'guest:mouse': (guest, event: Protocol.Input.DispatchMouseEventRequest) =>
      guest.tell((page) => page.tell('Input.dispatchMouseEvent', event)),
    'guest:key': (guest, event: Protocol.Input.DispatchKeyEventRequest) =>
      guest.tell((page) => page.tell('Input.dispatchKeyEvent', event)),
    'guest:tab-out': (_guest, backwards: boolean) => {
      // Modifier 8 is Shift in the debugging protocol, so going backwards presses Shift+Tab.
      const tab = { key: 'Tab', code: 'Tab', windowsVirtualKeyCode: 9, modifiers: backwards ? 8 : 0 }
      // The key goes to the embedder and not to the guest, so that focus moves on among the
      // embedder's own elements.
      this.#embedder.tell((page) => page.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...tab }))
    },
    'guest:text': (guest, text: string) => guest.tell((page) => page.tell('Input.insertText', { text })),
  }

  /**
   * Answers with the awaited result or with the error as text. Nothing is thrown to the caller,
   * which doesn't wait for this promise.
   */
  async #call(guest: WebContents | undefined, input: unknown[], reply: (answer: Answer) => void): Promise<void> {
    const [name, ...rest] = input as [(typeof METHODS)[number], ...unknown[]]
    try {
      // The name comes from the page, so the list is checched before it is used to pick a member
      // of the guest. A missing guest ends in the same error.
      if (!guest || !METHODS.includes(name)) throw new Error(`Invalid guest call: ${name}`)
      reply({ input: [await (guest[name] as (...input: unknown[]) => unknown)(...rest)] })
    } catch (error) {
      reply({ error: String(error) })
    }
  }

  #attach(key: number, attributes: Attributes): void {
    const preferences = preferencesOf(attributes)
    const event = shellEvent({})
    // Listeners get the very object that the guest is made from, so what they change in it counts.
    // If one prevents the event, no guest is made and the page hears no did-attach.
    this.#embedder.emit('will-attach-webview', event, preferences, attributes)
    if (event.defaultPrevented) return
    // Read after the event, because a listener may have set another partition.
    const partition = session.fromPartition(preferences.partition ?? '')
    const guest = new WebContents({
      type: 'webview',
      session: partition,
      preferences,
      page: partition.openPage({ visible: false }),
      mayOpenWindows: 'allowpopups' in attributes,
    })
    guest.tell((page) => page.tell('Emulation.setDefaultBackgroundColorOverride', TRANSPARENT))
    this.#guests.set(key, guest)
    // Forwarding starts before the first load is ordered, so the page misses none of that load's
    // events.
    this.#forward(key, guest)
    this.#embedder.emit('did-attach-webview', shellEvent({}), guest)
    if (attributes.src) guest.loadURL(attributes.src)
    this.#tell(key, guest, 'did-attach', {})
  }

  #detach(key: number): void {
    this.#guests.get(key)?.destroy()
    this.#guests.delete(key)
  }

  #forward(key: number, guest: WebContents): void {
    for (const [name, fields] of Object.entries(EVENTS)) {
      // Values are matched to field names by position, after the event object. For did-fail-load,
      // the values -105, ERR_NAME_NOT_RESOLVED, an address and true become errorCode,
      // errorDescription, validatedURL and isMainFrame. Values beyond the listed fields are
      // dropped.
      guest.on(name, (_event, ...values) => {
        this.#tell(key, guest, name, Object.fromEntries(fields.map((field, index) => [field, values[index]])))
      })
    }
    guest.on('console-message', ({ level, message, lineNumber, sourceId }) => {
      this.#tell(key, guest, 'console-message', { level: LEVELS.indexOf(level), message, line: lineNumber, sourceId })
    })
    guest.on('tabbed-out', (backwards) => this.#embedder.sendToShell('guest:tabbed-out', key, backwards))
    guest.on('under-pointer', (under) => this.#embedder.sendToShell('guest:under-pointer', key, under))
    guest.drawTo((picture) => this.#embedder.sendToShell('guest:picture', key, picture))
  }

  #tell(key: number, guest: WebContents, name: string, fields: object): void {
    // Taken anew for each event, so the page learns the guest's address and loading state without
    // having to ask.
    const state = { id: guest.id, url: guest.getURL(), loading: guest.isLoading() }
    this.#embedder.sendToShell('guest:event', key, name, fields, state)
  }

  #clear(): void {
    // A Map allows deleting the current key while its keys are iterated, and the remaining ones
    // are still visited.
    for (const key of this.#guests.keys()) this.#detach(key)
  }
}
