import { randomUUID } from 'node:crypto'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { type Core, creatorChanged } from '../../../base/core/main/index.ts'

/** Whose everything is that broadcasts: one creator, with the device key that they began with. */
export interface BroadcastAuthority {
  /** Empty while the computer isn't paired. */
  readonly creatorId: string
  /** A new one whenever the creator changes, and with another device key unless they are on air. */
  readonly sessionId: string
  readonly allowed: boolean
}

/** Knows who broadcasts, and tells every part of the broadcaster when that changes. */
export class BroadcastOwner {
  /** Told before anybody learns of the new owner. Whatever belongs to the old one ends or is forgotten. */
  readonly changed = new Listeners<BroadcastAuthority>()
  readonly #core: Pick<Core, 'account' | 'settings'>
  readonly #onAir: () => boolean
  #key: string | undefined
  #authority: BroadcastAuthority = { creatorId: '', sessionId: '', allowed: false }

  constructor(
    core: Pick<Core, 'account' | 'settings'>,
    account: Pick<AccountSession, 'changed' | 'sessionChanged'>,
    onAir: () => boolean,
  ) {
    this.#core = core
    this.#onAir = onAir
    account.changed.add(() => this.authority)
    account.sessionChanged.add(() => this.authority)
  }

  get authority(): BroadcastAuthority {
    const { creatorId } = this.#core.account
    const key = `${creatorId}\0${this.#core.settings.token()}`
    if (key !== this.#key) {
      this.#key = key
      // Their connection had expired, and they did what the window asked for: connect this computer again.
      if (creatorId === this.#authority.creatorId && this.#onAir()) return this.#authority
      this.#authority = { creatorId, sessionId: randomUUID(), allowed: creatorId !== '' }
      void this.changed.tell(this.#authority)
    }
    return this.#authority
  }

  /** The owner of a request from the main window. */
  sender(): BroadcastAuthority {
    const { authority } = this
    if (!authority.allowed) throw new Error('Use Broadcast inside Tavrin.')
    return authority
  }

  /** Throws the sentence, whenever it is called, unless the broadcaster still belongs to this owner. */
  checkOf({ creatorId, sessionId }: BroadcastAuthority, sentence = creatorChanged): () => void {
    return () => {
      const { authority } = this
      if (!authority.allowed || authority.creatorId !== creatorId || authority.sessionId !== sessionId)
        throw new Error(sentence)
    }
  }
}
