/*
 * Puts together the page on which a creator sets up a fundraiser, and offers the `charity` and
 * `donor-scroller` widgets to the studio. Mounting registers the page, its route and both widgets
 * at once, while the settings cards wait as factories in `makers` until `createSettings` runs.
 * From then on, changes reported by `onStream` and `switches` go through `draw`, which does
 * nothing while the page is closed and hides the cards while no project is open. Opening the page
 * also looks at the automation status, whose words go into two paragraphs that are made here and
 * only housed by the cards.
 */
import './charity.css'
import { createPageSwitch } from '../../../base/feature-switches/window/index.ts'
import { element, setText, whileVisible } from '../../../base/page-tools/window/index.ts'
import { charityReply } from '../../../chat/chat-feed/chat-command-fill.ts'
import { createChatFillControl } from '../../../chat/chat-feed/window/index.ts'
import type { OverlayStudioScene } from '../../../stream/overlay-projects/overlay-project.ts'
import {
  createProjectsGate,
  createStudioBar,
  projectsOpen,
  type Studio,
  type StudioCard,
  sideBySide,
  stacked,
} from '../../../stream/overlay-studio/window/index.ts'
import { createWidgetPage, linkInspector, type StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { MountedAlerts } from '../../alerts/window/index.ts'
import { donationPages } from '../../fundraiser/charity-donation-link.ts'
import { isEmptyFundraiser, ownLabel } from '../../fundraiser/entered-fundraiser.ts'
import { openGoal } from '../charity-settings.ts'
import { fundraiserFor, withFundraiserOf } from '../charity-sharing.ts'
import { createCharityAlertsCard } from './alerts-card.ts'
import type { CharityBridge } from './charity-bridge.ts'
import { createConfirmDonation } from './confirm-donation.ts'
import { createDonorsCard } from './donors-card.ts'
import { createFundraiserCard, type FundraiserCard } from './fundraiser-card.ts'
import { createLookCard } from './look-card.ts'
import { createPlaceCard } from './place-card.ts'
import { createRemindersCard } from './reminders-card.ts'

export interface CharityOptions {
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'createPlace' | 'openDesign'>
  widgets: StudioWidgets
  alerts: Pick<MountedAlerts, 'desk'>
  copy(text: string): Promise<unknown>
}

/** For features that have something on the fundraiser's page. */
export interface CharityPage {
  /** Beneath the others. The card is drawn with every change of the open project, and hidden while none is open. */
  place(make: () => StudioCard): void
}

/**
 * The same panel and route go to the frame, the navigation and the widget page, so they have to
 * agree in all those places.
 */
const PANEL = 'charityPanel'
const ROUTE = 'charity'
const HEALTH_MS = 5000

const gateTexts = {
  unpaired: 'Connect this computer to edit Charity. Private samples remain available in Feature Library.',
  loading: 'Loading your saved project and fundraising goal…',
  failed: 'Could not load your fundraising workspace. ',
} as const

/** The page on which a fundraiser is set up. */
export function mountCharity(
  bridge: CharityBridge,
  { studio, editor, widgets, alerts, copy }: CharityOptions,
): CharityPage {
  const { shell, editing, onStream, switches } = studio.tools
  const { frame, navigation, status } = shell
  const openPage = () => navigation.openSidebarRoute(ROUTE)
  // `opened` can be passed on here because function declarations are hoisted, but it uses `page`,
  // `reply` and `follow`, which are constants set during mounting. It must not be called before
  // `mountCharity` has got through them.
  const page = createWidgetPage(shell, { route: ROUTE, opened })
  const gate = createProjectsGate(studio.tools, gateTexts)
  const bar = createStudioBar(studio.tools)
  /** Makes the settings, once they are needed. */
  const makers: (() => StudioCard)[] = []
  // Empty until `createSettings` has run, so an earlier `draw` reaches only the bar.
  let cards: StudioCard[] = []
  // Set as a side effect of the first maker, which is why `joins` reaches it with `?.`.
  let fundraiser: FundraiserCard | undefined
  // Both paragraphs exist before the cards do, so `lookAtHealth` can write to them at any time.
  // `reminders` goes into the reminders card and `donations` into the alerts card.
  const reminders = element('p', { class: 'help', role: 'status' })
  const donations = element('p', { class: 'help', role: 'status' })

  /** The fundraiser that the creator has entered, or that viewers see, comes along. Where there is none, an empty one would ask them to give to nobody. */
  function joins(project: OverlayStudioScene): OverlayStudioScene | undefined {
    // One filled format is enough: with a fundraiser in landscape and none in portrait, `every` is
    // false and the project passes unchanged.
    if (!Object.values(project.formatLayouts).every(isEmptyFundraiser)) return project
    const known = fundraiserFor(editing.config, project, onStream.layoutFor('charity').id)
    if (known) return withFundraiserOf(project, known)
    // The page is opened first, because the control to focus and `fundraiser` itself may only come
    // into being with the settings. The undefined result then tells the caller that there is no
    // project to go on with.
    openPage()
    navigation.focusFoundControl('#charityKind')
    fundraiser?.ask()
    return undefined
  }

  widgets.provide('charity', {
    joins,
    label: 'Charity',
    help: 'What your fundraiser has brought together, and where viewers can give.',
    modules: ['charity'],
    inspector: page.inspector('Set up your fundraiser'),
    page,
  })
  widgets.provide('donor-scroller', {
    label: 'Donor scrolling text',
    help: 'The names of those who gave to your Extra Life fundraiser.',
    modules: ['charity'],
    inspector: linkInspector('Choose what it says', openPage),
  })

  async function lookAtHealth(): Promise<void> {
    // A failed request counts as no answer, so the words from the last successful look stay in
    // place.
    const health = await bridge.charityAutomationStatus().catch(() => undefined)
    if (!health) return
    setText(reminders, health.reminders)
    setText(donations, health.donations)
  }

  function draw(): void {
    // Changes made while the page is closed are not lost: `opened` draws again before anything
    // else.
    if (!page.isOpen) return
    gate.update()
    const open = projectsOpen(studio.tools)
    // Updates run only with an open project, since the cards read its layout. Without one they are
    // hidden and keep what they drew last.
    for (const card of [bar, ...cards]) {
      card.root.dataset.featureHidden = String(!open)
      if (open) card.update()
    }
    // Refreshed in either case, because `replyWords` turns undefined when no project is open and
    // the control has to learn of that too.
    reply.refresh()
  }

  function opened(): void {
    draw()
    void lookAtHealth()
    follow()
  }

  /** The answer to "!charity" names the page that the reminders name. */
  function replyWords(): string | undefined {
    const { layout } = editing
    return projectsOpen(studio.tools) ? charityReply(ownLabel(layout), donationPages(openGoal(layout))) : undefined
  }
  // Made at mounting, not with the cards, because `draw` refreshes it even before the reminders
  // card has taken in its root.
  const reply = createChatFillControl({
    command: 'charity',
    creator: () => (projectsOpen(studio.tools) ? status.creator : ''),
    build: replyWords,
    emptyHint: () => 'Add a public donation page link above to use it for !charity.',
    fill: bridge.fillChatCommand,
    confirm: frame.confirmInApp,
  })

  // The order of the pushes is the order of the cards on the page.
  makers.push(() => {
    const head = {
      availability: createPageSwitch(shell, switches, 'charity').root,
      place: editor.createPlace('charity', 'Viewers see it on your open project.'),
    }
    const looks = stacked(createLookCard(studio.tools, editor), createPlaceCard(studio.tools, { copy }))
    fundraiser = createFundraiserCard(editing, bridge, head)
    return sideBySide(fundraiser, looks)
  })
  // `alerts.desk()` is called only when this maker runs, not while the page is being mounted.
  makers.push(() => {
    const confirm = createConfirmDonation(studio.tools, bridge)
    return sideBySide(
      createCharityAlertsCard(studio.tools, alerts.desk(), { health: donations, confirm }),
      createRemindersCard(editing, { health: reminders, reply: reply.root }),
    )
  })
  makers.push(() => {
    const words = 'The names have their place on your open project.'
    return createDonorsCard(editing, editor.createPlace('donor-scroller', words))
  })
  function createSettings(): HTMLElement {
    // `cards` has to be filled before `draw`, which walks through it. If the page is not open yet,
    // that `draw` does nothing and `opened` makes up for it.
    cards = makers.map((make) => make())
    page.settings.append(...cards.map(({ root }) => root))
    draw()
    return page.home
  }
  frame.place(gate.root, { panel: PANEL, routes: [ROUTE], order: 0 })
  frame.place(bar.root, { panel: PANEL, routes: [ROUTE], order: 1 })
  frame.place(createSettings, { panel: PANEL, routes: [ROUTE], order: 2 })

  function headline(): string {
    return projectsOpen(studio.tools) ? onStream.headline('charity', 'your fundraiser') : navigation.label
  }

  // Tied to the `donations` paragraph, with 5000 ms between looks. `opened` makes the first look
  // itself, so the creator need not wait for the interval.
  const follow = whileVisible(donations, HEALTH_MS, lookAtHealth)
  navigation.provide(ROUTE, { panel: PANEL, feature: 'charity', headline, opened })
  onStream.onChange(draw)
  switches.onChange(draw)
  // Makers pushed here come after the three above and so end up beneath them. A maker has to
  // arrive before `createSettings` runs, as the list is read there.
  return { place: (make) => void makers.push(make) }
}
