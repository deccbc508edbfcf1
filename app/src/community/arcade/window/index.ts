import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { type ArcadeLibraryGroup, createArcadeLibraryGroup } from './arcade-library.ts'

const ROUTE = 'feature-library'

/** The arcade's games in the feature library. */
export function mountArcade(shell: Shell, { tools: { switches }, panel }: Pick<Studio, 'tools' | 'panel'>): void {
  let group: ArcadeLibraryGroup | undefined
  shell.frame.place(
    () => {
      group = createArcadeLibraryGroup({ shell, switches })
      return group.root
    },
    { panel, routes: [ROUTE], order: 90 },
  )
  shell.navigation.onRoute((route) => route === ROUTE && void group?.refresh())
  shell.status.draw((_, { creatorChanged }) => {
    if (creatorChanged) void group?.refresh()
  })
}
