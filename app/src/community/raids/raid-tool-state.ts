import { boundedNumber, record, type UnknownRecord } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'
import { RaidFollowUp } from './raid-follow-up.ts'
import {
  kickRecordedMessage,
  kickUndoneMessage,
  raidErrorMessage,
  twitchConfirmedMessage,
  twitchStartedMessage,
  twitchUnconfirmedMessage,
} from './raid-messages.ts'
import type { RaidPlatform, RaidRequestInput, RaidToolResponse } from './raid-request.ts'
import {
  cleanKickSlug,
  cleanTwitchLogin,
  momentOf,
  needsTwitchReconnect,
  type RaidNews,
  type RaidStatus,
  readRaidStatus,
  twitchCountdownMs,
  undoRemainingMs,
} from './raid-tool.ts'
import { type RaidResult, type RaidStanding, type RaidTone, type RaidView, raidView } from './raid-view.ts'

export interface RaidControllerDeps {
  /** Empty when nobody is signed in. */
  creator(): string
  /** Sends one request, once. Fails when nobody knows what became of it. */
  request(input: RaidRequestInput): Promise<RaidToolResponse>
  changed(): void
  /** Another creator is there: what was typed for the earlier one goes. */
  creatorChanged?(): void
  /** Remembers a raid that counts down. */
  storage?: PageStorage
  now?(): number
  uuid?(): string
}

/** One press of the creator. */
interface Deed {
  platform: RaidPlatform
  input: RaidRequestInput
  working: string
  done(body: UnknownRecord): string
  refused?(body: UnknownRecord): void
}

const PENDING = 'qiv-twitch-raid:'
const quiet: RaidResult = { text: '', tone: '' }

function toneOf({ status }: RaidNews): RaidTone {
  if (status === 'updated') return 'done'
  return status === 'failed' || status === 'partial' ? 'error' : ''
}

/** What belongs to one creator, and goes with them. */
const nothingYet = () => ({
  status: undefined as RaidStatus | undefined,
  loading: false,
  loadError: '',
  busy: new Set<RaidPlatform>(),
  results: { twitch: quiet, kick: quiet } as Record<RaidPlatform, RaidResult>,
  twitchPendingUntil: 0,
  kickUndoUntil: undefined as number | undefined,
  twitchReconnect: false,
})

/**
 * Sends the audience on to another channel. Each press is one request, which is never sent again by itself; what the
 * platform didn't confirm is told as not confirmed.
 */
export class RaidController {
  readonly #deps: RaidControllerDeps
  readonly #now: () => number
  readonly #followUp: RaidFollowUp
  #owner = ''
  /** Another one for each creator: late answers to an earlier one find it changed. */
  #own = nothingYet()
  /** The newest reading. An older one may not know yet what was done since. */
  #reading = {}

  constructor(deps: RaidControllerDeps) {
    this.#deps = deps
    this.#now = deps.now ?? Date.now
    this.#followUp = new RaidFollowUp(
      () => this.#load(),
      () => this.#own.busy.has('twitch') || this.#tell('twitch', twitchUnconfirmedMessage, ''),
    )
  }

  /** Somebody looks at the tool. */
  open(): void {
    this.reset()
    // Twitch may have been connected anew meanwhile.
    if (!this.#own.busy.has('twitch')) this.#own.twitchReconnect = false
    this.retry()
  }

  /** Forgets everything once another creator is there. */
  reset(): void {
    const creator = this.#deps.creator()
    if (creator === this.#owner) return
    this.#followUp.end()
    this.#owner = creator
    this.#own = nothingYet()
    // The window may have been loaded anew in the middle of a raid.
    const until = creator ? this.#deps.storage?.read(PENDING + creator) : 0
    this.#own.twitchPendingUntil = boundedNumber(until, 0, this.#now() + twitchCountdownMs, 0)
    this.#deps.creatorChanged?.()
    this.#deps.changed()
  }

  retry(): void {
    if (!this.#own.loading) void this.#load()
  }

  async startTwitch(typed: string): Promise<boolean> {
    if (this.#own.busy.has('twitch')) return false
    const login = cleanTwitchLogin(typed)
    if (!login) return this.#refuseName('twitch', 'twitch-start')
    const { status } = this.#own
    const before = status && { news: status.twitch.discord }
    return this.#run({
      platform: 'twitch',
      input: { action: 'twitch-start', login, requestId: this.#uuid() },
      working: `Asking Twitch to raid ${login}…`,
      done: ({ discord }) => {
        this.#countDown(twitchCountdownMs)
        this.#followUp.begin(before)
        return twitchStartedMessage(discord)
      },
      refused: (body) => {
        this.#noteReconnect(body)
        // The raid that counts down can still be cancelled.
        if (body.code === 'already_raiding') this.#countDown(twitchCountdownMs)
      },
    })
  }

  cancelTwitch(): Promise<boolean> {
    return this.#run({
      platform: 'twitch',
      input: { action: 'twitch-cancel' },
      working: 'Cancelling the Twitch raid…',
      done: () => {
        this.#countDown(0)
        this.#followUp.end()
        return 'Raid cancelled. Discord is not changed.'
      },
      refused: (body) => {
        this.#noteReconnect(body)
        if (body.code === 'no_pending_raid') this.#countDown(0)
      },
    })
  }

  async recordKick(typed: string): Promise<boolean> {
    if (this.#own.busy.has('kick')) return false
    const slug = cleanKickSlug(typed)
    if (!slug) return this.#refuseName('kick', 'kick-record')
    return this.#run({
      platform: 'kick',
      input: { action: 'kick-record', slug, requestId: this.#uuid() },
      working: `Saving the Kick raid to ${slug}…`,
      done: ({ destination, undoUntil, discord }) => {
        const { destinationLogin } = record(destination)
        this.#own.kickUndoUntil = momentOf(undoUntil)
        return kickRecordedMessage(discord, typeof destinationLogin === 'string' ? destinationLogin : slug)
      },
    })
  }

  undoKick(): Promise<boolean> {
    return this.#run({
      platform: 'kick',
      input: { action: 'kick-undo' },
      working: 'Removing the Kick raid…',
      done: ({ discord }) => {
        this.#own.kickUndoUntil = undefined
        return kickUndoneMessage(discord)
      },
      refused: ({ code }) => {
        if (code === 'undo_expired' || code === 'nothing_to_undo') this.#own.kickUndoUntil = undefined
      },
    })
  }

  /** Does the same as the button, for somebody who says it. Answers the sentence to tell them. */
  async recordKickByVoice(spoken: string): Promise<string> {
    this.reset()
    if (!this.#owner) return 'Connect a creator profile before recording a Kick raid.'
    if (this.#own.busy.has('kick')) return 'A Kick raid is already being saved.'
    await this.recordKick(spoken)
    return this.#own.results.kick.text
  }

  /** Whether there is something to show: a status, or why there is none. */
  get loaded(): boolean {
    return this.#own.status !== undefined || this.#own.loadError !== ''
  }

  isBusy(platform: RaidPlatform): boolean {
    return this.#own.busy.has(platform)
  }

  /** Whether a time is shown that runs out. */
  get ticking(): boolean {
    const { kickUndoUntil, twitchPendingUntil } = this.#own
    return undoRemainingMs(kickUndoUntil, this.#now()) > 0 || twitchPendingUntil > this.#now()
  }

  get view(): RaidView {
    const standing: RaidStanding = { ...this.#own, creator: this.#owner, now: this.#now() }
    return raidView(standing)
  }

  /** For so long a raid on Twitch can be cancelled. */
  #countDown(milliseconds: number): void {
    const until = milliseconds && this.#now() + milliseconds
    this.#own.twitchPendingUntil = until
    this.#deps.storage?.write(PENDING + this.#owner, until)
  }

  #uuid(): string {
    return this.#deps.uuid?.() ?? crypto.randomUUID()
  }

  #tell(platform: RaidPlatform, text: string, tone: RaidTone): void {
    this.#own.results[platform] = { text, tone }
    this.#deps.changed()
  }

  #refuseName(platform: RaidPlatform, operation: 'twitch-start' | 'kick-record'): false {
    this.#tell(platform, raidErrorMessage(operation, { code: 'invalid_destination' }), 'error')
    return false
  }

  #noteReconnect(body: UnknownRecord): void {
    if (needsTwitchReconnect(body)) this.#own.twitchReconnect = true
  }

  /** Answers whether anything was sent that still concerns this creator. */
  async #run({ platform, input, working, done, refused }: Deed): Promise<boolean> {
    const own = this.#own
    if (!this.#owner || own.busy.has(platform)) return false
    own.busy.add(platform)
    this.#tell(platform, working, '')
    const answer = await this.#deps.request(input).catch(() => undefined)
    if (own !== this.#own) return false
    if (answer?.ok) own.results[platform] = { text: done(answer.body), tone: 'done' }
    else {
      const body = answer?.body ?? { code: platform === 'twitch' ? 'unconfirmed' : 'no_answer' }
      refused?.(body)
      own.results[platform] = { text: raidErrorMessage(input.action, body), tone: 'error' }
    }
    own.busy.delete(platform)
    this.#deps.changed()
    void this.#load()
    return true
  }

  /** Reads how raids stand, in place of any reading under way. */
  async #load(): Promise<void> {
    if (!this.#owner) return
    const own = this.#own
    const reading = {}
    this.#reading = reading
    own.loading = true
    own.loadError = ''
    this.#deps.changed()
    const answer = await this.#deps.request({ action: 'status' }).catch(() => undefined)
    if (own !== this.#own || reading !== this.#reading) return
    own.loading = false
    if (answer?.ok) this.#take(readRaidStatus(answer.body))
    else if (!own.status) own.loadError = raidErrorMessage('status', answer?.body ?? {})
    this.#deps.changed()
  }

  #take(status: RaidStatus): void {
    const own = this.#own
    own.status = status
    own.kickUndoUntil = status.kick.undoUntil
    if (own.busy.has('twitch')) return
    const news = this.#followUp.hear(status.twitch.discord)
    if (!news) return
    const text = twitchConfirmedMessage(news.status, status.twitch.destination?.name ?? '')
    own.results.twitch = { text, tone: toneOf(news) }
  }
}
