/*
 * Turns the app's menu templates into a tree of items that can be read, chosen by label or offered
 * to a person in a dialog. Items with a known role take label, accelerator and action from a
 * table, and act on the focused window. One application menu is kept for the whole process, and a
 * page's wish for a menu shows those of its entries that have no role.
 */
import type Electron from 'electron'
import type { MenuSight } from '../control-contract.ts'
import { contentsNews, type WebContents } from '../web/web-contents.ts'
import { BrowserWindow } from './browser-window.ts'
import { showBox, watched } from './on-screen.ts'

type Template = Electron.MenuItemConstructorOptions

/** The shell's own commands act on the focused window. */
const ROLES: Record<string, { label: string; accelerator?: string; act(window: BrowserWindow): void }> = {
  undo: { label: 'Undo', accelerator: 'CommandOrControl+Z', act: edit('undo') },
  redo: { label: 'Redo', accelerator: 'Shift+CommandOrControl+Z', act: edit('redo') },
  cut: { label: 'Cut', accelerator: 'CommandOrControl+X', act: edit('cut') },
  copy: { label: 'Copy', accelerator: 'CommandOrControl+C', act: edit('copy') },
  paste: { label: 'Paste', accelerator: 'CommandOrControl+V', act: edit('paste') },
  selectall: { label: 'Select All', accelerator: 'CommandOrControl+A', act: edit('selectAll') },
  reload: { label: 'Reload', accelerator: 'CmdOrCtrl+R', act: ({ webContents }) => webContents.reload() },
  forcereload: {
    label: 'Force Reload',
    accelerator: 'Shift+CmdOrCtrl+R',
    act: ({ webContents }) => webContents.reloadIgnoringCache(),
  },
  resetzoom: { label: 'Actual Size', accelerator: 'CommandOrControl+0', act: zoom(() => 0) },
  zoomin: { label: 'Zoom In', accelerator: 'CommandOrControl+Plus', act: zoom((level) => level + 0.5) },
  zoomout: { label: 'Zoom Out', accelerator: 'CommandOrControl+-', act: zoom((level) => level - 0.5) },
  togglefullscreen: {
    label: 'Toggle Full Screen',
    accelerator: process.platform === 'darwin' ? 'Control+Command+F' : 'F11',
    act: (window) => window.setFullScreen(!window.isFullScreen()),
  },
  minimize: { label: 'Minimize', accelerator: 'CommandOrControl+M', act: (window) => window.minimize() },
  close: { label: 'Close', accelerator: 'CommandOrControl+W', act: (window) => window.close() },
}

/**
 * `edit` and `zoom` must stay function declarations: the table above calls them while the module
 * loads, and a `const` wouldn't be set by then.
 */
function edit(command: string): (window: BrowserWindow) => void {
  return ({ webContents }) => webContents.edit(command)
}

/**
 * Reads the level when the item is chosen, so steps add up: from 1, zooming in sets 1.5. The reset
 * ignores the level it gets.
 */
function zoom(next: (level: number) => number): (window: BrowserWindow) => void {
  return ({ webContents }) => webContents.setZoomLevel(next(webContents.getZoomLevel()))
}

class MenuItem {
  readonly type: string
  readonly role: string
  readonly accelerator: string
  readonly submenu: Menu | undefined
  label: string
  enabled: boolean
  visible: boolean
  checked: boolean
  readonly #click: Template['click']

  constructor(options: Template) {
    const { role = '', submenu, type, enabled = true, visible = true, checked = false, click } = options
    // The table's keys are lower case, so `selectAll` and `selectall` find the same entry. An
    // unknown role finds none, and the item then has only what its template says.
    const standard = ROLES[role.toLowerCase()]
    this.role = role
    this.type = type ?? (submenu ? 'submenu' : 'normal')
    this.label = options.label ?? standard?.label ?? ''
    this.accelerator = options.accelerator ?? standard?.accelerator ?? ''
    // A submenu may be a template, which is built here down to its deepest level, or a finished
    // menu, which is used as it is.
    this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : (submenu as Menu | undefined)
    this.enabled = enabled
    this.visible = visible
    this.checked = checked
    this.#click = click
  }

  choose(): void {
    if (!this.enabled) throw new Error(`"${this.label}" can't be chosen now.`)
    // Switched before the click is reported, so the app's handler reads the new state.
    if (this.type === 'checkbox') this.checked = !this.checked
    const window = BrowserWindow.getFocusedWindow()
    const standard = ROLES[this.role.toLowerCase()]
    // A role needs a window to act on and does nothing without one. The app's own handler below
    // runs either way.
    if (standard && window) standard.act(window)
    this.#click?.(this as unknown as Electron.MenuItem, window as unknown as Electron.BaseWindow, {})
  }
}

/** A menu that is kept as data: a person opens it with F10, a test reads it through the control socket. */
export class Menu {
  static #application: Menu | null = null
  readonly items: MenuItem[]

  constructor(items: MenuItem[]) {
    this.items = items
  }

  static buildFromTemplate(template: Template[]): Menu {
    return new Menu(template.map((entry) => new MenuItem(entry)))
  }

  static setApplicationMenu(menu: Menu | null): void {
    // The hint is printed when a menu is set where there was none, so replacing a menu doesn't
    // repeat it.
    if (menu && !Menu.#application && watched()) console.log('In the window, F10 opens the menu.')
    Menu.#application = menu
  }

  static getApplicationMenu(): Menu | null {
    return Menu.#application
  }

  /**
   * Follows labels down the tree: `['View', 'Zoom In']` looks for "View" here and leaves "Zoom In"
   * to its submenu. The first visible item with the label is taken, and a label that isn't found
   * throws.
   */
  choose([label, ...rest]: string[]): void {
    const item = this.items.find((other) => other.label === label && other.visible)
    if (!item) throw new Error(`The menu has no "${label}".`)
    if (rest.length > 0 && item.submenu) item.submenu.choose(rest)
    else item.choose()
  }

  /** The entries that only the app knows. The others are keys that Chromium's windows have anyway. */
  own(): MenuItem[] {
    // Submenus are flattened into one list in the order of the menu, and their titles don't appear
    // in it. Separators drop out because they have no label.
    return this.items.flatMap((item) => {
      if (item.submenu) return item.submenu.own()
      return item.label && !item.role && item.visible && item.enabled ? [item] : []
    })
  }

  /**
   * Hidden and disabled items are included. An item without a submenu gets an empty list, so each
   * entry has the same shape.
   */
  look(): MenuSight[] {
    return this.items.map(({ label, role, accelerator, submenu }) => {
      return { label, role, accelerator, submenu: submenu?.look() ?? [] }
    })
  }
}

async function showMenu(contents: WebContents): Promise<void> {
  const items = Menu.getApplicationMenu()?.own() ?? []
  const buttons = [...items.map(({ label }) => label), 'Close']
  // "Close" stands behind the items, so its index equals their number. With two items the buttons
  // are 0, 1 and 2, and dismissing gives 2.
  const { button } = await showBox(contents, {
    title: 'Menu',
    message: '',
    detail: '',
    buttons,
    cancelId: items.length,
  })
  // "Close" has no item at its index, so nothing is chosen.
  items[button]?.choose()
}

// Listens on each page as it is created, so that the menu opens in the page where it was wished
// for.
contentsNews.on('created', (contents) => {
  contents.on('menu-wished', () => {
    if (watched()) showMenu(contents).catch(() => {})
  })
})
