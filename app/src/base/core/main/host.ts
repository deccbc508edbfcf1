import { release } from 'node:os'
import { join } from 'node:path'
import type { Desktop } from './desktop.ts'

/**
 * What the app runs on. Features ask this and never the system itself, so that a test can be any computer. What the app
 * saves lies in `profile.userData`.
 */
export interface Host {
  /** Installed, and not started from a checkout. */
  packaged: boolean
  system: NodeJS.Platform
  /** The system's own number, such as "10.0.26100". */
  release: string
  /** The app's. */
  version: string
  folders: {
    /** The built app: its pages, scripts and assets. */
    app: string
    /** What lies beside the app because other programs must find it as files: helpers, an encoder. */
    resources: string
    videos: string
    temp: string
  }
}

export function thisHost({ app }: Pick<Desktop, 'app'>, appFolder: string): Host {
  return {
    packaged: app.isPackaged,
    system: process.platform,
    release: release(),
    version: app.getVersion(),
    folders: {
      app: appFolder,
      resources: app.isPackaged ? process.resourcesPath : join(appFolder, '..', 'native', 'windows'),
      // A system without such a folder refuses to name it.
      get videos() {
        return app.getPath('videos')
      },
      temp: app.getPath('temp'),
    },
  }
}

/** One of our own helpers for Windows (`scripts/build-native.ts`). */
export function helperProgram({ folders }: Host, name: string): string {
  return join(folders.resources, 'programs', `${name}.exe`)
}
