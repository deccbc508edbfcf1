/*
 * Builds the card where the creator says which fundraiser it is, checks its campaign and puts it
 * on stream. Fields write through createCharityForm(), and update() then shows just the rows that
 * fit the chosen kind. check() asks the bridge about the goal as it stood at the press and reports
 * only if that goal is still open. The words of a check stay until update() sees that another
 * campaign is meant.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { listText } from '../../../base/core/counted.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createMoneyField,
  createStatusLine,
  createTextField,
  createToggleField,
  element,
  onceAtATime,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import { donationLinkOf } from '../../fundraiser/charity-donation-link.ts'
import { type CharityGoal, isExtraLife } from '../../fundraiser/charity-goal.ts'
import { isEmptyFundraiser } from '../../fundraiser/entered-fundraiser.ts'
import { EXTRA_LIFE_ORIGIN } from '../../fundraiser/extra-life-campaign.ts'
import { campaignWords } from '../campaign-words.ts'
import { openGoal } from '../charity-settings.ts'
import { fundraisersBeside } from '../charity-sharing.ts'
import type { CharityBridge } from './charity-bridge.ts'
import { createCharityForm } from './charity-form.ts'

const MOST = 1_000_000_000

/**
 * `manual` and `tiltify` are looked up by the goal's kind in update(), so these two keys must
 * match the kinds.
 */
const texts = {
  intro:
    'Shows your fundraiser’s progress, donation alerts and optional chat reminders. Supporters donate through the fundraising site; QIV never collects donations.',
  shared: 'Landscape and Portrait share these details; each keeps its own layout and position.',
  checking: 'Checking campaign…',
  notChecked: 'Campaign could not be checked.',
  note: 'Totals refresh about once a minute while this goal is in use. Extra Life uses your selected currency; Tiltify uses the campaign currency automatically. QIV does not convert amounts.',
  manual:
    'Manual totals: enter the amount raised and the target yourself. Use this for DonorsChoose or any other charity. Add a donation page, original artwork and message; chat reminders work while live.',
  tiltify:
    'Automatic totals: paste your Tiltify campaign link or ID, then Check campaign. The campaign sets the currency.',
  extraLife:
    'Automatic totals: paste your Extra Life participant or team page link or ID, choose its currency, then Check campaign.',
} as const

/** Until then, viewers would be asked to give to nobody. */
const ENTER_FIRST = 'Enter your fundraiser first: its page, or what you call it.'

/** A check tells of one campaign, and its words hold until another one is meant. */
function campaignIn({ kind, reference, currency }: CharityGoal): string {
  // Tiltify sets its own currency, so it is left out there and changing it keeps the words. For
  // Extra Life, going from USD to CAD gives another text and so clears them. Manual goals have
  // nothing to check and all give the same empty text. Spaces around the reference make no
  // difference.
  return kind === 'manual' ? '' : JSON.stringify([kind, reference.trim(), kind === 'tiltify' ? '' : currency])
}

/** Copies of a project each have the fundraiser, and go on apart. */
function othersNote(open: { name: string }, others: readonly { name: string }[]): string {
  const names = listText(others.map(({ name }) => `“${name}”`))
  // One other project reads “has one of its own”, two or more read “have one each”.
  const own = others.length === 1 ? 'has one of its own' : 'have one each'
  return `This is the fundraiser of “${open.name}”. ${names} ${own}: what you change here stays as it is there.`
}

/** Opens in the browser. */
const createLink = (text: string, href = '') => element('a', { href, target: '_blank', rel: 'noopener', text })

export interface FundraiserCard extends StudioCard {
  /** Somebody wants it on stream, where there is nothing yet to show. */
  ask(): void
}

/** Which fundraiser it is, and whether viewers see it. */
export function createFundraiserCard(
  editing: Editing,
  bridge: Pick<CharityBridge, 'checkCharityGoal'>,
  head: { availability: HTMLElement; place: HTMLElement },
): FundraiserCard {
  // Made apart from the other fields because its own fault check, added below, has to read it.
  const shown = createToggleField('Show Charity', { id: 'charityEnabled', help: 'On stream, in this format.' })
  const fields = {
    shown: { ...shown, fault: () => (shown.read() && isEmptyFundraiser(editing.layout) ? ENTER_FIRST : undefined) },
    kind: createChoiceField(
      'Where you raise money',
      [
        { value: 'participant', label: 'Extra Life, my own page' },
        { value: 'team', label: 'Extra Life, our team' },
        { value: 'tiltify', label: 'Tiltify' },
        { value: 'manual', label: 'Anywhere else' },
      ],
      { id: 'charityKind' },
    ),
    reference: createTextField('Campaign link or ID', { id: 'charityReference', maxLength: 500, spellcheck: false }),
    currency: createChoiceField('Currency', [
      { value: 'USD', label: 'US dollars' },
      { value: 'CAD', label: 'Canadian dollars' },
    ]),
    label: createTextField('Fundraiser label', { maxLength: 80, dir: 'auto' }),
    donationUrl: createTextField('Donation page link', { type: 'url', maxLength: 500, placeholder: 'https://' }),
    raised: createMoneyField('Manual amount raised', { least: 0, most: MOST }),
    target: createMoneyField('Manual target', { least: 1, most: MOST }),
  } as const
  const drawFields = createCharityForm(editing, 'widget', fields)
  const help = element('p', { class: 'help' })
  const others = element('p', { class: 'help' })
  const asked = createStatusLine()
  const status = createStatusLine('charityCampaignStatus')
  const button = createButton('Check campaign', 'primary', () => onceAtATime(button, check), { id: 'checkCharity' })
  const checks = element(
    'div',
    { class: 'charityFields' },
    element('div', { class: 'actions' }, button),
    status.root,
    element('p', { class: 'help', text: texts.note }),
  )
  const ownPage = createLink('Your fundraising page')
  const resources = element(
    'div',
    { class: 'actions', role: 'group', 'aria-label': 'Extra Life resources' },
    element('strong', { text: 'Extra Life resources' }),
    ownPage,
    createLink('Extra Life’s website', EXTRA_LIFE_ORIGIN),
  )
  const amounts = element('div', { class: 'fieldRow' }, fields.raised.root, fields.target.root)
  // The campaign that the status words belong to, as campaignIn() writes it.
  let campaign = ''

  async function check(): Promise<void> {
    const goal = openGoal(editing.layout)
    // Compared as text, because two goals with equal content need not be the same object. The
    // creator can go on typing during the check, and an answer about an earlier goal must not
    // appear beside a new one.
    const isSame = () => JSON.stringify(openGoal(editing.layout)) === JSON.stringify(goal)
    status.say(texts.checking)
    try {
      const progress = await bridge.checkCharityGoal(goal)
      // Only fresh progress counts as good; any other status is shown as still waiting.
      if (isSame()) status.say(campaignWords(goal, progress), progress.status === 'fresh' ? 'good' : 'waiting')
    } catch (error) {
      if (isSame()) status.say(friendlyBridgeError(error, texts.notChecked), 'bad')
    }
  }

  function update(): void {
    drawFields()
    const goal = openGoal(editing.layout)
    const manual = goal.kind === 'manual'
    const extraLife = isExtraLife(goal)
    // What is visible follows from the kind. Tiltify shows the reference, the donation link and
    // the check, but no currency. A manual goal shows currency, donation link and amounts, but
    // neither reference nor check. Extra Life shows reference, currency, check and resources.
    show(fields.reference.root, !manual)
    show(fields.currency.root, goal.kind !== 'tiltify')
    show(fields.donationUrl.root, !extraLife)
    show(amounts, manual)
    show(checks, !manual)
    show(resources, extraLife)
    const ownAddress = donationLinkOf(goal)
    // An empty href would lead back to this very page, so the link is hidden when there is no
    // address.
    show(ownPage, ownAddress !== '')
    ownPage.href = ownAddress
    fields.reference.control.setAttribute(
      'placeholder',
      extraLife ? 'Paste your Extra Life fundraising page link' : 'https://tiltify.com/@you/your-campaign',
    )
    // Takes back what ask() said as soon as something has been entered.
    if (!isEmptyFundraiser(editing.layout)) asked.say('')
    const beside = fundraisersBeside(editing.config, editing.project)
    // While this fundraiser is empty there is nothing to tell apart from those of the other
    // projects. The text is set regardless, as nobody sees it when hidden.
    show(others, beside.length > 0 && !isEmptyFundraiser(editing.layout))
    setText(others, othersNote(editing.project, beside))
    // Once Extra Life is ruled out, manual and Tiltify are the kinds left; the compiler cannot
    // follow that through the boolean, hence the cast.
    setText(help, extraLife ? texts.extraLife : texts[goal.kind as 'manual' | 'tiltify'])
    // Has to come before `campaign` is replaced in the next line, or the two would always be equal
    // and old words would stay. An edit of the label, for one, leaves the words alone.
    if (campaign !== campaignIn(goal)) status.say('')
    campaign = campaignIn(goal)
  }

  // The caller's elements get fixed places: `availability` above the fields, `place` at the very
  // end, below the switch.
  const root = createCard(
    {
      id: 'charityFundraiser',
      title: 'Your fundraiser',
      help: texts.intro,
      findBy: 'donate, donation, Extra Life, Tiltify',
    },
    element('p', { class: 'help', text: texts.shared }),
    others,
    head.availability,
    asked.root,
    fields.kind.root,
    help,
    fields.reference.root,
    element('div', { class: 'fieldRow' }, fields.donationUrl.root, fields.currency.root),
    checks,
    resources,
    fields.label.root,
    amounts,
    fields.shown.root,
    head.place,
  )
  // ask() only displays the request and changes nothing in the project; the next update() with a
  // fundraiser entered clears it.
  return { root, update, ask: () => asked.say(ENTER_FIRST, 'waiting') }
}
