import type Electron from 'electron'
import { contentsNews } from '../web/web-contents.ts'
import { BrowserWindow } from './browser-window.ts'
import { copyText, watched } from './on-screen.ts'

let content = ''

/** A clipboard of the app's own. Where a person sits at the screen, what is copied reaches theirs, too. */
export const clipboard = {
  async readText(): Promise<string> {
    return content
  },
  async writeText(text: string): Promise<void> {
    content = text
    const window = BrowserWindow.getFocusedWindow()
    if (window && watched()) await copyText(window.webContents, text)
  },
} satisfies Partial<Electron.Clipboard>

// An embedded page runs where it can't reach the person's clipboard.
contentsNews.on('created', (contents) => {
  contents.on('copied', (text: string) => {
    if (text) clipboard.writeText(text).catch(() => {})
  })
})
