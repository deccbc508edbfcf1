/*
 * Puts the look of giveaways into the window: a page for the reveal, its entry in the search, and
 * the wheel and the entry banner as widgets. The reveal page and the wheel's inspector lead to
 * each other's neighbours through the routes, and both work on the same `editing`. Who is signed
 * in is read from `status` at the time of each request, so nothing here has to be rebuilt for
 * another creator.
 */
import './giveaway-look.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OverlayProjectsBridge } from '../../../stream/overlay-projects/bridge.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { CreatorBrand, StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import type { StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import type { giveawaysBridge } from '../bridge.ts'
import { createGiveawayAppearance } from './giveaway-appearance.ts'
import { giveawayHomeTabs } from './giveaway-home-tabs.ts'
import { createRevealPreview } from './reveal-preview.ts'
import { createRevealWorkspace, type RevealEstimate, type RevealWorkspace } from './reveal-workspace.ts'

const PANEL = 'giveawayRevealPanel'
const ROUTE = 'giveaway-reveal'

type GiveawayLookBridge = Pick<
  BridgeOf<typeof giveawaysBridge>,
  'giveawayReveal' | 'saveGiveawayReveal' | 'giveawayQuickState'
> &
  Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'>

export interface GiveawayLookOptions {
  editing: Editing
  widgets: StudioWidgets
  brand: CreatorBrand
}

export interface MountedGiveawayLook {
  /** Stands above the control center's giveaway setup and leads to the other page. */
  createSetupTabs(): StudioCard
}

/** Where a creator chooses how their giveaways look, and how a winner is revealed. */
export function mountGiveawayLook(
  { frame, navigation, settings, status }: Shell,
  bridge: GiveawayLookBridge,
  { editing, widgets, brand }: GiveawayLookOptions,
): MountedGiveawayLook {
  const { overlayOrigin } = settings
  const open = (route: string) => navigation.openSidebarRoute(route)
  // Set once the frame has the page created. `opened` may call it through `?.`, so an opening
  // before that does nothing.
  let workspace: RevealWorkspace | undefined

  async function estimate(): Promise<RevealEstimate | null> {
    const { giveaway, drawSlices } = await bridge.giveawayQuickState()
    // Without a giveaway or a usable count there is no estimate. Zero entries pass and give
    // `entries: 0`; a missing, negative or fractional count gives `null`. `isSafeInteger` doesn't
    // narrow the type, hence the `!` after it.
    if (!giveaway || !Number.isSafeInteger(drawSlices) || drawSlices! < 0) return null
    return { entries: drawSlices!, spinSeconds: giveaway.spinDurationSeconds }
  }

  function createPage(): HTMLElement {
    workspace = createRevealWorkspace({
      // A function rather than a value, because the page outlives a change of creator.
      creator: () => status.creator,
      load: (creator) => bridge.giveawayReveal(creator),
      save: (creator, style) => bridge.saveGiveawayReveal(creator, style),
      preview: createRevealPreview(overlayOrigin, editing),
      estimate,
      openSetup: () => open('giveaways'),
    })
    // The tabs go above everything that the workspace has built, with the reveal marked as the
    // current page.
    workspace.root.prepend(giveawayHomeTabs('reveal', open))
    return workspace.root
  }

  frame.place(createPage, { panel: PANEL, routes: [ROUTE] })
  navigation.provide(
    {
      key: ROUTE,
      label: 'Giveaway reveal',
      area: 'stream',
      description: 'How the stream learns who has won.',
    },
    { panel: PANEL, entry: 'search', feature: 'giveaways', opened: () => void workspace?.show() },
  )
  widgets.provide('wheel', {
    label: 'Giveaway wheel',
    help: 'The draw of a giveaway, in the reveal that you chose, and the names of those who have entered.',
    modules: ['giveaways'],
    shape: 1,
    test: {
      name: 'giveaway wheel',
      // The test draws in the creator's saved reveal, asked for when the sample is needed. With
      // nobody signed in there is none to ask for, and it falls back to `wheel`.
      sample: async () => ({ revealStyle: status.creator ? await bridge.giveawayReveal(status.creator) : 'wheel' }),
    },
    // Built when the inspector is asked for, and its reveal button leads to the page placed above.
    inspector: () => createGiveawayAppearance({ editing, bridge, brand, overlayOrigin, openReveal: () => open(ROUTE) }),
  })
  widgets.provide('entry', {
    label: 'Giveaway entry banner',
    help: 'Tells viewers what to write to enter, for as long as they can.',
    modules: ['giveaways'],
    shape: 6,
    test: { name: 'giveaway entry banner' },
  })
  return {
    // Each call builds a new card of tabs. Its `update` is empty because the tabs show nothing
    // that changes.
    createSetupTabs: () => ({ root: element('div', {}, giveawayHomeTabs('setup', open)), update() {} }),
  }
}
