import { element, setClass, show } from '../../page-tools/window/index.ts'
import { createWorkspaceSwitcher, type Workspace } from './navigation/workspace-switcher.ts'
import type { Navigation } from './shell.ts'
import type { StatusView } from './status-view.ts'

const STUDIO = 'broadcast'

export interface StudioShellOptions {
  /** Where the window's header names the app. */
  brandTitle: HTMLElement
  /** Where the sidebar says whose window it is. */
  sidebarBrand: HTMLElement
  /** Stands beside whichever name the header shows. */
  releaseBadge: HTMLElement
  navigation: Pick<Navigation, 'route' | 'openSidebarRoute'>
  status: Pick<StatusView, 'draw'>
}

/**
 * The Broadcast Studio has the window to itself: the sidebar makes room, and the studio's own bar takes the place of the
 * app's name. The open route alone decides, so a link leads in and out as the switch does. What this returns must hear of
 * every route.
 */
export function createStudioShell(options: StudioShellOptions): (route: string) => void {
  const { brandTitle, sidebarBrand, releaseBadge, navigation, status } = options
  /** Whoever leaves the studio is back where they were. */
  let cameFrom = 'command'
  const appTitle = brandTitle.querySelector('h1')!
  const studioTitle = element('h1', { text: 'Broadcast Studio' })
  const inSidebar = createWorkspaceSwitcher('workspaceSwitcher', change)
  const inStudio = createWorkspaceSwitcher('studioWorkspaceSwitcher', change)
  const bar = element('div', { id: 'studioBar' }, studioTitle, inStudio.root)
  sidebarBrand.append(inSidebar.root)
  brandTitle.append(bar)

  function change(workspace: Workspace): void {
    const wanted = workspace === 'broadcast' ? STUDIO : cameFrom
    if (wanted !== navigation.route) navigation.openSidebarRoute(wanted)
  }

  function setStudioShell(enabled: boolean): void {
    setClass(document.body, 'broadcastStudio', enabled)
    show(bar, enabled)
    show(appTitle.parentElement!, !enabled)
    const title = enabled ? studioTitle : appTitle
    title.after(releaseBadge)
    for (const { setWorkspace } of [inSidebar, inStudio]) setWorkspace(enabled ? 'broadcast' : 'tavrin')
  }

  // There is nothing to broadcast before this computer belongs to a creator.
  status.draw(({ paired }) => show(inSidebar.root, paired))
  setStudioShell(false)
  return (route) => {
    if (route !== STUDIO) cameFrom = route
    setStudioShell(route === STUDIO)
  }
}
