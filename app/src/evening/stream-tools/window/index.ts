import './stream-tools.css'
import type { coreBridge } from '../../../base/core/bridge.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { ModuleId } from '../../../base/core/service-contract.ts'
import { isSwitchedOff } from '../../../base/feature-switches/widget-modules.ts'
import { openFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { pageInFront } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../live-screen/window/index.ts'
import { QuickTools } from './quick-tools.ts'
import { type StreamTool, type StreamToolId, streamToolIds, type ToolDesk } from './stream-tool.ts'
import { StreamToolsSection } from './stream-tools.ts'

export type { Done, StreamTool, StreamToolId, ToolBody, ToolDesk, ToolPanel, ToolPlace } from './stream-tool.ts'

export interface StreamTools {
  /** Brings a tool's tile. Answers what takes in how the tool stands, or asks anew, whenever the main process tells. */
  provide<State>(id: StreamToolId, tool: StreamTool<State>): Pick<ToolDesk<State>, 'take' | 'load'>
  /** Leads to a tool's tile on the Live screen. */
  open(id: StreamToolId): void
  /** Opens the tool's whole panel in a window of its own. Answers whether it has one. */
  openWindow(id: StreamToolId): boolean
  /** Whether the feature has a tool, by which the search finds it even while it is switched off. */
  serves(feature: ModuleId): boolean
}

/** The tools of the evening, each run from one tile of the Live screen. */
export function mountStreamTools(
  shell: Shell,
  bridge: Pick<BridgeOf<typeof coreBridge>, 'bringForward'>,
  live: Pick<LiveScreen, 'view' | 'place' | 'viewChanged' | 'openTools'>,
): StreamTools {
  const { status, navigation, frame } = shell
  const tools = new Map<StreamToolId, StreamTool<never>>()
  const isOn = ({ module }: Pick<StreamTool<never>, 'module'>) =>
    !module || !isSwitchedOff(status.current?.widgetModules ?? [], module)
  const section = new StreamToolsSection({
    creator: () => status.creator,
    isOn,
    openSettings(id) {
      const { panel, settings } = tools.get(id)!
      // The pages of the full app can't be seen beside a game, but a small window can.
      if (!settings.open || (live.view === 'compact' && panel)) windows.open(id)
      else settings.open()
    },
    openWindow: (id) => windows.open(id),
  })
  const windows = new QuickTools({
    creator: () => status.creator,
    panels: () => [...tools].flatMap(([id, { panel }]) => (panel ? [[id, panel] as const] : [])),
    announce: frame.announce,
  })

  function open(id: StreamToolId): void {
    const tool = tools.get(id)
    if (tool?.module && !isOn(tool)) {
      openFeatureSwitch(shell, tool.module)
      return
    }
    live.openTools()
    section.reveal(id)
  }

  live.place('tools', section.root)
  live.viewChanged.add((view) => {
    section.setDensity(view === 'compact' ? 'compact' : 'full')
    section.setActive(view !== undefined)
  })
  // A page that a tool's own window opens would stay behind it.
  navigation.onRoute(() => {
    if (pageInFront() !== document) bridge.bringForward()
  })
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) windows.closeAll()
    section.refresh()
  })
  navigation.provideControls(() =>
    streamToolIds.flatMap((id) => {
      const tool = tools.get(id)
      if (!tool) return []
      return {
        id: `tool-${id}`,
        label: tool.title,
        keywords: [...tool.keywords],
        description: 'Its buttons stand on the Live screen.',
        route: 'live',
        state: isOn(tool) ? 'ready' : 'disabled',
        open: () => open(id),
      }
    }),
  )

  return {
    provide(id, tool) {
      tools.set(id, tool as StreamTool<never>)
      return section.provide(id, tool).desk
    },
    open,
    openWindow(id) {
      windows.open(id)
      return tools.get(id)?.panel !== undefined
    },
    serves: (feature) => [...tools.values()].some(({ module }) => module === feature),
  }
}
