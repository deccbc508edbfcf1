import type { Listeners } from '../../../base/core/listeners.ts'
import type { FeatureSwitches } from '../../../base/feature-switches/window/index.ts'
import {
  createButton,
  createEmptyState,
  createLoadingState,
  createTroubleState,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OnStream, StudioWidgets } from '../../overlay-widgets/window/index.ts'
import type { ReplaceDesign } from './replace-design.ts'

/** What the studio's pages are made with. */
export interface StudioTools {
  shell: Shell
  editing: Editing
  widgets: StudioWidgets
  switches: FeatureSwitches
  onStream: OnStream
  /** Somebody wants to add a widget that the feature library shows. */
  libraryAsked: Listeners
  replaceDesign: ReplaceDesign
}

/** A part of a page that shows the projects as they are being edited. */
export interface StudioCard {
  readonly root: HTMLElement
  /** Runs with every change while the part is on screen. */
  update(): void
}

function together(arrangement: string, cards: readonly StudioCard[]): StudioCard {
  return {
    root: element('div', { class: arrangement }, ...cards.map(({ root }) => root)),
    update() {
      for (const card of cards) card.update()
    },
  }
}

export const sideBySide = (...cards: readonly StudioCard[]) => together('cardRow', cards)
export const stacked = (...cards: readonly StudioCard[]) => together('cardStack', cards)

/** Projects belong to a creator, and may be changed once they have loaded. */
export function projectsOpen({ shell, editing }: Pick<StudioTools, 'shell' | 'editing'>): boolean {
  return editing.ready && shell.status.creator !== '' && editing.creator === shell.status.creator
}

/** What stands where only a creator has something. */
export function createConnectFirst(
  { navigation }: Pick<Shell, 'navigation'>,
  title: string,
  help: string,
): HTMLElement {
  const connect = createButton('Open Connection Center', 'primary', () => navigation.openSidebarRoute('connections'))
  return createEmptyState(title, help, connect)
}

const gateTexts = {
  unpaired: 'Connect this computer to change project settings. Private samples remain available.',
  loading: 'Loading your projects…',
  /** Before the reason. */
  failed: 'Could not load this project. ',
}

/** Stands in place of a page's cards until there are projects to show. */
export function createProjectsGate(
  tools: Pick<StudioTools, 'shell' | 'editing'>,
  texts: typeof gateTexts = gateTexts,
): StudioCard {
  const { shell, editing } = tools
  const unpaired = createConnectFirst(shell, 'Your overlays will be here', texts.unpaired)
  const loading = createLoadingState(texts.loading, 5)
  const retry = createButton('Retry loading project', 'primary', () => void editing.load())
  const trouble = createTroubleState('', retry)
  const root = element('section', { class: 'card studioGate' }, unpaired, loading, trouble.root)
  return {
    root,
    update() {
      const paired = shell.status.creator !== ''
      const failed = paired && editing.state.loadFailed
      show(root, !projectsOpen(tools))
      show(unpaired, !paired)
      show(trouble.root, failed)
      show(loading, paired && !failed)
      if (failed) trouble.say(texts.failed + editing.words)
    },
  }
}
