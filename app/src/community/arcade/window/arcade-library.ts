/*
 * Builds the library card that lists the arcade's games, each with its switch, and reports whether
 * the creator's choices could be read. The card and its controls are made once; after that
 * `refresh` only changes what those elements show. The buttons made here that open another page go
 * through `leave`, so whatever the card stands in is closed first.
 */
import './arcade-library.css'
import { createWidgetModuleControl, type FeatureSwitches } from '../../../base/feature-switches/window/index.ts'
import { createButton, createCard, createStatusLine, element, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { type ArcadeGameEntry, arcadeLibraryGames } from '../arcade-games.ts'

const texts = {
  unpaired: 'Connect this computer to choose Arcade games. Private samples remain available.',
  loading: 'Checking your Arcade games…',
  failed: 'Could not load Arcade games. Your saved choices have not changed.',
}

export interface ArcadeLibraryOptions {
  shell: Pick<Shell, 'frame' | 'navigation'>
  switches: FeatureSwitches
  /** Closes what the games stand in before anything else opens. */
  leave(action: () => void): void
}

export interface ArcadeLibraryGroup {
  readonly root: HTMLElement
  refresh(): Promise<void>
}

/** The games that viewers can play, each with its switch. */
export function createArcadeLibraryGroup({ shell, switches, leave }: ArcadeLibraryOptions): ArcadeLibraryGroup {
  const { frame, navigation } = shell
  const status = createStatusLine()
  const retry = createButton('Try again', 'secondary', () => void refresh(), { hidden: true })
  // Makes a click handler; nothing is left or opened until it runs.
  const open = (route: string) => () => leave(() => navigation.openSidebarRoute(route))
  const connect = createButton('Connect this computer', 'secondary', open('connections'), { hidden: true })
  // Kept in the order of `arcadeLibraryGames`, because `createGame` finds its control by index.
  const controls = arcadeLibraryGames.map(({ moduleId }) =>
    createWidgetModuleControl(moduleId, { switches, confirmInApp: frame.confirmInApp, connect: open('connections') }),
  )
  // Counts the refreshes, so that each can tell after its wait whether a newer one has begun.
  let asked = 0

  // `place` is the index that `map` hands over, and must match the one in `controls`.
  function createGame({ label, playable, description, commands, sample }: ArcadeGameEntry, place: number): HTMLElement {
    const head = element('strong', { text: label })
    return element(
      'li',
      { class: 'arcadeGame' },
      element(
        'div',
        { class: 'arcadeGameHead' },
        head,
        playable ? undefined : element('span', { class: 'badge', 'data-state': 'coming-soon', text: 'Coming soon' }),
      ),
      element('p', { text: description }),
      element('p', { class: 'help', text: commands }),
      element('p', { class: 'caption', text: sample }),
      controls[place]!.root,
      playable
        ? element('div', {}, createButton('Set up Pegfall', 'secondary', open('widget-points-games')))
        : undefined,
    )
  }

  // A failed read ends here as a message and a retry button, so callers may drop the promise.
  async function refresh(): Promise<void> {
    asked += 1
    const number = asked
    const { creator } = switches
    // With refreshes 1 and 2 under way, 1 finds `asked` at 2 and leaves the status to 2. The same
    // holds when another creator was connected during the read.
    const isCurrent = () => number === asked && creator === switches.creator
    show(retry, false)
    show(connect, creator === '')
    // Done before the read is awaited, and also when no creator is connected and the function ends
    // early.
    for (const control of controls) control.refresh()
    if (!creator) return status.say(texts.unpaired)
    status.say(texts.loading)
    try {
      await switches.read()
      if (isCurrent()) status.say('')
    } catch {
      // A late failure must not cover the message of a newer refresh.
      if (!isCurrent()) return
      status.say(texts.failed, 'bad')
      show(retry, true)
    }
  }

  return {
    root: createCard(
      {
        title: 'QIV Arcade',
        help: 'Games that your viewers play from chat. Switching one on starts nothing by itself.',
      },
      status.root,
      element('div', { class: 'actions' }, retry, connect),
      element('ul', { class: 'arcadeGames' }, ...arcadeLibraryGames.map(createGame)),
    ),
    refresh,
  }
}
