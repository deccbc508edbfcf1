import { prepareGuest } from './guest-world.ts'
import { Incoming } from './incoming.ts'
import { PORTS } from './letter.ts'
import { openPorts, type PagePorts } from './ports.ts'
import { type OpenPostbox, openPostbox } from './postbox.ts'
import { type PageServices, SERVICES } from './services.ts'
import { linkWorlds, type WorldLink } from './world-link.ts'

type Preload = (require: (name: string) => unknown, process: object, module: object, exports: object) => void

interface ShellWorldOptions {
  greeting: string
  /** The name under which Chromium put the way to the main process into this world. */
  binding: string
  /** The address that the main process answers itself; see `askNow`. */
  question: string
  webViews: boolean
  /** Whether this page is itself embedded. */
  guest: boolean
}

/** Here, the browser's menu has what a person looks for: cut, copy, paste, spelling. */
const WRITES = 'input, textarea, [contenteditable]'

const boxes = new Map<string, Pick<OpenPostbox, 'take'>>()
const incoming = new Incoming((letter) => boxes.get(letter.box)?.take(letter))

/** Takes files from the main process. No page's policy forbids that, as it may forbid a request. */
export const longBytes = Object.assign(document.createElement('input'), { type: 'file', multiple: true })

function toBox(name: string, toMain: (text: string) => void): OpenPostbox['postbox'] {
  const opened = openPostbox(name, toMain, ports)
  boxes.set(name, opened)
  return opened.postbox
}

/** Called by the main process. */
export function deliver(text: string): void {
  incoming.add(text)
}

/** Called by the main process once `longBytes` holds what is left out of the text. */
export function deliverWithFiles(text: string): Promise<void> {
  return incoming.addWithFiles(text, [...longBytes.files!])
}

/**
 * The protocol has no synchronous call, but a request that waits is one, and the main process answers it before any
 * network is touched. A page whose policy forbids the request gets no answer.
 */
function askNow(question: string, channel: string, input: unknown): unknown {
  const origin = location.protocol.startsWith('http') ? location.origin : 'http://127.0.0.1'
  const request = new XMLHttpRequest()
  try {
    request.open('POST', `${origin}/${question}/${channel}`, false)
    request.send(JSON.stringify(input))
    return JSON.parse(request.responseText)
  } catch {
    return undefined
  }
}

function linkToPage(greeting: string): WorldLink {
  const port = document.createElement('i')
  const link = linkWorlds(port, 'shell', 'page', () => {})
  document.dispatchEvent(new MouseEvent(greeting, { relatedTarget: port }))
  return link
}

const writesIn = (event: Event) =>
  event.composedPath().some((place) => place instanceof Element && place.matches(WRITES))

/** A browser's window does what an app's must not, and it has no menu bar. */
function tameWindow(shell: OpenPostbox['postbox']): void {
  addEventListener('contextmenu', (event) => {
    if (!writesIn(event) && !String(getSelection())) event.preventDefault()
  })
  // A file or an address that falls on the page would open as a page of its own.
  addEventListener('dragover', (event) => {
    const { dataTransfer, defaultPrevented } = event
    if (defaultPrevented || !dataTransfer) return
    if (writesIn(event) && !dataTransfer.types.includes('Files')) return
    event.preventDefault()
    dataTransfer.dropEffect = 'none'
  })
  addEventListener('keydown', (event) => {
    if (event.key !== 'F10' || event.shiftKey || !event.isTrusted) return
    event.preventDefault()
    shell.send('menu')
  })
}

let page: WorldLink
let toMain: (text: string) => void
let ports: PagePorts

/** A world of the shell's own beside the page's: the page sees only what is exposed to it. */
export function openShellWorld({ greeting, binding, question, webViews, guest }: ShellWorldOptions): void {
  toMain = (globalThis as unknown as Record<string, (text: string) => void>)[binding]!
  ports = openPorts(toMain)
  boxes.set(PORTS, ports)
  page = linkToPage(greeting)
  const shell = toBox('shell', toMain)
  const services: PageServices = {
    webViews,
    invoke: shell.invoke,
    send: shell.send,
    listen: (channel, listener) => void shell.on(channel, (_event, ...input) => listener(...input)),
    askNow: (channel, input) => askNow(question, channel, input),
  }
  page.expose(SERVICES, services)
  if (guest) prepareGuest(shell)
  else tameWindow(shell)
}

/** Runs the app's preload script with what a sandboxed one has. */
export function runPreload(preload: Preload, process: object): void {
  const electron = {
    ipcRenderer: toBox('app', toMain),
    contextBridge: { exposeInMainWorld: (name: string, api: unknown) => page.expose(name, api) },
  }
  const require = (name: string) => {
    if (name === 'electron' || name === 'electron/renderer') return electron
    throw new Error(`module not found: ${name}`)
  }
  const module = { exports: {} }
  preload(require, process, module, module.exports)
}
