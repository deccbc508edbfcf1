/*
 * Tests the sponsors' card as the creator meets it: by pressing buttons, filling in labelled
 * fields and reading the text on the page. openCard() joins the real card and real editing to fake
 * projects and a small bridge, and hands back the promises and totals that stand for the other
 * side. Tests steer that side by resolving a report when they choose or by changing the totals
 * before another load. What was saved is read from editing, not from the fields.
 */
import { expect, test, vi } from 'vitest'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createFakeProjects } from '../../../stream/overlay-projects/fake-projects.ts'
import { layerOf } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { SponsorControl } from '../bridge.ts'
import { withSponsor } from '../sponsor-edits.ts'
import { sponsorIn } from '../sponsor-formats.ts'
import type { SponsorReport } from '../sponsor-report.ts'
import { createSponsorsCard } from './home-card.ts'
import type { SponsorsBridge } from './results.ts'

/**
 * Tea comes first in the rotation, so it is the chosen sponsor until a test edits the other one.
 */
const [tea, hats] = ['00000000000000000001', '00000000000000000002'] as const

/**
 * All minutes fall in landscape and in one stream, so a number such as 12.5 in the results shows
 * whose report is drawn.
 */
function reportOf(id: string, minutes: number): SponsorReport {
  const totals = { minutes, minutesLandscape: minutes, minutesPortrait: 0, shown: 1, commands: {}, commandTotal: 0 }
  const startedAt = '2026-12-31T20:00:00.000Z'
  const stream = { id: 'tonight', startedAt, title: 'New Year', minutes, shown: 1, commands: 0, peakViewers: {} }
  return {
    sponsorId: id,
    name: id,
    period: '30d',
    from: '',
    to: startedAt,
    goal: null,
    peakViewers: {},
    peaksForgotten: false,
    totals: { ...totals, goalAdded: 0 },
    streams: [stream],
  }
}

/** Two sponsors of a project that is open. */
async function openCard() {
  const asset = (id: string, name: string) => {
    // In cents: the goal is $500.
    const goal = { enabled: true, target: 50_000 }
    const marked = { sponsor: true, suggestedAccentColor: '#12ab34', plane: 'foreground', sponsorDetails: { goal } }
    return { id, name, fileName: `${id}.png`, mimeType: 'image/png', ...marked }
  }
  const editing = new Editing(createFakeProjects({ assets: [asset(tea, 'Tea'), asset(hats, 'Hats')] }))
  await editing.load()
  // The promises stay open until a test resolves them, which lets it decide in which order the
  // answers arrive.
  const reports: Record<string, PromiseWithResolvers<SponsorReport>> = {
    [tea]: Promise.withResolvers<SponsorReport>(),
    [hats]: Promise.withResolvers<SponsorReport>(),
  }
  // Shared by all answers of this bridge. Changing it in a test acts like somebody else moving the
  // total, and the card learns of it at its next load.
  const totals = { money: 12_000, orders: 0 }
  const sponsorStatus = async () => ({
    creatorId: 'ann',
    goals: { [tea]: { ...totals } },
    live: false,
    health: '',
  })
  const bridge = {
    sponsorStatus,
    async sponsorControl(_creator: string, { amount }: SponsorControl) {
      // Adds the amount to the money whatever the change or unit, which is enough for the one
      // press on “+$25”.
      totals.money += amount ?? 0
      return sponsorStatus()
    },
    sponsorReport: (_creator: string, id: string) => reports[id]!.promise,
  } as unknown as SponsorsBridge
  const card = createSponsorsCard({
    unseen: () => '',
    editing,
    bridge,
    shell: { settings: { overlayOrigin: '' }, status: { creator: 'ann' } } as Shell,
    standing: [],
    addArtwork: async () => undefined,
    remind() {},
    edited() {},
  })
  // Edits draw the card again through this, so a test can check the page right after a change.
  editing.onChange(card.update)
  card.update()
  // The card has to be in the document, since an element outside it can't take the focus.
  document.body.replaceChildren(card.root)
  const press = (name: string, at = 0) => {
    // The whole text must match, and the position counts among the matches in page order. A name
    // that isn't there makes the test fail at the click.
    const named = [...card.root.querySelectorAll('button')].filter(({ textContent }) => textContent === name)
    named[at]!.click()
  }
  return { card, editing, reports, totals, press, text: () => card.root.querySelector('.sponsorResults')!.textContent }
}

test('the results are those of the chosen sponsor, whoever’s answer comes last', async () => {
  const { reports, press, text } = await openCard()
  press('Results')
  reports[tea]!.resolve(reportOf(tea, 12.5))
  await vi.waitFor(() => expect(text()).toContain('12.5'))
  // The first button that reads just “Edit” belongs to the sponsor that isn't being edited. One
  // press goes to Hats, and the next one back to Tea.
  press('Edit')
  expect(text()).not.toContain('12.5')
  press('Edit')
  await vi.waitFor(() => expect(text()).toContain('New Year'))
  // Hats was asked for while it was chosen, but answers only now that Tea is back. Its 99 minutes
  // must not replace Tea's 12.5.
  reports[hats]!.resolve(reportOf(hats, 99))
  await reports[hats]!.promise
  expect(text()).toContain('12.5')
  expect(text()).not.toContain('99')
})

test('a report tells what a sponsor asks for, and where its command was used', async () => {
  const { reports, press, card } = await openCard()
  press('Results')
  const report = reportOf(tea, 12)
  const goal = { enabled: true, name: 'Tea', reward: '', current: '$120', target: '$500', percent: 24 } as const
  // Twitch has the most commands, 4, and gets the full bar; TikTok's 1 is a quarter of that, so
  // 25%. The peak is the highest number, 57, and not the sum of 57 and 12.
  const totals = { ...report.totals, minutesLandscape: 10, minutesPortrait: 2, commands: { twitch: 4, tiktok: 1 } }
  reports[tea]!.resolve({ ...report, goal, totals, peakViewers: { twitch: 57, kick: 12 } })
  await vi.waitFor(() => expect(card.root.querySelectorAll('.sponsorFigures > div')).toHaveLength(5))
  const words = [...card.root.querySelectorAll('.sponsorFigures > div')].map(({ textContent }) => textContent)
  expect(words[0]).toBe('12minutes on screen (10 landscape, 2 portrait)')
  expect(words.slice(3)).toEqual(['24%Tea: $120 of $500', '57peak viewers (Twitch, Kick)'])
  const bars = [...card.root.querySelectorAll<HTMLElement>('.sponsorBar > span')].map(({ style }) => style.width)
  expect(bars).toEqual(['100%', '0%', '0%', '0%', '25%'])
})

test('a sponsor that moves keeps the focus, so that it can move on', async () => {
  const { card, editing, press } = await openCard()
  const names = () => [...card.root.querySelectorAll('.sponsorRow strong')].map(({ textContent }) => textContent)
  press('Move up', 1)
  expect(names()).toEqual(['Hats', 'Tea'])
  // Hats is now at the top and can't go further up, so the focus is expected on the button that
  // still moves it.
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Move down: Hats')
  press('Move down', 0)
  expect(names()).toEqual(['Tea', 'Hats'])
  // One undo takes back one move: the second is undone and the first remains.
  editing.undo()
  expect(names()).toEqual(['Hats', 'Tea'])
})

test('a banner takes the colour of its artwork again', async () => {
  const { editing, press } = await openCard()
  press('Suggest from the artwork')
  const { sponsorBanner, suggestedAccentColor } = editing.assets.find(({ id }) => id === tea)!
  expect(sponsorBanner).toMatchObject({ accent: suggestedAccentColor })
})

test('a goal that counts something else waits for a new target', async () => {
  const { card, editing } = await openCard()
  // The line can name the money that is kept only once the totals have been read. Without a status
  // the former total counts as 0 and is left out.
  await card.load()
  // Found by its second choice, as the card may hold other lists.
  const counts = [...card.root.querySelectorAll('select')].find(({ options }) => options[1]?.value === 'orders')!
  counts.value = 'orders'
  counts.dispatchEvent(new Event('change', { bubbles: true }))
  const { goal } = editing.assets.find(({ id }) => id === tea)!.sponsorDetails as { goal: object }
  // A target of 50,000 cents would mean 50,000 orders, so the switch has to empty it.
  expect(goal).toMatchObject({ unit: 'orders', target: 0 })
  expect(card.root.textContent).toContain('total is 0 orders; your $120 total is kept and comes back')
  expect(card.root.textContent).toContain('Goal: set a target')
})

test('the total that a press has made is named until a moderator moves it on', async () => {
  const { card, press, totals } = await openCard()
  await card.load()
  // 12,000 and 2,500 cents make 14,500, hence $145. The next load brings the same total and the
  // line stays; at 20,000 it no longer fits and has to go.
  press('+$25')
  await vi.waitFor(() => expect(card.root.textContent).toContain('Goal total is now $145.'))
  await card.load()
  expect(card.root.textContent).toContain('Goal total is now $145.')
  totals.money = 20_000
  await card.load()
  expect(card.root.textContent).toContain('Total so far: $200 of $500')
  expect(card.root.textContent).not.toContain('Goal total is now')
})

/** The field with this label in the chosen sponsor's tabs. */
function fieldOf(root: HTMLElement, label: string): HTMLInputElement {
  // A label either encloses its input or points to it by id, so both are tried. Only the start of
  // the text is compared, because a label may go on after its name.
  const found = [...root.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(label))!
  return found.querySelector('input') ?? root.querySelector(`#${found.htmlFor}`)!
}

function enterInto(root: HTMLElement, label: string, value: string): void {
  const input = fieldOf(root, label)
  input.value = value
  // Typing and leaving the field are separate events, and a field may act on either one. Both
  // bubble, so listeners on an enclosing element hear them too.
  for (const type of ['input', 'change']) input.dispatchEvent(new Event(type, { bubbles: true }))
}

test('no sponsor gets the command of another one, also of one that only the other format shows', async () => {
  const { card, editing } = await openCard()
  // Hats stays a sponsor in portrait and loses its mark in landscape, the format that is open. Its
  // command must still count as taken.
  const marked = (sponsor: boolean) => ({ layers: [{ ...layerOf(editing.assets[1]!), sponsor }] })
  const chat = { command: 'hats' }
  editing.changeAll((config) => {
    const tall = { ...config, ...withLayoutFields(config, 'live', 'portrait', marked(true)) }
    return { ...withSponsor(config, hats, { chat }), ...withLayoutFields(tall, 'live', 'landscape', marked(false)) }
  })
  expect(editing.assets[1]!.sponsor).toBe(false)
  const command = fieldOf(card.root, 'Command')
  const says = () => [command.getAttribute('aria-invalid'), command.parentElement!.querySelector('.help')!.textContent]
  command.value = '!hats'
  // Only typed so far: the fault is told at the field itself. The change event that follows below
  // ends the entry, after which the field is valid again and the refusal stands elsewhere on the
  // card.
  command.dispatchEvent(new Event('input', { bubbles: true }))
  expect(says()).toEqual(['true', expect.stringContaining('Another sponsor already uses !hats.')])
  enterInto(card.root, 'Command', '!hats')
  expect(says()).toEqual([null, expect.stringMatching(/^Viewers type it in chat/)])
  expect(card.root.textContent).toContain('Another sponsor already uses !hats.')
  expect(editing.assets[0]!.sponsorDetails).not.toMatchObject({ chat })
})

test('a sponsor rests in one format, and goes on in the other', async () => {
  const { card, editing } = await openCard()
  const turns = () => (['landscape', 'portrait'] as const).map((format) => sponsorIn(editing.project, tea, format))
  expect(turns()).toEqual([true, true])
  const toggle = fieldOf(card.root, 'Show this sponsor in Landscape')
  toggle.click()
  expect(turns()).toEqual([false, true])
  expect(card.root.textContent).toContain('Not shown in Landscape')
  toggle.click()
  expect(turns()).toEqual([true, true])
})

test('a campaign moves to later days in one go', async () => {
  const { card, editing, press } = await openCard()
  const days = () => editing.assets.find(({ id }) => id === tea)!.sponsorDetails
  const enter = (label: string, day: string) => enterInto(card.root, label, day)
  enter('First day', '2027-01-01')
  enter('Last day', '2027-01-20')
  // This day is after the last one, 20 January, so the pair waits in the fields and the saved
  // dates stay in January.
  enter('First day', '2027-02-01')
  expect(days()).toMatchObject({ campaignStart: '2027-01-01', campaignEnd: '2027-01-20' })
  // What is out of order waits while another sponsor is looked at.
  press('Edit')
  expect(card.root.textContent).not.toContain('The last day is before the first.')
  press('Edit')
  expect(card.root.textContent).toContain('The last day is before the first.')
  // The waiting first day is back in its field, so this entry completes the pair and both days are
  // saved together.
  enter('Last day', '2027-02-20')
  expect(days()).toMatchObject({ campaignStart: '2027-02-01', campaignEnd: '2027-02-20' })
  expect(card.root.textContent).not.toContain('The last day is before the first.')
})
