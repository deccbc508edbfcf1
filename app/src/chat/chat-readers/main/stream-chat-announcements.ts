import { listText } from '../../../base/core/counted.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import type { Viewer } from '../../chat-rules/viewer.ts'
import { canWriteTo } from '../chat-platforms.ts'
import type { PostedLine } from './automatic-lines.ts'
import { type SendChat, takesShortLines } from './chat-sender.ts'

export interface Announcement {
  /** The creator at the moment of the request. */
  creator: string
  /** Names what is announced, such as "giveaway-open:" and the giveaway's id. */
  id: string
  /** The feature that gets a sentence on how it went, for its `status`. Without one, only the answer tells. */
  feature?: string
  /** Writes that sentence, for a feature that has more to say than where the line was posted. */
  sentence?: (outcomes: readonly AnnouncementOutcome[]) => string
  /** Whether the line is still wanted; asked right before each chat gets it. */
  allowed?: () => boolean
  message: string
  /** The same in `LONGEST_SHORT_LINE`, for the chats that take no more. */
  shortMessage?: string
  /** The viewers whom the line names. Once one is removed, it leaves the stream's chat. */
  names?: readonly Viewer[]
  /** The viewer's message that the line answers. */
  replyTo?: string
  /** All that this computer reads, unless it names some. Those that another one reads are left out. */
  platforms?: readonly PlatformId[]
  /** Nobody but this computer can tell it, so it goes also into chats that another one reads. */
  evenOnStandby?: boolean
}

export interface AnnouncementOutcome {
  platform: PlatformId
  /** "handed over": the service passed it on, and can't see the chat. "unconfirmed": it may not even have been sent. */
  status: 'sent' | 'handed over' | 'unconfirmed'
}

/** Which computer of the creator's speaks in a chat. "unknown": nobody can tell now. */
export type ChatSpeaker = 'this one' | 'another' | 'none' | 'unknown'

export interface AnnouncementOptions {
  creator(): string
  activePlatforms(): readonly PlatformId[]
  speakerIn(platform: PlatformId): Promise<ChatSpeaker>
  /** Whether the creator isn't live there, as far as its reader knows. */
  waitsForStream(platform: PlatformId): boolean
  send: SendChat
}

function chatsOf(outcomes: readonly AnnouncementOutcome[], sent: boolean): string {
  const names = outcomes
    .filter(({ status }) => (status === 'sent') === sent)
    .map(({ platform }) => platformNames[platform])
  return listText(names)
}

/** Where a line was posted, and where the creator should look. */
export function deliverySentence(outcomes: readonly AnnouncementOutcome[]): string {
  const writable = outcomes.filter(({ platform }) => canWriteTo(platform))
  const readOnly = listText(outcomes.flatMap(({ platform }) => (canWriteTo(platform) ? [] : platformNames[platform])))
  const sent = chatsOf(writable, true)
  const unconfirmed = chatsOf(writable, false)
  const sentences = [
    sent && `Announced in chat on ${sent}.`,
    unconfirmed && `Not confirmed on ${unconfirmed}: look at that chat before posting it yourself.`,
    readOnly && `On ${readOnly} only you can post it.`,
  ]
  return sentences.filter(Boolean).join(' ') || 'This computer reads no chat, so nothing was announced.'
}

const postedElsewhere = 'Another computer reads your chat, so nothing is posted from this one.'

/** Posts short lines of other features into the creator's live chats, and keeps one sentence a feature on how it went. */
export class StreamChatAnnouncements {
  /** A line is about to be sent, and will come back through the readers. */
  readonly posting = new Listeners<PostedLine>()
  readonly #underway = new Set<Promise<unknown>>()
  readonly #notes = new Map<string, { creator: string; sentence: string }>()
  readonly #parts: AnnouncementOptions

  constructor(parts: AnnouncementOptions) {
    this.#parts = parts
  }

  /** The chats of streams that run, as far as their readers know. */
  get live(): readonly PlatformId[] {
    const { activePlatforms, waitsForStream } = this.#parts
    return activePlatforms().filter((platform) => !waitsForStream(platform))
  }

  /** Those that take a line now. */
  get open(): readonly PlatformId[] {
    return this.live.filter(canWriteTo)
  }

  get busy(): boolean {
    return this.#underway.size > 0
  }

  /** Settles once every line that was asked for is posted, or isn't. */
  async finish(): Promise<void> {
    await Promise.allSettled(this.#underway)
  }

  /** Posts to all chats at once: nobody hears late of a prize because another chat is silent. The answer tells which failed. */
  publish(announcement: Announcement): Promise<AnnouncementOutcome[]> {
    const publishing = this.#publish(announcement).finally(() => this.#underway.delete(publishing))
    this.#underway.add(publishing)
    return publishing
  }

  async #publish(announcement: Announcement): Promise<AnnouncementOutcome[]> {
    const { creator, feature, sentence = deliverySentence, allowed = () => true } = announcement
    const platforms = announcement.platforms ?? this.#parts.activePlatforms()
    const check = () => {
      if (!creator || creator !== this.#parts.creator() || !allowed()) throw new Error('The line is no longer wanted.')
    }
    let isLeft = false
    const postTo = async (platform: PlatformId): Promise<AnnouncementOutcome[]> => {
      const speaker = announcement.evenOnStandby ? 'this one' : await this.#parts.speakerIn(platform)
      isLeft ||= speaker === 'another'
      if (speaker === 'another' || speaker === 'none') return []
      if (speaker === 'unknown') return [{ platform, status: 'unconfirmed' }]
      return [{ platform, status: await this.#post(platform, announcement, check) }]
    }
    const outcomes = (await Promise.all(platforms.map(postTo))).flat()
    // Where there is no stream, there is no chat that the creator could look at.
    const told = outcomes.filter(({ platform, status }) => status === 'sent' || !this.#parts.waitsForStream(platform))
    const said = isLeft && outcomes.length === 0 ? postedElsewhere : sentence(told.length > 0 ? told : outcomes)
    if (feature && creator === this.#parts.creator()) this.note(feature, said)
    return outcomes
  }

  note(feature: string, sentence: string): void {
    this.#notes.set(feature, { creator: this.#parts.creator(), sentence })
  }

  /** Empty until something was announced for the creator in force. */
  status(feature: string): string {
    const note = this.#notes.get(feature)
    return note?.creator === this.#parts.creator() ? note.sentence : ''
  }

  async #post(
    platform: PlatformId,
    { message: everywhere, shortMessage, names, replyTo }: Announcement,
    check: () => void,
  ): Promise<AnnouncementOutcome['status']> {
    if (!canWriteTo(platform)) return 'unconfirmed'
    const message = (takesShortLines(platform) && shortMessage) || everywhere
    try {
      check()
      void this.posting.tell({ platform, message, names })
      const { sent, handedOff } = await this.#parts.send({
        platform,
        message,
        ...(replyTo && { replyToMessageId: replyTo }),
        check,
      })
      if (sent) return 'sent'
      return handedOff ? 'handed over' : 'unconfirmed'
    } catch {
      return 'unconfirmed'
    }
  }
}
