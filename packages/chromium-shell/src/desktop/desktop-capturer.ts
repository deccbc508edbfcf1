/*
 * Lists what the app could capture, in the form Electron gives it: the screens first, then the
 * app's visible windows, each group only if its type was asked for. Windows get their page's title
 * and a picture of it, while screens have an empty thumbnail.
 */
import type Electron from 'electron'
import { NativeImage } from '../native-image.ts'
import { windows } from './browser-window.ts'
import { screen } from './screen.ts'

type Source = Omit<Electron.DesktopCapturerSource, 'thumbnail'> & { thumbnail: NativeImage }

const nothing = new NativeImage(undefined)

/** Chromium tells nobody of other programs' windows, so the app sees its screens and its own windows. */
export const desktopCapturer = {
  async getSources({ types, thumbnailSize }: Electron.SourcesOptions): Promise<Source[]> {
    // A width or height of 0 says that no thumbnails are wanted, which saves taking a picture of
    // each window. Without any size, pictures are taken.
    const pictured = thumbnailSize?.width !== 0 && thumbnailSize?.height !== 0
    const screens = screen.getAllDisplays().map(({ id }, index, { length }) => ({
      id: `screen:${id}:0`,
      name: length > 1 ? `Screen ${index + 1}` : 'Entire screen',
      display_id: String(id),
      thumbnail: nothing,
      appIcon: null as unknown as Electron.NativeImage,
    }))
    const shown = windows
      .filter((window) => window.isVisible())
      .map(async ({ id, webContents }) => ({
        id: `window:${id}:0`,
        name: String((await webContents.runBeside('document.title', true)).result.value),
        display_id: '',
        thumbnail: pictured ? new NativeImage(await webContents.picture()) : nothing,
        appIcon: null as unknown as Electron.NativeImage,
      }))
    return [...(types.includes('screen') ? screens : []), ...(types.includes('window') ? await Promise.all(shown) : [])]
  },
}
