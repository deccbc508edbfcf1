import type { Core } from '../../../base/core/main/index.ts'

/**
 * What a page of the main window has asked for is forgotten with it. Answers what to call with each request: from then on
 * `left` hears when that page is closed, loaded anew or left.
 */
export function followMainPage(core: Pick<Core, 'usableWindow'>, left: (pageId: number) => unknown): () => void {
  const followed = new WeakSet<object>()
  return () => {
    const page = core.usableWindow()?.webContents
    if (!page || followed.has(page)) return
    followed.add(page)
    const { id } = page
    page.on('destroyed', () => void left(id))
    page.on('did-start-navigation', ({ isMainFrame }) => {
      if (isMainFrame) void left(id)
    })
  }
}
