/*
 * Keeps the web contents that now exist by id, adding them on the news of their creation and
 * dropping them once destroyed, and answers lookups from that.
 */
import type Electron from 'electron'
import { contentsNews, type WebContents } from './web-contents.ts'

const all = new Map<number, WebContents>()

contentsNews.on('created', (contents) => {
  all.set(contents.id, contents)
  contents.once('destroyed', () => all.delete(contents.id))
})

export const webContents = {
  getAllWebContents: () => [...all.values()],
  fromId: (id: number) => all.get(id),
  /** Whose page a frame belongs to. */
  fromFrame: ({ top }: Electron.WebFrameMain) =>
    [...all.values()].find(({ mainFrame }) => (mainFrame as unknown) === top),
}
