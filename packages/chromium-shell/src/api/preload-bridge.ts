/*
 * Carries messages between a window's preload script and the main process over a DevTools session.
 * `install` registers two scripts for each new document, one in the page's own world and one in a
 * named world that runs the preload source, and gives both the same random greeting. Messages from
 * the page arrive as wire text through a binding and go to the listener; answers and pushed
 * messages go back through `hosted.deliver` in the preload world. That world is made anew with
 * each document, so its context id is followed through Runtime events.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import pageWorld from '../page/page-world.ts?script'
import preloadWorld from '../page/preload-world.ts?script'
import { fromWire, toWire } from '../wire.ts'

const WORLD = 'qiv-preload'
const BINDING = 'qivToMain'

export interface PageMessage {
  /** Present when the page waits for an answer. */
  id?: number
  channel: string
  input: unknown[]
}

export type Answer = { input: [unknown] } | { error: string }
export type MessageListener = (message: PageMessage, reply: (answer: Answer) => void) => void

/**
 * It travels through `JSON.stringify`, so the preload gets plain data only, and undefined values
 * are left out.
 */
function preloadProcess(argv: string[]): object {
  const { platform, arch, versions, env } = process
  return { type: 'renderer', platform, arch, versions, env, argv, sandboxed: true, contextIsolated: true }
}

/**
 * The way between a window's preload script and the main process. The script runs in a world of its own, so the page
 * sees what it exposes and nothing else.
 */
export class PreloadBridge {
  readonly #preload: string
  readonly #argv: string[]
  readonly #heard: MessageListener
  #session: DevtoolsSession | undefined
  #context: string | undefined

  constructor(preload: string, argv: string[], heard: MessageListener) {
    // Read once, here: an unreadable file throws from the constructor, and each later document
    // runs this same text.
    this.#preload = readFileSync(preload, 'utf8')
    this.#argv = argv
    this.#heard = heard
  }

  install(session: DevtoolsSession, mainFrameId: string): void {
    this.#session = session
    session.on('Runtime.executionContextCreated', ({ context }) => {
      // The script runs in subframes too, where the world has the same name, so the frame id must
      // match as well.
      if (context.name === WORLD && context.auxData.frameId === mainFrameId) this.#context = context.uniqueId
    })
    session.on('Runtime.executionContextsCleared', () => {
      this.#context = undefined
    })
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name === BINDING) this.#take(fromWire(payload) as PageMessage)
    })
    session.tell('Runtime.addBinding', { name: BINDING, executionContextName: WORLD })
    this.#runInEveryPage(session)
  }

  /** A message to a page that isn't there (yet, or any more) is dropped, as in the real shell. */
  send(channel: string, input: unknown[]): void {
    this.#deliver(toWire({ channel, input }), this.#context)
  }

  #runInEveryPage(session: DevtoolsSession): void {
    const greeting = `qiv-${randomUUID()}`
    const options = JSON.stringify({ greeting, binding: BINDING, process: preloadProcess(this.#argv) })
    session.tell('Page.addScriptToEvaluateOnNewDocument', {
      source: `if (window === top) { (() => { ${pageWorld}; hosted.openPageWorld(${JSON.stringify(greeting)}) })() }`,
    })
    // The line break after the preload's text keeps a line comment at its end from swallowing the
    // closing brace.
    session.tell('Page.addScriptToEvaluateOnNewDocument', {
      source: `${preloadWorld};
        if (window === top) hosted.runPreload((require, process, module, exports) => { ${this.#preload}\n}, ${options})`,
      worldName: WORLD,
    })
  }

  #take(message: PageMessage): void {
    const { id, channel } = message
    // Taken when the message comes in, so that a late answer goes to the document that asked and
    // not to one loaded since.
    const context = this.#context
    this.#heard(message, (answer) => this.#deliver(toWire({ id, channel, ...answer }), context))
  }

  #deliver(text: string, uniqueContextId: string | undefined): void {
    if (!uniqueContextId) return
    this.#session?.tell('Runtime.callFunctionOn', {
      functionDeclaration: 'function (text) { hosted.deliver(text) }',
      arguments: [{ value: text }],
      uniqueContextId,
      silent: true,
    })
  }
}
