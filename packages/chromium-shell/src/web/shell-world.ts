import { randomUUID } from 'node:crypto'
import { rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { DevtoolsSession } from '../chromium/devtools.ts'

/** Only for whoever runs the app: a letter can hold anything. */
const PRIVATE = { mode: 0o600 }

/** The main process's way into one page's script world of the shell. */
export class ShellWorld {
  readonly #session: DevtoolsSession
  readonly #uniqueContextId: string
  /** The field in which the page finds files. */
  #field: string | undefined

  constructor(session: DevtoolsSession, uniqueContextId: string) {
    this.#session = session
    this.#uniqueContextId = uniqueContextId
    session
      .send('Runtime.evaluate', { expression: 'hosted.longBytes', uniqueContextId, silent: true })
      .then(({ result, exceptionDetails }) => {
        if (!exceptionDetails) this.#field = result.objectId
      })
      // The page went away meanwhile.
      .catch(() => {})
  }

  /** Not yet in a page's first moment. */
  get takesFiles(): boolean {
    return this.#field !== undefined
  }

  /** Long bytes go beside the text, as files: the page would work five times as long for them as text. */
  deliver(text: string, beside: readonly Uint8Array[]): void {
    if (beside.length > 0) void this.#deliverWithFiles(text, beside)
    // As an argument of a call, a long text would take the page twice as long.
    else this.#session.tell('Runtime.evaluate', this.#call('deliver', text))
  }

  async #deliverWithFiles(text: string, beside: readonly Uint8Array[]): Promise<void> {
    const files = beside.map(() => join(tmpdir(), `qiv-bytes-${randomUUID()}`))
    // Written at once, because the next letter must not come first.
    for (const [index, file] of files.entries()) writeFileSync(file, beside[index]!, PRIVATE)
    this.#session.tell('DOM.setFileInputFiles', { files, objectId: this.#field })
    try {
      await this.#session.send('Runtime.evaluate', { ...this.#call('deliverWithFiles', text), awaitPromise: true })
    } catch {
      // The page went away, and the letter with it.
    } finally {
      for (const file of files) rmSync(file, { force: true })
    }
  }

  #call(name: string, text: string) {
    const expression = `hosted.${name}(${JSON.stringify(text)})`
    return { expression, uniqueContextId: this.#uniqueContextId, silent: true }
  }
}
