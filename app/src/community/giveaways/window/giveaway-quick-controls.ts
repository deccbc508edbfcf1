/*
 * Shows how a creator's giveaway stands and lets them open entries, draw and hide the wheel.
 * Buttons lead through `#run`, which allows one action at a time, loads the state after it and has
 * `#draw` derive the whole card from `#state`, `#busy` and `#owner`. `refresh()` has to come
 * first, as it sets the owner without which the buttons stay disabled. Answers that arrive after a
 * change of creator are dropped: `clear()` raises `#generation`, and whoever waited compares it
 * with the one they began under.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { counted } from '../../../base/core/counted.ts'
import type { StreamRound } from '../../../base/core/status.ts'
import {
  clockTime,
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  element,
  onFirstClick,
  setButtonKind,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiveawayQuickState, GiveawayStart } from '../bridge.ts'
import { createStartForm } from './giveaway-start-form.ts'

export interface QuickControlsOptions {
  /** Whose giveaway it is now; empty when nobody's. */
  creator(): string
  /** What viewers see of it now. */
  onStream(): StreamRound | undefined
  /** Another computer of the creator's reads their chats, and may be the one that streams. */
  besideAnother(): boolean
  load(): Promise<GiveawayQuickState>
  start(giveaway: Required<Pick<GiveawayStart, 'prizeName' | 'keyword'>>): Promise<unknown>
  editSetup(): void
  spin(): Promise<unknown>
  hide(): Promise<unknown>
}

const texts = {
  unpaired: 'Connect an eligible creator profile to use giveaways.',
  recovery: 'This giveaway needs recovery before drawing. Your entries are preserved.',
  failed: 'Could not confirm this action. Refresh before trying again.',
  loading: 'Asking how your giveaway stands…',
  unknown: 'How your giveaway stands is not known. Refresh it to see.',
  earned: 'Earned by your goal. Check the prize and keyword, then open entries.',
  noChat: 'Chat delivery is shown here after an announcement. Use Refresh giveaway to check.',
} as const

export const drawnHere = 'Only browser sources on this computer show the draw.'

/** A draw that is over within a minute or two needs no word on its end. */
const WORTH_SAYING = 120_000

/** When the stream is free again from what runs for so long that the creator has to know. */
export function takenUntil(round: StreamRound | undefined, now = Date.now()): string {
  // With 90 seconds left the answer is empty; with five minutes left it is the clock time of the
  // end. Exactly two minutes still counts as worth saying.
  return round?.until && round.until - now >= WORTH_SAYING ? clockTime(round.until) : ''
}

export function longRound(round: StreamRound | undefined): string {
  // An empty time passes straight through as the answer, so the title is read just when there is a
  // round.
  const until = takenUntil(round)
  return until && `${round!.title} on stream until ${until}`
}

/** The giveaway in a stream's own moments: opening entries, drawing, and taking the wheel off the stream. */
export class GiveawayQuickControls {
  readonly root: HTMLElement
  readonly #deps: QuickControlsOptions
  readonly #now = element('p', { class: 'giveawayNow', dir: 'auto' })
  readonly #entries = createStateWord('good', '')
  readonly #chat = element('p', { class: 'help', 'aria-live': 'polite' })
  readonly #place = element('p', { class: 'help', text: drawnHere })
  readonly #status = createStatusLine()
  readonly #start = createStartForm(() => void this.#run('Giveaway opened with your saved setup.', () => this.#open()))
  readonly #refreshButton = createButton('Refresh giveaway', 'secondary', () => void this.#reload())
  /**
   * `#busy` stops a second click while the draw is being asked for; `onFirstClick` also stops the
   * rest of a double click when the first answer was quick.
   */
  readonly #spinButton = createButton(
    'Spin wheel',
    'primary',
    onFirstClick(() => this.#run('The wheel has started.', () => this.#deps.spin())),
    { class: 'primary hurried' },
  )
  readonly #hideButton = createButton(
    'Hide wheel from stream',
    'secondary',
    () =>
      void this.#run('Wheel hidden from stream. Giveaway entries and results are unchanged.', () => this.#deps.hide()),
  )
  /**
   * Whose state the card shows. It can lag behind `creator()`, and that difference is how a change
   * is noticed.
   */
  #owner = ''
  /** Whoever began under an earlier one is answered no more. */
  #generation = 0
  #busy = false
  /**
   * Undefined means not known, either before the first load or after a failure. A known state
   * without a giveaway has `giveaway: null`, and just that one permits opening entries.
   */
  #state: GiveawayQuickState | undefined
  /** Waits in the form until viewers can enter for it. */
  #earned = ''

  constructor(deps: QuickControlsOptions) {
    this.#deps = deps
    this.root = createCard(
      {
        title: 'Giveaway wheel',
        help: 'Use your existing giveaway and Alerts & Giveaways source.',
        aside: this.#entries,
        findBy: 'raffle, draw a winner, entries',
      },
      this.#now,
      this.#chat,
      element('div', { class: 'giveawayActions' }, this.#refreshButton, this.#spinButton),
      this.#place,
      this.#start.root,
      element(
        'div',
        { class: 'giveawayActions' },
        createButton('Edit giveaway setup', 'secondary', () => deps.editSetup()),
        this.#hideButton,
      ),
      element('p', {
        class: 'help',
        text: 'Hide removes the wheel from your stream without closing entries or changing a winner.',
      }),
      this.#status.root,
    )
    this.#draw()
  }

  /** Asks how the giveaway stands, for whoever is signed in now. */
  async refresh(): Promise<void> {
    const creator = this.#deps.creator()
    if (this.#owner !== creator) {
      // `clear()` empties the owner too, so the new one is set after it. `#run` turns away a card
      // without an owner.
      this.clear()
      this.#owner = creator
    }
    if (creator) return this.#reload()
    this.#status.say(texts.unpaired)
    this.#draw()
  }

  /** Offers a prize that a goal has earned. */
  prefill(prize: string): void {
    // Taking the owner over here keeps the next `refresh()` from seeing a new creator and clearing
    // the prize again.
    this.#owner = this.#deps.creator()
    this.#earned = prize
    this.#start.prize.value = prize
    this.#status.say(texts.earned)
  }

  /** A giveaway for this prize was opened, here or elsewhere. */
  opened(prize: string): void {
    // Another prize may have been earned meanwhile; that one goes on waiting.
    if (this.#earned === prize) this.#earned = ''
    // The form is emptied just when it still holds this prize, so what the creator has typed since
    // is kept.
    if (this.#start.prize.value.trim() === prize) this.#start.reset()
  }

  /** Does the same in silence, after something has happened by itself. */
  async follow(): Promise<void> {
    const began = this.#generation
    // A running action loads the state itself. An unknown state is left for the creator to
    // refresh, so that the words about a failure aren't undone in silence.
    if (this.#busy || !this.#state) return
    const loaded = await this.#deps.load().catch(() => undefined)
    // Much may have happened during the load: an action has begun, the card was cleared, or
    // someone else signed in. In each case this answer is out of date.
    if (!loaded || this.#busy || this.#generation !== began || this.#owner !== this.#deps.creator()) return
    this.#state = loaded
    this.#draw()
  }

  /** Another creator, or none, is signed in. */
  clear(): void {
    this.#generation += 1
    this.#owner = ''
    this.#state = undefined
    // The action still running won't do this, because it stops at its generation check.
    this.#busy = false
    this.#earned = ''
    this.#start.reset()
    this.#status.say('')
    this.#draw()
  }

  get #isActive(): boolean {
    // Paused counts as active, and so does a giveaway that needs recovery, unless it is closed. A
    // missing state counts as inactive, so callers that open entries have to check `#state` as
    // well.
    return this.#state?.giveaway != null && this.#state.giveaway.status !== 'closed'
  }

  #nowLine(): string {
    // What nobody has confirmed may well be running.
    if (this.#owner && !this.#state) return this.#busy ? texts.loading : texts.unknown
    const long = longRound(this.#deps.onStream())
    if (!this.#state?.giveaway) return long || 'No active giveaway.'
    const { prizeName, keyword, recoveryRequired, status } = this.#state.giveaway
    // Gives `a mug · !mug · collecting`. Empty parts are filtered out, so no separator stands
    // alone when nothing long is on stream.
    return [prizeName, keyword, recoveryRequired ? 'Needs recovery' : status, long].filter(Boolean).join(' · ')
  }

  #draw(): void {
    const giveaway = this.#state?.giveaway
    // A card without an owner is never free, which disables all four buttons after `clear()`.
    const free = !this.#busy && this.#owner !== ''
    setText(this.#chat, this.#state?.chatStatus || texts.noChat)
    setText(this.#now, this.#nowLine())
    const count = this.#state?.drawSlices ?? 0
    setText(this.#entries, counted(count, 'entry', 'entries'))
    show(this.#entries, giveaway?.status === 'collecting')
    const canSpin = giveaway?.status === 'collecting' && !giveaway.recoveryRequired
    setFlag(this.#spinButton, 'disabled', !(free && canSpin))
    setButtonKind(this.#spinButton, this.#isActive ? 'primary' : 'secondary')
    setFlag(this.#hideButton, 'disabled', !free)
    setFlag(this.#refreshButton, 'disabled', !free)
    // Asks for a known state too: after a failed opening the giveaway may exist, and a second one
    // must not be opened before a refresh.
    setFlag(this.#start.button, 'disabled', !(free && this.#state && !this.#isActive))
    show(this.#start.root, !this.#isActive)
    show(this.#place, this.#isActive && this.#deps.besideAnother())
    // Stands last and replaces what was just said, even a success, since `#run` speaks before it
    // draws.
    if (giveaway?.recoveryRequired) this.#status.say(texts.recovery, 'waiting')
  }

  async #run(success: string, action: () => Promise<unknown>): Promise<void> {
    // A call during another is dropped, not queued, and its promise resolves without anything
    // done.
    if (this.#busy) return
    // The creator may have changed since the last refresh. The action would then meet another's
    // giveaway, so the card is cleared instead.
    if (!this.#owner || this.#owner !== this.#deps.creator()) {
      this.clear()
      this.#status.say(texts.unpaired)
      return
    }
    const began = this.#generation
    // Checked again after each wait. The generation catches a `clear()`, even when the same
    // creator is back; the owner catches a change that nobody has reported yet.
    const stillOurs = () => this.#generation === began && this.#owner === this.#deps.creator()
    this.#busy = true
    this.#status.say('Working…')
    this.#draw()
    try {
      await action()
      // The new state is loaded before the success is said. If the load fails, the action counts
      // as unconfirmed although it may have gone through.
      const loaded = stillOurs() ? await this.#deps.load() : undefined
      if (stillOurs()) {
        this.#state = loaded
        this.#status.say(success, 'good')
      }
    } catch (error) {
      if (stillOurs()) {
        // The old state could be wrong now, so it is forgotten, which disables drawing and opening
        // until a refresh.
        this.#state = undefined
        this.#status.say(friendlyBridgeError(error, texts.failed), 'bad')
      }
    }
    // After a `clear()` the busy flag may already belong to a newer action, so it is left alone.
    // Otherwise the buttons are freed, after a failure as well.
    if (this.#generation !== began) return
    this.#busy = false
    this.#draw()
  }

  #reload(): Promise<void> {
    // The action is empty because `#run` loads the state anyway. While an earned prize waits, its
    // sentence is repeated, or the refresh would wipe it from the status line.
    return this.#run(this.#earned ? texts.earned : 'Giveaway refreshed.', async () => {})
  }

  async #open(): Promise<void> {
    const { prize, keyword } = this.#start
    // Trimmed when sent, so ` a mug ` opens as `a mug`, the form in which `opened()` compares it.
    await this.#deps.start({ prizeName: prize.value.trim(), keyword: keyword.value.trim() })
  }
}
