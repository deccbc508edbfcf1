/*
 * Keeps one session cookie in the `controlCenterPartition` session: `open` sets it for the
 * service's address, and `close` removes it by the same address and name. Both log a failure and
 * resolve all the same, so a caller can't tell from the promise whether the cookie changed.
 */
import { controlCenterPartition } from '../../app-window/control-urls.ts'
import type { Core } from '../../core/main/index.ts'
import { SESSION_COOKIE } from '../../core/service-contract.ts'

/** The sign-in of the embedded control-center pages. Pairing works without it, so no failure here stops anything. */
export class WebSession {
  readonly #core: Pick<Core, 'desktop' | 'apiBase'>

  constructor(core: Pick<Core, 'desktop' | 'apiBase'>) {
    this.#core = core
  }

  async open({ id, expiresAt }: { id: string; expiresAt: number }): Promise<void> {
    // `expiresAt` counts milliseconds but `expirationDate` counts seconds, so 1500999 becomes
    // 1500.
    const cookie = {
      url: this.#core.apiBase,
      name: SESSION_COOKIE,
      value: id,
      path: '/',
      secure: true,
      httpOnly: true,
      sameSite: 'lax' as const,
      expirationDate: Math.floor(expiresAt / 1000),
    }
    try {
      await this.#cookies().set(cookie)
    } catch (error) {
      console.error('The embedded pages could not be signed in; they will ask for it.', error)
    }
  }

  async close(): Promise<void> {
    try {
      await this.#cookies().remove(this.#core.apiBase, SESSION_COOKIE)
    } catch (error) {
      console.error('The embedded pages could not be signed out.', error)
    }
  }

  #cookies() {
    return this.#core.desktop.session.fromPartition(controlCenterPartition).cookies
  }
}
