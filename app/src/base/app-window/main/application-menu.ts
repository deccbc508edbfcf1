import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { MenuItemConstructorOptions } from 'electron'
import type { Core } from '../../core/main/index.ts'
import { HOSTED_PAGES } from '../../core/service-contract.ts'

/** What the menu asks of the updates. */
export interface UpdateActions {
  /** Tells every outcome itself. */
  checkForUpdates(): Promise<void>
  returnToStable(): Promise<unknown>
}

export function installApplicationMenu(core: Core, updates: UpdateActions): void {
  const { app, Menu } = core.desktop
  const separator: MenuItemConstructorOptions = { type: 'separator' }
  const quit = async () => {
    if (!(await core.quit.mayLeave())) return
    core.quit.announce()
    app.quit()
  }
  const menus: MenuItemConstructorOptions[] = [
    { label: 'File', submenu: [{ role: 'close' }, separator, { label: 'Quit QIV Tavrin', click: quit }] },
    {
      label: 'Edit',
      submenu: [
        { role: 'undo' },
        { role: 'redo' },
        separator,
        { role: 'cut' },
        { role: 'copy' },
        { role: 'paste' },
        { role: 'selectAll' },
      ],
    },
    {
      label: 'View',
      submenu: [
        { role: 'reload' },
        { role: 'forceReload' },
        separator,
        { role: 'resetZoom' },
        { role: 'zoomIn' },
        { role: 'zoomOut' },
        separator,
        { role: 'togglefullscreen' },
      ],
    },
    { label: 'Window', submenu: [{ role: 'minimize' }, { role: 'close' }] },
    {
      label: 'Help',
      submenu: [
        { label: 'Check for Updates…', click: () => void updates.checkForUpdates() },
        { label: 'Return to Stable…', click: () => void returnToStable(core, updates) },
        {
          label: 'QIV Discord',
          click: () => void core.openInBrowser(core.apiBase + HOSTED_PAGES.community).catch(() => false),
        },
        separator,
        { label: 'About QIV Tavrin & Legal…', click: () => void showAbout(core) },
      ],
    },
  ]
  Menu.setApplicationMenu(Menu.buildFromTemplate(menus))
}

async function returnToStable(core: Core, updates: UpdateActions): Promise<void> {
  try {
    await updates.returnToStable()
  } catch (error) {
    await core.showDialog({
      type: 'error',
      title: 'Return to Stable',
      message: 'Could not prepare the stable release.',
      detail: (error instanceof Error && error.message) || 'Try again later.',
    })
  }
}

const ABOUT = `Your personal streaming assistant.
By Orvale.

QIV Tavrin and its artwork belong to Orvale. What you make with it stays yours.

Parts of QIV Tavrin are the work of others and are used under their own licences.

Your account, the hosted pages and the connections to your platforms are services of QIV. Their terms apply to them.`

async function showAbout(core: Core): Promise<void> {
  const { installedReleaseChannel } = core.status.status()
  const pressed = await core.showDialog({
    type: 'info',
    title: 'About QIV Tavrin',
    message: `QIV Tavrin ${core.host.version}${installedReleaseChannel === 'beta' ? ' · Beta' : ''}`,
    detail: ABOUT,
    buttons: ['Close', 'Terms & Ownership', 'Software License'],
    cancelId: 0,
  })
  if (pressed === 1) await openTerms(core)
  if (pressed === 2) await showLicence(core)
}

async function openTerms(core: Core): Promise<void> {
  const opened = await core.openInBrowser(core.apiBase + HOSTED_PAGES.terms).catch(() => false)
  if (opened) return
  await core.showDialog({
    type: 'error',
    title: 'Terms & Ownership',
    message: 'Your browser could not open the terms. Check that a browser is installed, then try again.',
  })
}

async function showLicence(core: Core): Promise<void> {
  const licence = await readFile(join(core.host.folders.app, 'LICENSE.txt'), 'utf8').catch(() => '')
  if (licence) {
    await core.showDialog({
      type: 'info',
      title: 'QIV Tavrin Software License',
      message: 'Software license',
      detail: licence,
      buttons: ['Close'],
    })
    return
  }
  await core.showDialog({
    type: 'error',
    title: 'QIV Tavrin Software License',
    message: 'The license file is missing. Install QIV Tavrin again to restore it.',
  })
}
