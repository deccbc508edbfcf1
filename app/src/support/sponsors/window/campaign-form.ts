import {
  createStatusLine,
  createTextField,
  type SettingsField,
  setState,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { SponsorDetails } from '../sponsor-details.ts'
import { withSponsor } from '../sponsor-edits.ts'
import { type ChosenSponsor, detailsOf, type SponsorForm } from './sponsor-fields.ts'

type Campaign = Pick<SponsorDetails, 'campaignStart' | 'campaignEnd'>

const texts = {
  unfinished: 'Finish the date, or clear it. Your saved dates are kept.',
  outOfOrder: 'The last day is before the first. Your saved dates are kept until both are in order.',
  saved: 'Campaign dates saved automatically.',
  cleared: 'Campaign dates cleared. The sponsor stays in rotation · saving automatically…',
}

/**
 * The days between which a sponsor takes its turns. They are saved as a pair: whoever moves a campaign enters one day after
 * the other, and a pair that is out of order meanwhile waits in the fields.
 */
export function createCampaignForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  const first = createTextField('First day of the campaign', { type: 'date' })
  const last = createTextField('Last day of the campaign', { type: 'date' })
  const fields = [first, last]
  const inputs = fields.map(({ control }) => control as HTMLInputElement)
  const problem = createStatusLine()
  last.root.append(problem.root)
  /** By sponsor. */
  const waiting = new Map<string, Campaign>()
  let shownId: string | undefined
  /** What is typed until a field is left is undone at once. */
  let gesture = {}

  function fault(): string {
    // On the way to 2027, a year is 2, 20 and 202.
    if (inputs.some(({ validity, value }) => validity.badInput || value.startsWith('0'))) return texts.unfinished
    return last.read() && last.read() < first.read() ? texts.outOfOrder : ''
  }

  function drawFault(why: string): void {
    setState(problem.root, 'bad', why)
    show(problem.root, why !== '')
  }

  function apply(): void {
    const sponsor = chosen()
    if (!sponsor) return
    const typed: Campaign = { campaignStart: first.read(), campaignEnd: last.read() }
    const why = fault()
    if (why === texts.outOfOrder) waiting.set(sponsor.id, typed)
    else waiting.delete(sponsor.id)
    // Nobody is told to finish what they are typing.
    drawFault(why === texts.unfinished ? '' : why)
    const { campaignStart, campaignEnd } = detailsOf(sponsor)
    if (why || (typed.campaignStart === campaignStart && typed.campaignEnd === campaignEnd)) return
    const words = typed.campaignStart || typed.campaignEnd ? texts.saved : texts.cleared
    editing.changeAll((config) => withSponsor(config, sponsor.id, { details: typed }), words, gesture)
  }

  function update(): void {
    const sponsor = chosen()
    for (const field of fields) field.enable(editing.ready && sponsor !== undefined)
    const isTyping = sponsor?.id === shownId && inputs.some((input) => input === document.activeElement)
    if (isTyping) return
    shownId = sponsor?.id
    const { campaignStart, campaignEnd } = waiting.get(shownId ?? '') ?? detailsOf(sponsor)
    first.write(campaignStart)
    last.write(campaignEnd)
    drawFault(fault())
  }

  for (const { root } of fields) {
    root.addEventListener('input', apply)
    root.addEventListener('focusout', () => {
      const left = fault()
      gesture = {}
      update()
      if (left) drawFault(left)
    })
  }
  return { fields: fields as unknown as SettingsField<never>[], update }
}
