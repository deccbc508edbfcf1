/*
 * Carries one giveaway from the button press to the announced ending. The draw comes back from the
 * service through act and is then offered to a local endpoint, whose answer says how long the
 * reveal takes and whether the winner has to claim. That endpoint is shared module state set
 * through setLocalControl; until it is set, the page times the spin itself from the giveaway's
 * settings.
 */
import type { GiveawayDrawResult } from '../contract.ts'
import { element, tell } from './asks.ts'
import { act, refresh } from './panels.ts'

interface LocalControl {
  origin: string
  token: string
}

/** What QIV Tavrin makes of a draw that it shows on the stream. */
interface Reveal {
  revealSeconds: number
  soleSurvivor: boolean
}

let control: LocalControl | undefined

/** QIV Tavrin says here how it is reached from this page. */
export function setLocalControl(local: LocalControl): void {
  control = local
}

const wait = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000))

async function showOnStream(draw: GiveawayDrawResult): Promise<Reveal> {
  const alone = { revealSeconds: draw.giveaway.spinDurationSeconds, soleSurvivor: false }
  if (!control) return alone
  // A request that cannot be made becomes undefined here, so it takes the same path as an error
  // status: the giveaway's own duration, and no sole survivor.
  const response = await fetch(`${control.origin}/wheel-event`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-qiv-local-token': control.token },
    body: JSON.stringify(draw),
  }).catch(() => undefined)
  return response?.ok ? ((await response.json()) as Reveal) : alone
}

function ending({ winner, claimless, giveaway }: GiveawayDrawResult, { soleSurvivor }: Reveal): string {
  const name = winner.displayName
  if (soleSurvivor) return `Winner: ${name} is the Sole Survivor. No claim needed.`
  if (claimless) return `Winner: ${name}. No claim needed: the win is saved.`
  return `Winner: ${name} has ${giveaway.claimSeconds} seconds to claim by typing in chat.`
}

async function spin(button: HTMLButtonElement): Promise<void> {
  const state = await act(button, 'draw-giveaway', {})
  const draw = state?.answer as GiveawayDrawResult | undefined
  // When the draw fails, act has already told the reason beside the button.
  if (!draw) return
  const reveal = await showOnStream(draw)
  const { id: drawId, giveawayId } = draw.draws.at(-1)!
  await act(button, 'reveal-giveaway', { giveawayId, drawId, revealSeconds: reveal.revealSeconds })
  tell(button, reveal.soleSurvivor ? 'Sole Survivor is running' : 'The wheel is spinning')
  await wait(reveal.revealSeconds)
  tell(button, ending(draw, reveal))
  await wait(1)
  if (draw.resumeAfterSpin) await act(button, 'resume-giveaway', {})
  await refresh()
  // Resuming writes its own message over the ending in the same place, so the ending is told
  // again.
  tell(button, ending(draw, reveal))
}

export function startSpinning(): void {
  const button = element<HTMLButtonElement>('spinGiveaway')
  button.addEventListener('click', async () => {
    button.disabled = true
    // The button opens again even when a step in between throws.
    await spin(button).finally(() => {
      button.disabled = false
    })
  })
}
