import type { CrowdMember, CrowdReaction, CrowdView, TavrinLook } from '@qiv/events/crowd/tavrin-looks'
import { forgetOldest, keepNewest } from '../../base/core/forget-oldest.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import { chatAudienceAllows } from '../../voice/speech/chat-audience.ts'
import { readCrowdCommand } from './crowd-command.ts'
import { CrowdHelp } from './crowd-help.ts'
import { accountKey, type CrowdLine, crowdViewer, isFrom, tavrinDefaultFor, viewerKey } from './crowd-identity.ts'
import { type CrowdSettings, tavrinSettings } from './crowd-settings.ts'
import { creatorTavrinKey, type RememberedEntry, RememberedLooks } from './remembered-looks.ts'

const OLDEST_LINE = 15_000
/** Clocks differ a little. */
const NEWEST_LINE = 2000
const MOST_HANDLED = 3000
const MOST_RETURNING = 2000
const REACTION = 3000
const FAREWELL = 3000
const BETWEEN_LOOKS = 10_000
/** Somebody who has said nothing for so long makes room for somebody who talks. */
const QUIET = 300_000
const MINUTE = 60_000

/** Where a platform can prove that a viewer has left. None can: a chat's part notices and silence prove nothing. */
export const tavrinDepartureCapabilities: Record<PlatformId, 'verified' | 'unavailable'> = {
  twitch: 'unavailable',
  kick: 'unavailable',
  youtube: 'unavailable',
  tiktok: 'unavailable',
  rumble: 'unavailable',
}

interface OnStage {
  slot: number
  viewer: Viewer
  look: TavrinLook
  reaction: CrowdReaction
  reactionAt: number
  joinedAt: number
  spokeAt: number
  leavingAt?: number
  reactedAt?: number
  dressedAt?: number
  /** Joined by talking, and so may have to make room. */
  byItself: boolean
}

/** Somebody who has left during this stream. */
interface Returning {
  look: TavrinLook
  elapsed: number
  /** Wanted to go, or was sent: talking alone doesn't bring them back. */
  forGood: boolean
}

/**
 * Turns chat into a crowd of characters, one for each person. It keeps no timers: what is due happens when somebody looks.
 */
export class ViewerTavrins {
  readonly #now: () => number
  readonly #stage = new Map<string, OnStage>()
  readonly #returning = new Map<string, Returning>()
  readonly #handled = new Set<string>()
  readonly #looks = new RememberedLooks()
  readonly #help = new CrowdHelp()
  #settings = tavrinSettings()
  #isBot = (_name: string): boolean => false
  #isRemoved = (_viewer: Viewer): boolean => false
  #creator = ''
  #stream = ''
  #enabled = false
  #active = false
  /** What was written before is history. */
  #since = 0
  #pausedAt: number | undefined
  #slots = 0

  constructor(now: () => number = Date.now) {
    this.#now = now
  }

  configure(settings: CrowdSettings): void {
    this.#settings = settings
    while (this.#stage.size > settings.maximum) this.#remove(this.#quietest(() => true)!)
  }

  setBotFilter(isBot: (name: string) => boolean): void {
    this.#isBot = isBot
  }

  /** Whom platforms have banned, for a while or for good. */
  setRemovals(isRemoved: (viewer: Viewer) => boolean): void {
    this.#isRemoved = isRemoved
  }

  /** What the crowd depends on. Without a report, the crowd ends with its chats; with one, it waits for them. */
  sync(creator: string, enabled: boolean, reading: boolean, stream = ''): void {
    const now = this.#now()
    const active = creator !== '' && enabled && reading
    const changed = active !== this.#active
    const another = creator !== this.#creator || stream !== this.#stream
    const begins = another || (this.#enabled && !enabled) || (stream === '' && changed)
    if (creator !== this.#creator) {
      this.#stage.clear()
      this.#looks.forget()
    }
    if (begins) {
      this.clear()
      this.#pausedAt = undefined
    } else if (changed && active) this.#resume(now)
    else if (changed) this.#pausedAt = now
    if (begins || changed) this.#since = now
    this.#creator = creator
    this.#stream = stream
    this.#enabled = enabled
    this.#active = active
  }

  #resume(now: number): void {
    const pause = Math.max(0, now - (this.#pausedAt ?? now))
    this.#pausedAt = undefined
    for (const member of this.#stage.values()) {
      member.joinedAt += pause
      member.spokeAt += pause
      if (member.leavingAt !== undefined) member.leavingAt += pause
    }
  }

  command(line: CrowdLine): void {
    const key = this.#admitted(line)
    if (!key) return
    const now = this.#now()
    this.#settle(now)
    const member = this.#stage.get(key)
    const stays = member?.leavingAt === undefined
    if (member && stays) member.spokeAt = now
    const command = readCrowdCommand(line.message)
    if (command?.kind === 'help') this.#help.ask(command.topic, line.platform, now)
    else if (command?.kind === 'leave') {
      if (!member || !stays) return
      member.leavingAt = now
      this.#keepAway(key, member)
    } else if (command) this.#take(key, line, command)
    else if (!member && this.#settings.autoJoin && !this.#returning.get(key)?.forGood) this.#join(key, line)
  }

  /** The key of a line's writer, if it may do anything here. */
  #admitted(line: CrowdLine): string {
    const { id, platform, authorId, authorName, authorDisplayName } = line
    const handled = `${platform}:${id}`
    const key = viewerKey(line)
    if (!key || !this.#isFresh(line) || this.#handled.has(handled)) return ''
    this.#handled.add(handled)
    forgetOldest(this.#handled, MOST_HANDLED)
    if (this.#isBot(authorName) || (authorDisplayName && this.#isBot(authorDisplayName))) return ''
    if (key !== creatorTavrinKey) {
      return chatAudienceAllows({ mode: this.#settings.audience, names: [] }, line) ? key : ''
    }
    if (authorId) this.#adoptCreatorLook(accountKey(platform, authorId))
    return key
  }

  #isFresh({ id, publishedAt }: CrowdLine): boolean {
    return id !== '' && this.#isOfNow(Date.parse(publishedAt ?? ''))
  }

  #isOfNow(moment: number): boolean {
    const now = this.#now()
    const isRecent = now - moment <= OLDEST_LINE && moment - now <= NEWEST_LINE
    return this.#active && moment >= this.#since && isRecent
  }

  /** Whether the writer of a new line is on stage. */
  hasActive(line: CrowdLine): boolean {
    const member = this.#isFresh(line) ? this.#stage.get(viewerKey(line)) : undefined
    return member !== undefined && member.leavingAt === undefined
  }

  /** A platform tells that a viewer has left the stream. None does yet: see `tavrinDepartureCapabilities`. */
  departure(creator: string, platform: PlatformId, authorId: string, occurredAt: string): void {
    const left = Date.parse(occurredAt)
    const member = this.#stage.get(accountKey(platform, authorId))
    const isProven = tavrinDepartureCapabilities[platform] === 'verified' && this.#isOfNow(left)
    if (!isProven || creator !== this.#creator || !member || left < member.spokeAt) return
    member.leavingAt ??= this.#now()
  }

  #adoptCreatorLook(account: string): void {
    this.#looks.adopt(account)
    const returning = this.#returning.get(account)
    if (returning && !this.#returning.has(creatorTavrinKey)) this.#returning.set(creatorTavrinKey, returning)
  }

  #take(key: string, line: CrowdLine, { look, reaction }: { look: Partial<TavrinLook>; reaction?: CrowdReaction }) {
    const now = this.#now()
    const known = this.#stage.get(key)
    const member = known ?? this.#join(key, line, look)
    if (!member || member.leavingAt !== undefined) return
    // Who asked to be here doesn't have to make room.
    member.byItself = false
    if (known && Object.keys(look).length > 0) this.#dress(key, member, look, now)
    const rested = member.reactedAt === undefined || now - member.reactedAt >= this.#settings.cooldownSeconds * 1000
    if (reaction && rested) Object.assign(member, { reaction, reactionAt: now, reactedAt: now })
  }

  #dress(key: string, member: OnStage, look: Partial<TavrinLook>, now: number): void {
    if (member.dressedAt !== undefined && now - member.dressedAt < BETWEEN_LOOKS) return
    member.dressedAt = now
    member.look = { ...member.look, ...look }
    this.#remember(key, member)
  }

  /** `asked`: what the viewer wants to look like; without it, they only talked. */
  #join(key: string, line: CrowdLine, asked?: Partial<TavrinLook>): OnStage | undefined {
    const now = this.#now()
    if (!this.#makeRoom(asked !== undefined)) return undefined
    const returning = this.#returning.get(key)
    this.#returning.delete(key)
    const { elapsed, lastSeen, ...remembered } = this.#looks.get(key) ?? { character: tavrinDefaultFor(key) }
    this.#slots += 1
    const member: OnStage = {
      slot: this.#slots,
      viewer: crowdViewer(line),
      look: { ...(returning?.look ?? remembered), ...asked },
      reaction: 'idle',
      reactionAt: now,
      joinedAt: now - (returning?.elapsed ?? 0),
      spokeAt: now,
      byItself: !asked && key !== creatorTavrinKey,
    }
    this.#stage.set(key, member)
    if (asked && Object.keys(asked).length > 0) this.#remember(key, member)
    return member
  }

  /**
   * On a full stage, whoever is leaving goes at once, or else who only talked. Somebody who asks also takes the place of a
   * viewer who had asked and may long be gone.
   */
  #makeRoom(asks: boolean): boolean {
    if (this.#stage.size < this.#settings.maximum) return true
    const now = this.#now()
    const isQuiet = ({ spokeAt }: OnStage) => now - spokeAt >= QUIET
    const key =
      this.#quietest(({ leavingAt }) => leavingAt !== undefined) ??
      this.#quietest((member) => member.byItself && (asks || isQuiet(member))) ??
      this.#quietest((member, viewer) => asks && viewer !== creatorTavrinKey && isQuiet(member))
    if (key) this.#remove(key)
    return key !== undefined
  }

  #quietest(mayGo: (member: OnStage, key: string) => boolean): string | undefined {
    const going = [...this.#stage].filter(([key, member]) => mayGo(member, key))
    return going.sort(([, a], [, b]) => a.spokeAt - b.spokeAt)[0]?.[0]
  }

  /** Applies what time has brought about. */
  #settle(now: number): void {
    const limit = this.#settings.inactivityMinutes * MINUTE
    for (const [key, member] of this.#stage) {
      if (this.#isRemoved(member.viewer)) {
        // They go at once, and look as before should they be let in again.
        this.#stage.delete(key)
        this.#remember(key, member)
        continue
      }
      if (limit > 0 && member.leavingAt === undefined && now - member.spokeAt >= limit) {
        member.leavingAt = member.spokeAt + limit
      }
      if (member.leavingAt !== undefined && now - member.leavingAt >= FAREWELL) this.#remove(key)
    }
  }

  /** Somebody who comes back in this stream goes on where they left. */
  #remove(key: string): void {
    const member = this.#stage.get(key)
    if (!member) return
    this.#stage.delete(key)
    this.#remember(key, member)
    const forGood = this.#returning.get(key)?.forGood ?? false
    const left = { look: member.look, elapsed: this.#time(member), forGood }
    keepNewest(this.#returning, key, left, MOST_RETURNING)
  }

  #keepAway(key: string, member: OnStage): void {
    this.#returning.set(key, { look: member.look, elapsed: this.#time(member), forGood: true })
  }

  #time({ joinedAt, leavingAt }: OnStage): number {
    const now = this.#now()
    return Math.max(0, Math.min(now, leavingAt ?? now) - joinedAt)
  }

  #growthStage(member: OnStage): number {
    const { growthEnabled, growthMinutes } = this.#settings
    if (!growthEnabled) return 0
    const time = this.#time(member)
    return growthMinutes.filter((minutes) => time >= minutes * MINUTE).length
  }

  #remember(key: string, { look, spokeAt }: OnStage): void {
    this.#looks.keep(key, look, spokeAt, this.#now())
  }

  /** The answer to the last viewer who asked for help, once. */
  takeReply(): string | undefined {
    return this.#help.takeReply()
  }

  /** The creator sends somebody away. */
  remove(slot: number): void {
    for (const [key, member] of this.#stage) {
      if (member.slot !== slot) continue
      this.#keepAway(key, member)
      this.#remove(key)
    }
  }

  /** Who was read in another way is somebody else now. */
  clearPlatform(platform: PlatformId): void {
    for (const people of [this.#stage, this.#returning]) {
      for (const key of people.keys()) if (isFrom(platform, key)) people.delete(key)
    }
  }

  clear(): void {
    this.rememberCrowd()
    this.#stage.clear()
    this.#returning.clear()
    this.#help.forget()
    this.#slots = 0
    this.#since = this.#now()
  }

  /** A big moment: everybody celebrates. Answers whether there was anybody. */
  celebrate(): boolean {
    const now = this.#now()
    const guests = this.#active ? [...this.#stage.values()].filter(({ leavingAt }) => leavingAt === undefined) : []
    for (const member of guests) Object.assign(member, { reaction: 'celebrate', reactionAt: now })
    return guests.length > 0
  }

  view(nameOf = ({ name }: Viewer) => name): CrowdView {
    const now = this.#now()
    const { names, sizePercent, movement } = this.#settings
    if (this.#active) this.#settle(now)
    const helpCard = this.#active ? this.#help.card(now) : undefined
    const players = this.#active ? Array.from(this.#stage.values(), (member) => this.#shown(member, now, nameOf)) : []
    return { ...(helpCard && { helpCard }), names, sizePercent, movement, players }
  }

  #shown(member: OnStage, now: number, nameOf: (viewer: Viewer) => string): CrowdMember {
    const name = nameOf(member.viewer)
    const { slot, look, reaction, reactionAt, leavingAt } = member
    const growthStage = this.#growthStage(member)
    if (leavingAt !== undefined) return { slot, name, ...look, growthStage, reaction: 'wave', reactionAt: leavingAt }
    return { slot, name, ...look, growthStage, reaction: now - reactionAt < REACTION ? reaction : 'idle', reactionAt }
  }

  remembered(): RememberedEntry[] {
    return this.#looks.list()
  }

  /** Adds saved or downloaded looks. Answers how many were new. */
  remember(entries: unknown): number {
    return this.#looks.merge(entries)
  }

  rememberCrowd(): void {
    for (const [key, member] of this.#stage) this.#remember(key, member)
  }

  takeMemoryChange(): boolean {
    return this.#looks.takeChange()
  }
}
