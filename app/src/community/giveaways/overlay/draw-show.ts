import { counted } from '../../../base/core/counted.ts'
import { interruptAlert } from '../../../support/alerts/overlay/alert-interruptions.ts'
import { isSoleSurvivor } from '../giveaway-reveal.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'
import { startAlternativeReveal } from './alternative-reveal.ts'
import type { GiveawayBox } from './giveaway-box.ts'
import {
  createGiveawayOutputLifecycle,
  type GiveawayOutput,
  type GiveawayOutputView,
  outputTimes,
} from './giveaway-output-lifecycle.ts'
import type { Reveal } from './reveal-event.ts'
import { playWheelReveal } from './wheel-reveal.ts'

/** As `giveaway-box.css` has it. */
const LEAVING = 250
/** The winner has the stage to themselves for so long; then the alert begins again that gave way to the wheel. */
const PARTY = 4000

export interface DrawShowOptions {
  coloursOf(names: readonly string[]): string[]
  /** The winner's card says how to claim, where the project shows one. */
  cardSaysHow(): boolean
  /** Everybody learns who has won. */
  won(): void
  /** The winner is named, or can't claim any more. */
  moved(): void
  /** The draw has left by itself. */
  finished(): void
  /** Nothing of it is seen any more. */
  cleared(): void
}

/** `told` is true where the winner's card already says how. */
function claimWords(seconds: number, told: boolean): string {
  if (!told) return `Say anything in chat to claim · ${seconds}`
  return `${counted(seconds, 'second')} left`
}

/** The one draw on screen: how its winner is found, named, and can claim. */
export class DrawShow {
  readonly #box: GiveawayBox
  readonly #options: DrawShowOptions
  readonly #output: GiveawayOutput
  #draw: LocalWheelEvent | undefined
  #phase: GiveawayOutputView['phase'] = 'revealing'
  #reveal: Reveal | undefined
  #interruption: { end(): void } | undefined
  #leaving: ReturnType<typeof setTimeout> | undefined

  constructor(box: GiveawayBox, options: DrawShowOptions) {
    this.#box = box
    this.#options = options
    this.#output = createGiveawayOutputLifecycle({
      render: (view) => this.#render(view),
      finish: () => {
        this.end()
        options.finished()
      },
    })
  }

  get draw(): LocalWheelEvent | undefined {
    return this.#draw
  }

  get phase(): GiveawayOutputView['phase'] {
    return this.#phase
  }

  /** Answers false for a draw that is over already. */
  begin(draw: LocalWheelEvent): boolean {
    if (!this.#output.begin(draw)) return false
    const { root, card, claim } = this.#box
    clearTimeout(this.#leaving)
    this.#reveal?.cancel()
    card.hideWinnerCard()
    root.classList.remove('carded', 'unclaimed', 'lapsed')
    root.classList.toggle('revealing', !isSoleSurvivor(draw.revealStyle))
    claim.hidden = true
    this.#draw = draw
    this.#phase = 'revealing'
    const survivor = isSoleSurvivor(draw.revealStyle)
    document.body.classList.toggle('soleSurvivorLive', survivor)
    this.#interruption?.end()
    // An elimination goes on for so long that alerts can't wait for it.
    this.#interruption = survivor ? undefined : interruptAlert()
    root.hidden = false
    root.dataset.phase = 'in'
    this.#reveal = this.#startReveal(draw)
    return true
  }

  /** Somebody in the draw on screen has another name by now. All else goes on. Answers false for another draw. */
  rename({ id, showSeed, entrants, winner }: LocalWheelEvent): boolean {
    const draw = this.#draw
    if (!draw || draw.showSeed !== showSeed) return false
    // The claim is told apart by its winner's name, in this same draw.
    Object.assign(draw, { id, entrants, winner })
    this.#reveal?.cancel()
    this.#reveal = this.#startReveal(draw)
    const { card } = this.#box
    if (!card.root.hidden) card.showWinnerCard(draw)
    return true
  }

  /** Takes what the app says of the claim. */
  async hearClaim(read: () => Promise<unknown>): Promise<void> {
    const token = this.#output.token()
    const claim = await read()
    if (claim !== undefined) this.#output.update(claim, token)
  }

  /** Takes the draw off the stream. */
  end(): void {
    if (!this.#draw) return
    this.#output.stop()
    this.#draw = undefined
    this.#interruption?.end()
    document.body.classList.remove('soleSurvivorLive')
    this.#box.root.dataset.phase = 'out'
    this.#leaving = setTimeout(() => this.#clear(), LEAVING)
  }

  dispose(): void {
    this.#output.stop()
    clearTimeout(this.#leaving)
    this.#reveal?.cancel()
    this.#interruption?.end()
  }

  #startReveal(draw: LocalWheelEvent): Reveal {
    const { host, dial, centre } = this.#box
    const { createdAt, revealAt } = outputTimes(draw)
    const event = {
      ...draw,
      spinDurationSeconds: (revealAt - createdAt) / 1000,
      remainingDurationMilliseconds: Math.max(0, revealAt - Date.now()),
      centerImageUrl: centre,
    }
    if ((draw.revealStyle ?? 'wheel') !== 'wheel') {
      const reveal = startAlternativeReveal(event, host)
      this.#box.show(isSoleSurvivor(draw.revealStyle) ? 'elimination' : 'panel')
      return reveal
    }
    this.#box.show('wheel')
    return playWheelReveal({ event, host, dial, colours: this.#options.coloursOf(draw.entrants) })
  }

  #render({ phase, remainingSeconds }: GiveawayOutputView): void {
    const { root, claim } = this.#box
    const claiming = phase === 'claim'
    if (this.#phase === 'revealing' && phase !== 'revealing') this.#nameWinner(claiming)
    if (this.#phase === 'claim' && phase === 'ended') root.classList.add('lapsed')
    const told = root.classList.contains('carded') && this.#options.cardSaysHow()
    claim.hidden = !claiming
    if (claiming) claim.textContent = claimWords(remainingSeconds, told)
    this.#phase = phase
    if (phase !== 'revealing') this.#options.moved()
  }

  #nameWinner(claiming: boolean): void {
    const { root, card } = this.#box
    const draw = this.#draw!
    const interruption = this.#interruption
    setTimeout(() => interruption?.end(), PARTY)
    this.#options.won()
    root.classList.remove('revealing')
    root.classList.toggle('carded', card.showWinnerCard(draw))
    // There is no line on how to claim.
    root.classList.toggle('unclaimed', !claiming && !isSoleSurvivor(draw.revealStyle))
  }

  #clear(): void {
    const { host, card, root } = this.#box
    this.#reveal?.cancel()
    this.#reveal = undefined
    host.replaceChildren()
    card.hideWinnerCard()
    this.#box.show()
    root.hidden = true
    delete root.dataset.phase
    this.#options.cleared()
  }
}
