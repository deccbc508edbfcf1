import { answered, type Core, json } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { ReadRound, Rounds } from '../../rounds/main/index.ts'
import { entrantOf } from '../giveaway-answers.ts'
import {
  type GiveawayDisplay,
  GiveawayDisplayState,
  isCollecting,
  openWheelDisplay,
} from '../giveaway-display-state.ts'
import { isSoleSurvivor } from '../giveaway-reveal.ts'
import { LocalWheelEventBuffer, type WheelPublication } from '../local-wheel-events.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'

/** A service that hangs keeps browser sources waiting no longer. */
export const STATE_LIMIT = 4000

/** What calls viewers to enter. */
export interface EntryBanner {
  readonly prizeName: string
  readonly keyword: string
}

export interface StageOptions {
  rounds: Pick<Rounds, 'provide'>
  words: Pick<StreamWords, 'name' | 'isRemoved' | 'state'>
  /** Told of the giveaway whose wheel is on the picture, over and over. */
  seen(giveaway: string): void
  /** The draw on stream has other names by now, or has left it because its winner was removed from chat. */
  judged(draw: LocalWheelEvent | undefined): void
}

/** What browser sources show of the creator's giveaway. */
export class GiveawayStage {
  readonly localWheelEvents = new LocalWheelEventBuffer()
  readonly #core: Core
  readonly #display: GiveawayDisplayState
  #banner: EntryBanner | undefined
  /** The id of the giveaway that takes entries, or did last; empty until the service has told it. */
  #giveaway = ''
  /** The id of the giveaway that stays off the picture, though viewers may enter. */
  #hidden = ''
  /** Viewers can enter, by what the service said last. */
  #collecting = false
  /** The word with which they do. */
  #keyword = ''
  readonly #round: { changed(): void }
  readonly #parts: StageOptions
  /** As what the draw on stream was told, and on what ground. */
  #told: { names: string; ground: unknown } | undefined

  constructor(core: Core, parts: StageOptions) {
    this.#core = core
    this.#parts = parts
    this.#round = parts.rounds.provide('giveaways', () => this.#onStream())
    this.#display = new GiveawayDisplayState(() => this.#load())
  }

  /** The giveaway that this computer opened, until the service says that it takes no more entries. */
  get banner(): EntryBanner | undefined {
    return this.#banner
  }

  /** What viewers write now to enter, as far as this computer knows; empty while they can't. */
  get entryWord(): string {
    return this.#banner?.keyword ?? (this.#collecting ? this.#keyword : '')
  }

  /** Viewers don't see the wheel, whether or not they can enter. */
  get isHidden(): boolean {
    return this.staysAway && !this.localWheelEvents.shown()
  }

  /** The creator has hidden the wheel for which viewers enter now, and wants none on the picture. */
  get isUnwanted(): boolean {
    return this.#collecting && this.localWheelEvents.isHidden()
  }

  /** The creator, or the end of the stream, took the giveaway off the picture; a draw may still be seen to its end. */
  get staysAway(): boolean {
    return this.localWheelEvents.isHidden() || (this.#hidden !== '' && this.#hidden === this.#giveaway)
  }

  #onStream(): ReturnType<ReadRound> {
    const draw = this.localWheelEvents.shown()
    if (draw) {
      const title = isSoleSurvivor(draw.revealStyle) ? 'Sole Survivor' : 'Giveaway draw'
      return { title, until: this.localWheelEvents.leavesAt(draw) }
    }
    return this.#collecting && !this.staysAway ? { title: 'Giveaway entries' } : undefined
  }

  /** Shows a draw that was just made. The call to enter leaves, unless the draw was of something else. */
  draw(publication: WheelPublication): LocalWheelEvent {
    if (!publication.freeEntry) {
      this.#collecting = false
      this.#hidden = ''
      this.banner = undefined
    }
    const event = this.localWheelEvents.publish(this.#withoutRemoved(publication))
    this.#told = undefined
    this.#round.changed()
    return event
  }

  /** Goes on with a draw from before. */
  restore(event: LocalWheelEvent): void {
    this.localWheelEvents.restore(event)
    this.#told = undefined
    this.#round.changed()
  }

  /** The winner stays, since the pointer stops there. */
  #withoutRemoved({ entrants, accounts, ...draw }: WheelPublication): WheelPublication {
    const { words } = this.#parts
    const stays = (_: string, place: number) =>
      entrants[place] === draw.winner || !words.isRemoved(entrantOf(entrants[place]!, accounts?.[place]))
    return { ...draw, entrants: entrants.filter(stays), accounts: accounts?.filter(stays) }
  }

  /** A draw as viewers may see it now. */
  #named({ accounts, account, ...draw }: LocalWheelEvent): LocalWheelEvent {
    const named = (name: string, whose?: string) => this.#parts.words.name(entrantOf(name, whose, draw.createdAt))
    const entrants = draw.entrants.map((name, place) => named(name, accounts?.[place]))
    return { ...draw, entrants, winner: named(draw.winner, account) }
  }

  /** Somebody may be banned, or a word blocked, while the wheel turns. */
  #judge(): void {
    const { words, judged } = this.#parts
    const draw = this.localWheelEvents.shown()
    if (!draw || this.#told?.ground === words.state) return
    const { entrants, winner } = this.#named(draw)
    const names = JSON.stringify([entrants, winner])
    const before = this.#told?.names ?? names
    this.#told = { names, ground: words.state }
    if (words.isRemoved(entrantOf(draw.winner, draw.account, draw.createdAt))) {
      this.localWheelEvents.takeBack(draw)
      judged(undefined)
      this.#round.changed()
    } else if (names !== before) judged(this.localWheelEvents.tellAnew(draw))
  }

  /** The claim that ends then is settled. */
  settle(claimDeadline: string): void {
    this.localWheelEvents.settle(claimDeadline)
    this.#round.changed()
  }

  /** What the service said until now may be of an earlier giveaway, or from before a draw. */
  set banner(banner: EntryBanner | undefined) {
    this.#banner = banner
    this.#display.clear()
  }

  get giveaway(): string {
    return this.#giveaway
  }

  /** Takes the wheel and every draw so far off the stream. */
  hide(): { hiddenThrough: number } {
    const hidden = this.localWheelEvents.hide()
    this.stepAside()
    return hidden
  }

  /**
   * The wheel leaves the picture; a draw that is on stream ends first. `giveaway`: whose wheel, which is the open one
   * unless an earlier run of the app hid it.
   */
  stepAside(giveaway = this.#giveaway): void {
    this.banner = undefined
    this.#giveaway = giveaway
    this.#hidden = giveaway
    this.#round.changed()
  }

  /** The open giveaway that was hidden is there again. */
  show(): void {
    this.#hidden = ''
    this.localWheelEvents.show()
    this.#display.clear()
    this.#round.changed()
  }

  /** The service told how the giveaway stands. Another one than was hidden can be seen, wherever it was opened. */
  hear(state: unknown): void {
    const collecting = isCollecting(state)
    if (collecting) {
      const { id, keyword, entryMode } = record(record(state).giveaway)
      this.#giveaway = text(id, Infinity)
      this.#keyword = entryMode === 'manual' ? '' : text(keyword, Infinity)
      if (this.#hidden !== this.#giveaway) this.localWheelEvents.show()
      if (!this.staysAway) this.#parts.seen(this.#giveaway)
    }
    if (collecting === this.#collecting) return
    this.#collecting = collecting
    this.#round.changed()
  }

  /** Another creator is in force: nothing of the one before stays on the stream. */
  forget(): void {
    this.#giveaway = ''
    this.#collecting = false
    this.hide()
    this.localWheelEvents.show()
  }

  async display(): Promise<GiveawayDisplay> {
    const { creatorId } = this.#core.account
    const said = this.#display.read(creatorId)
    // What is hidden leaves at once, however slow the service is. Its answer may bring the next giveaway.
    if (this.staysAway) return {}
    // What this computer opened is shown at once, however slow the service is.
    if (this.#banner) return { ...this.#banner, ...this.#display.known(creatorId) }
    const display = await said
    return this.staysAway ? {} : display
  }

  /** `restored`: what was on stream when the app ended is there again, and what was hidden is hidden. */
  serve(restored: () => Promise<void>): void {
    const { server } = this.#core
    server.get('/wheel-events', async ({ query }) => {
      await restored()
      this.#judge()
      const page = this.localWheelEvents.read(Number(query.get('after')))
      return json({ ...page, events: page.events.map((draw) => this.#named(draw)) })
    })
    for (const path of ['/giveaway-display-state', '/giveaway-display']) {
      server.get(path, async () => {
        await restored()
        const { openWheel, ...display } = await this.display()
        const { words } = this.#parts
        const stay = openWheel?.viewers?.filter((viewer) => !words.isRemoved(viewer)) ?? []
        const wheel = openWheelDisplay({ ...openWheel, slices: stay.map(words.name) })
        return json({ ...display, ...(wheel && { openWheel: wheel }) })
      })
    }
  }

  async #load(): Promise<unknown> {
    const banner = this.#banner
    const scope = this.#core.account.scope()
    const state = answered(await this.#core.api('giveaways/state', {}, { limit: STATE_LIMIT }), 'giveaway')
    if (scope.current()) this.hear(state)
    if (banner && banner === this.#banner && !isCollecting(state)) this.#banner = undefined
    return state
  }
}
