/*
 * Looks for a browser by testing candidate paths in a fixed order and taking the first that may be
 * executed. A path from QIV_CHROMIUM is returned untested.
 */
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome', 'microsoft-edge']

/**
 * Built once on loading, from process.env and not from the environment given to findChromium.
 * Platforms without an entry have only the PATH.
 */
const USUAL_PLACES: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ],
  win32: ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA']
    .map((name) => process.env[name])
    .filter((folder) => folder !== undefined)
    .map((folder) => join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe')),
}

function runnable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Where the first of these programs lies that is on the PATH. */
export function programOnPath(environment: NodeJS.ProcessEnv, names: string[]): string | undefined {
  const ending = process.platform === 'win32' ? '.exe' : ''
  // Empty entries are dropped, as joining one with a name would give a path relative to the
  // current folder.
  const folders = (environment.PATH ?? '').split(delimiter).filter(Boolean)
  // Folders count before names: chrome in the first folder wins over chromium in the second.
  return folders.flatMap((folder) => names.map((name) => join(folder, name + ending))).find(runnable)
}

/** `QIV_CHROMIUM`, then the PATH, then the places where installers put it. */
export function findChromium(environment: NodeJS.ProcessEnv): string {
  if (environment.QIV_CHROMIUM) return environment.QIV_CHROMIUM
  const found = programOnPath(environment, NAMES) ?? USUAL_PLACES[process.platform]?.find(runnable)
  if (found) return found
  throw new Error('Chromium was not found. Install it, or set QIV_CHROMIUM to its program file.')
}
