/*
 * Builds a button for each workspace and hands the chosen one to the caller's change function. A
 * click alone leaves the pressed state as it was; the caller has to answer with setWorkspace.
 */
import { createButton, element, setAttribute } from '../../../page-tools/window/index.ts'

export type Workspace = 'tavrin' | 'broadcast'

export interface WorkspaceSwitcher {
  readonly root: HTMLElement
  setWorkspace(workspace: Workspace): void
}

const choices: readonly [Workspace, string][] = [
  ['tavrin', 'Tavrin'],
  ['broadcast', 'Broadcast Studio'],
]

/** Asks for the other workspace. It shows which one is open only once it is told so. */
export function createWorkspaceSwitcher(id: string, change: (workspace: Workspace) => void): WorkspaceSwitcher {
  const buttons = choices.map(([workspace, text]) =>
    createButton(text, 'quiet', () => change(workspace), { class: 'workspaceChoice' }),
  )
  const setWorkspace = (workspace: Workspace) => {
    // Buttons were made from choices in the same order, so a choice's place is also its button's
    // place.
    for (const [place, [own]] of choices.entries()) {
      setAttribute(buttons[place]!, 'aria-pressed', String(own === workspace))
    }
  }
  // Gives both buttons an aria-pressed value before the caller first reports a workspace.
  setWorkspace('tavrin')
  const root = element('div', { id, class: 'workspaceSwitcher', role: 'group', 'aria-label': 'Workspace' }, ...buttons)
  return { root, setWorkspace }
}
