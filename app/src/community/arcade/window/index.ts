/*
 * Offers the arcade's games to the feature library and refreshes them when the creator changes.
 */
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedFeatureLibrary } from '../../../guide/feature-library/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { arcadeLibrarySearch } from '../arcade-games.ts'
import { type ArcadeLibraryGroup, createArcadeLibraryGroup } from './arcade-library.ts'

/** The arcade's games in the feature library. */
export function mountArcade(
  shell: Shell,
  { tools: { switches } }: Pick<Studio, 'tools'>,
  library: MountedFeatureLibrary,
): void {
  // Empty until the library calls `create`, so a change of creator before that does nothing. A
  // later `create` replaces it, and only the newest group is refreshed.
  let group: ArcadeLibraryGroup | undefined
  library.provideArcade({
    findBy: arcadeLibrarySearch,
    create(leave) {
      group = createArcadeLibraryGroup({ shell, switches, leave })
      return group
    },
  })
  shell.status.draw((_, { creatorChanged }) => {
    if (creatorChanged) void group?.refresh()
  })
}
