/*
 * Answers lookups of folders by name from a table that is filled with the platform's defaults at
 * load and shared by all importers. A folder that is set later takes the place of its default.
 * There is no default for userData, so asking for it, or for a folder derived from it, throws
 * until one is set.
 */
import { homedir, tmpdir } from 'node:os'
import { isAbsolute, join } from 'node:path'

const home = homedir()
const inHome = (folder: string) => join(home, folder)

function appData(): string {
  if (process.platform === 'win32') return process.env.APPDATA ?? inHome('AppData/Roaming')
  if (process.platform === 'darwin') return inHome('Library/Application Support')
  return process.env.XDG_CONFIG_HOME ?? inHome('.config')
}

/** The folders that `app.getPath` knows. */
class Paths {
  readonly #folders = new Map<string, string>([
    ['home', home],
    ['appData', appData()],
    ['temp', tmpdir()],
    ['exe', process.execPath],
    ['module', process.execPath],
    ['desktop', inHome('Desktop')],
    ['documents', inHome('Documents')],
    ['downloads', inHome('Downloads')],
    ['music', inHome('Music')],
    ['pictures', inHome('Pictures')],
    ['videos', inHome(process.platform === 'darwin' ? 'Movies' : 'Videos')],
  ])

  get(name: string): string {
    const folder = this.#folders.get(name)
    if (folder) return folder
    // Derived at each call, so both follow a later change: with userData at /a, logs is /a/logs.
    if (name === 'sessionData') return this.get('userData')
    if (name === 'logs') return join(this.get('userData'), 'logs')
    throw new Error(`Failed to get '${name}' path`)
  }

  set(name: string, folder: string): void {
    if (!isAbsolute(folder)) throw new Error('Path must be absolute')
    this.#folders.set(name, folder)
  }
}

export const paths = new Paths()
