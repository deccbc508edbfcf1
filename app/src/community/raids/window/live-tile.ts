import type { StreamTool } from '../../../evening/stream-tools/window/index.ts'
import type { RaidTool } from './raid-tool-ui.ts'

/** The raid tool on the Live screen. It follows by itself how its raids stand, and is read when it comes into view. */
export function raidTile(tool: RaidTool, openSettings: () => void): StreamTool<Record<string, never>> {
  return {
    title: 'Raid',
    keywords: ['raid', 'host', 'send viewers'],
    waiting: 'Waiting for the raid status.',
    settings: { label: 'Incoming raids', open: openSettings },
    async load() {
      tool.open()
      return {}
    },
    loads: 'when-shown',
    wide: true,
    create: () => ({ more: [tool.root], draw: () => '', targets: tool.targets }),
  }
}
