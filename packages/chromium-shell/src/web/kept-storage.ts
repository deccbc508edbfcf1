import { existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import type { HeldPage } from '../chromium/chromium.ts'

const MARK = 'qiv-shell-storage'

/** Runs inside the page, with everything it needs. */
const read = 'JSON.stringify([location.protocol + location.host, { ...localStorage }])'
const restore = (kept: string) => `(() => {
  const [site, values] = ${kept}
  if (window !== top || site !== location.protocol + location.host || sessionStorage.getItem('${MARK}')) return
  sessionStorage.setItem('${MARK}', 'restored')
  localStorage.clear()
  for (const [key, value] of Object.entries(values)) localStorage.setItem(key, value)
})()`

/**
 * Chromium writes what pages store about once a minute, and nobody outside can ask it to. So it is written beside the
 * profile when the app asks, and read back after a run that was cut off.
 */
export class KeptStorage {
  readonly #path: () => string
  #page: HeldPage | undefined

  constructor(path: () => string) {
    this.#path = path
  }

  /** The first page of a run gets what the last one left, before any of its own scripts runs. */
  follow(page: HeldPage): void {
    const first = !this.#page
    this.#page = page
    if (!first || !existsSync(this.#path())) return
    const source = restore(readFileSync(this.#path(), 'utf8'))
    page.session.tell('Page.addScriptToEvaluateOnNewDocument', { source })
  }

  async write(): Promise<void> {
    const { result } = (await this.#page?.session.send('Runtime.evaluate', { expression: read })) ?? {}
    if (typeof result?.value !== 'string') return
    const path = this.#path()
    writeFileSync(`${path}.new`, result.value, { mode: 0o600 })
    renameSync(`${path}.new`, path)
  }

  /** Chromium has ended in order, and has written everything itself. */
  forget(): void {
    rmSync(this.#path(), { force: true })
  }
}
