import type { ModuleId } from '../../base/core/service-contract.ts'

export interface ArcadeGameEntry {
  gameId: string
  /** The game's own switch. */
  moduleId: ModuleId
  label: string
  playable: boolean
  description: string
  commands: string
  sample: string
}

/** The games that the control center runs for viewers, in the order in which they are listed. */
export const arcadeLibraryGames = [
  {
    gameId: 'pointdrop',
    moduleId: 'pointgames',
    label: 'Pegfall',
    playable: true,
    description: 'Viewers drop a ball for points from chat, plus the bonus wheel. Free to enter.',
    commands: 'Your saved Pegfall and wheel commands (defaults !drop and !spin).',
    sample: 'Private sample · illustrative: Sam typed !drop · landed on 50 points · free entry',
  },
  {
    gameId: 'crowdrace',
    moduleId: 'crowdrace',
    label: 'Crowd Race',
    playable: false,
    description:
      'Viewers race their robots across the Arcade stage. Every racer has the same chance, and entry is free.',
    commands: 'Planned command: !race to enter, !cheer to cheer. Not playable yet.',
    sample: 'Private sample · illustrative: 8 racers · Ada finishes first · free entry',
  },
] as const satisfies readonly ArcadeGameEntry[]

export const arcadeLibrarySearch = 'qiv arcade games points drop bonus wheel crowd race robots chat game'

/** The switch of a game; nothing for one that this release doesn't know. */
export function gameModule(gameId: unknown): ModuleId | undefined {
  return arcadeLibraryGames.find((game) => game.gameId === gameId)?.moduleId
}
