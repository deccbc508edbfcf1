import { randomUUID } from 'node:crypto'
import { appendFileSync, readFileSync } from 'node:fs'
import type Electron from 'electron'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import type { Letter } from '../page/letter.ts'
import pageWorld from '../page/page-world.ts?script'
import shellWorld from '../page/shell-world.ts?script'
import { fromWire, toWire } from '../wire.ts'
import { ShellWorld } from './shell-world.ts'

const WORLD = 'qiv-shell'
const BINDING = 'qivToMain'

/** Addresses that begin with this after their origin are questions to the main process; see `askNow`. */
export const QUESTION = `qiv-shell-${randomUUID()}`

export type Answer = { input: [unknown] } | { error: string }
type LetterListener = (letter: Letter, reply: (answer: Answer) => void) => void

/** What the app and its pages write to each other, for whoever wants to read along. */
function note(box: string, text: string): void {
  if (box === 'app' && process.env.QIV_SHELL_LETTERS) appendFileSync(process.env.QIV_SHELL_LETTERS, `${text}\n`)
}

function preloadProcess(argv: string[]): object {
  const { platform, arch, versions, env } = process
  return { type: 'renderer', platform, arch, versions, env, argv, sandboxed: true, contextIsolated: true }
}

function runPreload({ preload, additionalArguments = [] }: Electron.WebPreferences): string {
  if (!preload) return ''
  const script = `(require, process, module, exports) => { ${readFileSync(preload, 'utf8')}\n}`
  return `hosted.runPreload(${script}, ${JSON.stringify(preloadProcess(additionalArguments))})`
}

/**
 * The way between a page and the main process. It ends in a script world of its own beside the page's, where the app's
 * preload script runs too, so the page sees what it exposes and nothing else.
 */
export class PageLink {
  readonly #preferences: Electron.WebPreferences
  readonly #guest: boolean
  readonly #heard: LetterListener
  #world: ShellWorld | undefined

  constructor(preferences: Electron.WebPreferences, guest: boolean, heard: LetterListener) {
    this.#preferences = preferences
    this.#guest = guest
    this.#heard = heard
  }

  /** Resolves when every page that is loaded from then on will have its link. */
  async install(session: DevtoolsSession, mainFrameId: string): Promise<void> {
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name === WORLD && context.auxData.frameId === mainFrameId) {
        this.#world = new ShellWorld(session, context.uniqueId)
      }
    })
    session.on('Runtime.executionContextsCleared', () => {
      this.#world = undefined
    })
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name === BINDING) this.#take(payload)
    })
    session.tell('Runtime.addBinding', { name: BINDING, executionContextName: WORLD })
    await this.#runInEveryPage(session)
  }

  /** A message to a page that isn't there (yet, or any more) is dropped, as in the real shell. */
  send(box: string, channel: string, input: unknown[], ports: string[] = []): void {
    this.#deliver({ box, channel, input, ports }, this.#world)
  }

  async #runInEveryPage(session: DevtoolsSession): Promise<void> {
    const greeting = `qiv-${randomUUID()}`
    const { webviewTag = false } = this.#preferences
    const identity = { webViews: webviewTag, guest: this.#guest }
    const options = JSON.stringify({ greeting, binding: BINDING, question: QUESTION, ...identity })
    session.tell('Page.addScriptToEvaluateOnNewDocument', {
      source: `if (window === top) { (() => { ${pageWorld}; hosted.openPageWorld('${greeting}') })() }`,
    })
    await session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `${shellWorld}; if (window === top) { hosted.openShellWorld(${options}); ${runPreload(this.#preferences)} }`,
      worldName: WORLD,
    })
  }

  #take(text: string): void {
    const letter = fromWire(text) as Letter
    const { box, id, channel } = letter
    const world = this.#world
    note(box, text)
    this.#heard(letter, (answer) => this.#deliver({ box, id, channel, ...answer }, world))
  }

  #deliver(letter: Partial<Letter> & { box: string }, world: ShellWorld | undefined): void {
    const beside: Uint8Array[] = []
    const text = toWire(letter, world?.takesFiles ? beside : undefined)
    if (!world) return
    note(letter.box, text)
    world.deliver(text, beside)
  }
}
