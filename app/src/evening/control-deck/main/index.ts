import { randomBytes, timingSafeEqual } from 'node:crypto'
import { join } from 'node:path'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, json, OverlayRefusal } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { CONTROL_DECK, controlDeckBridge, type DeckAction, deckActions } from '../bridge.ts'

const TOKEN_HEADER = 'x-qiv-local-token'
const LONGEST_KEY = 2000
/** Milliseconds in which a second press means the first one, as the second click of a double click does. */
const SAME_PRESS = 1000

/** The key that a control deck sends with every press. It stays the same until the creator makes a new one. */
class DeckKey {
  readonly #core: Core
  readonly #path: string
  #saved: string | undefined

  constructor(core: Core) {
    this.#core = core
    this.#path = join(core.profile.userData, 'control-deck.json')
  }

  /** Empty while there is none that this computer can read. */
  async read(): Promise<string> {
    if (this.#saved === undefined) {
      const { value } = await this.#core.files.read(this.#path)
      this.#saved = text(record(value).key, LONGEST_KEY)
    }
    return this.#core.storage.reveal(this.#saved)
  }

  async renew(): Promise<string> {
    const key = randomBytes(24).toString('base64url')
    const saved = this.#core.storage.protect(key)
    await this.#core.files.write(this.#path, { version: 1, key: saved })
    this.#saved = saved
    return key
  }
}

function isSame(key: string, sent: unknown): boolean {
  const [known, given] = [Buffer.from(key), Buffer.from(String(sent ?? ''))]
  return key !== '' && known.length === given.length && timingSafeEqual(known, given)
}

/** Lets the keys of a control deck on this computer steer the assistant. */
export function startControlDeck(core: Core, account: Pick<AccountSession, 'paired'>): void {
  const key = new DeckKey(core)
  let toggledAt = Number.NEGATIVE_INFINITY

  /** The session's key pressed twice would end the stream's report as soon as it began. */
  function isMeant(action: DeckAction): boolean {
    if (action !== 'toggle-stream-assistant') return true
    const again = steadyNow() - toggledAt < SAME_PRESS
    toggledAt = steadyNow()
    return !again
  }

  core.bridge.handle(controlDeckBridge.controlDeckReady, async () => (await key.read()) !== '')
  core.bridge.handle(controlDeckBridge.copyControlDeckKey, async (renew) => {
    const known = renew === true ? '' : await key.read()
    await core.desktop.clipboard.writeText(known || (await key.renew()))
  })
  core.server.post(CONTROL_DECK, async ({ rest, headers }) => {
    if (!isSame(await key.read(), headers[TOKEN_HEADER])) {
      throw new OverlayRefusal(403, 'This request does not carry the key of your control deck.')
    }
    const action = deckActions.find((known) => known === rest)
    if (!action) throw new OverlayRefusal(404, 'There is no such action.')
    if (!core.usableWindow()) throw new OverlayRefusal(409, 'Open the Tavrin window first.')
    if (!account.paired) throw new OverlayRefusal(409, 'Connect your creator profile first.')
    if (!core.bridge.heard)
      throw new OverlayRefusal(409, 'The Tavrin window is still loading. Press again in a moment.')
    if (isMeant(action)) core.bridge.push(controlDeckBridge.onStreamDeckAction, action)
    return json({ done: action })
  })
}
