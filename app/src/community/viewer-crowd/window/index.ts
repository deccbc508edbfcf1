/*
 * Puts the page of the crowd together: four cards around one shared desk, which reads and changes
 * the crowd through the bridge. Opening the route loads the desk, and the card of who is on stage
 * has it loaded again while that card is visible. News of another creator comes from the status
 * and is passed on to the desk. The overlay widget offered here links back to this page.
 */
import './viewer-crowd.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { createPageSwitch } from '../../../base/feature-switches/window/index.ts'
import { CreatorDesk, whileVisible } from '../../../base/page-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { linkInspector, type StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { CrowdOrder, CrowdSnapshot, viewerCrowdBridge } from '../bridge.ts'
import { createCrowdCard } from './crowd-card.ts'
import { createLooksCard } from './looks-card.ts'
import { createSampleCard } from './sample-card.ts'
import { createSettingsCard } from './settings-card.ts'

export interface ViewerCrowdOptions {
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'createPlace'>
  widgets: StudioWidgets
}

const PANEL = 'viewerTavrinsPanel'
const ROUTE = 'widget-tavrins'
const FRESH = 3000

/** The page of the viewers' crowd. */
export function mountViewerCrowd(
  bridge: BridgeOf<typeof viewerCrowdBridge>,
  { studio, editor, widgets }: ViewerCrowdOptions,
): void {
  const { shell, switches } = studio.tools
  const { frame, navigation, status } = shell
  const desk = new CreatorDesk<CrowdSnapshot, CrowdOrder>({
    // A function and not a value, so that the desk sees the creator of the moment and not the one
    // at mounting.
    creator: () => status.creator,
    load: (creatorId) => bridge.viewerTavrinsStatus(creatorId),
    // The order's fields lie flat beside the creator: clearing sends `creatorId` and `action:
    // 'clear'`.
    act: (creatorId, order) => bridge.viewerTavrinsAction({ creatorId, ...order }),
    notLoaded: 'Could not load settings. Refresh to try again; saved settings are kept.',
    notDone: 'Could not confirm the change. Refresh before trying again.',
  })
  // Does nothing until the card below exists and puts its own function here. That way the route
  // can be opened in any order.
  let follow = () => {}

  widgets.provide('tavrins', {
    label: 'Viewer Tavrins',
    help: 'Everybody who chats walks about here.',
    modules: ['tavrins'],
    inspector: linkInspector('Set up your crowd', () => navigation.openSidebarRoute(ROUTE)),
  })
  navigation.provide(ROUTE, {
    panel: PANEL,
    feature: 'tavrins',
    // `follow` is looked up at each opening, so the later assignment counts, although the route is
    // provided before it.
    opened() {
      void desk.load()
      follow()
    },
  })

  // The cards share panel and route and differ in `order` alone, which leaves gaps for others.
  const place = (make: () => HTMLElement, order: number) => frame.place(make, { panel: PANEL, routes: [ROUTE], order })
  place(() => {
    const availability = createPageSwitch(shell, switches, 'tavrins')
    const shown = editor.createPlace('tavrins', 'Viewers see themselves on your open project.')
    return createSampleCard(desk, [availability.root, shown])
  }, 10)
  place(() => {
    const card = createCrowdCard(desk)
    // Can't be set up earlier, since `whileVisible` needs the card itself.
    follow = whileVisible(card, FRESH, () => desk.load())
    return card
  }, 20)
  place(() => createSettingsCard(desk), 30)
  place(() => createLooksCard(desk, bridge), 40)
  // Other changes of the status are passed over. Without this call nothing here would tell the
  // desk that its crowd is now somebody else's.
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) desk.creatorChanged()
  })
}
