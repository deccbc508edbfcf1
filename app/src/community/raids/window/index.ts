/*
 * Connects the raid features to the window: the tool for raiding others goes to the Live screen,
 * and the incoming raid settings get a panel and a sidebar route. Both read the creator from the
 * shell's status, whose draw callback resets the tool and refreshes the settings. Only recordKick
 * is handed back to the caller.
 */
import './raids.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { pageStorage } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Connections } from '../../../guide/connections/window/index.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import type { raidsBridge } from '../bridge.ts'
import { IncomingRaids } from './incoming-raids.ts'
import { raidTile } from './live-tile.ts'
import { createRaidTool, type RaidTool } from './raid-tool-ui.ts'

export type { RaidTool } from './raid-tool-ui.ts'

export interface RaidsOptions {
  tools: Pick<StreamTools, 'provide'>
  connections: Pick<Connections, 'openConnectionControl'>
  alerts: Pick<MountedAlerts, 'unseen'>
}

const PANEL = 'raidsPanel'
const ROUTE = 'incoming-raids'

/** Raids on other channels, from the Live screen, and what happens when this one is raided. */
export function mountRaids(
  { frame, navigation, status }: Shell,
  bridge: BridgeOf<typeof raidsBridge>,
  { tools, connections, alerts }: RaidsOptions,
): Pick<RaidTool, 'recordKick'> {
  // A function, so that each request and check sees the current creator, not the one at mounting.
  const creator = () => status.creator
  const tool = createRaidTool({
    creator,
    request: (input) => bridge.raidRequest(creator(), input),
    storage: pageStorage(),
    openConnection: connections.openConnectionControl,
  })
  tools.provide(
    'raid',
    raidTile(tool, () => navigation.openSidebarRoute(ROUTE)),
  )

  // Set when the frame runs the builder below; until then the optional calls do nothing.
  let incoming: IncomingRaids | undefined
  frame.place(
    () => {
      incoming = new IncomingRaids({ bridge, creator, connected: () => status.connected, unseen: alerts.unseen })
      return incoming.root
    },
    { panel: PANEL, routes: [ROUTE] },
  )
  navigation.provide(
    {
      key: ROUTE,
      label: 'Incoming Raids',
      area: 'stream',
      parent: 'alert-studio',
      description: 'How your chat welcomes a channel that raids you.',
    },
    { panel: PANEL, opened: () => void incoming?.load() },
  )
  // The tool is reset at each status draw, which keeps typed text while the creator is the same.
  // Settings are fetched again only for a new creator whose route is open; otherwise a redraw is
  // enough, and opening the route loads them.
  status.draw((_, { creatorChanged }) => {
    tool.reset()
    if (creatorChanged && navigation.route === ROUTE) void incoming?.load()
    else incoming?.draw()
  })
  return tool
}
