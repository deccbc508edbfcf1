import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import { canWriteTo } from '../../../chat/chat-readers/chat-platforms.ts'

export interface HelpReply {
  platform: PlatformId
  text: string
  /** The message that it answers. */
  messageId: string
  /** Whether the answer is still wanted. */
  isCurrent(): boolean
}

/** Rejects when nobody knows whether the line was posted. */
export type SendHelp = (reply: HelpReply) => Promise<void>

/** Sends the crowd's answers to viewers' questions, and keeps one sentence on how the last one went. */
export class HelpDelivery {
  readonly #send: SendHelp
  /** Chats that an answer is on its way to. */
  #busy = new Set<PlatformId>()
  sentence = ''

  constructor(send: SendHelp) {
    this.#send = send
  }

  forget(): void {
    this.#busy = new Set()
    this.sentence = ''
  }

  /** Once, and never a second time: a line that was only thought lost would stand there twice. */
  async deliver(reply: HelpReply): Promise<void> {
    const { platform } = reply
    const busy = this.#busy
    const name = platformNames[platform]
    if (!canWriteTo(platform)) {
      this.sentence = `${name} help could not be sent: chat replies are unavailable in this connection. Share the commands below with viewers.`
      return
    }
    if (busy.has(platform)) return
    busy.add(platform)
    this.sentence = `Sending tavrin help to ${name} chat…`
    const sentence = await this.#send(reply).then(
      () => `Tavrin help sent to ${name} chat.`,
      () =>
        `${name} help delivery could not be confirmed. Check chat sending in Connection Center and the platform chat. This reply will not be retried automatically.`,
    )
    busy.delete(platform)
    if (busy === this.#busy) this.sentence = reply.isCurrent() ? sentence : ''
  }
}
