import type { CrowdView } from '@qiv/events/crowd/tavrin-looks'
import type { PlatformId } from '../../base/core/platforms.ts'
import { type CrowdHelpTopic, crowdHelp } from './crowd-command.ts'

const BETWEEN_ANSWERS = 10_000
const CARD_STAYS = 15_000

/** Answers viewers who ask how the crowd works: one line for their chat, and a card on stream. */
export class CrowdHelp {
  #reply = ''
  #card: CrowdView['helpCard']
  readonly #quietUntil = new Map<PlatformId, number>()

  /** Once in a while for each chat, whoever asks. */
  ask(topic: CrowdHelpTopic, platform: PlatformId, now: number): void {
    if (now < (this.#quietUntil.get(platform) ?? 0)) return
    this.#quietUntil.set(platform, now + BETWEEN_ANSWERS)
    this.#reply = crowdHelp[topic]
    this.#card = { text: this.#reply, expiresAt: now + CARD_STAYS }
  }

  takeReply(): string | undefined {
    const reply = this.#reply
    this.#reply = ''
    return reply || undefined
  }

  card(now: number): CrowdView['helpCard'] {
    return this.#card && now < this.#card.expiresAt ? this.#card : undefined
  }

  forget(): void {
    this.#reply = ''
    this.#card = undefined
    this.#quietUntil.clear()
  }
}
