import type { Frame, Page } from 'playwright-core'
import { startRunningApp } from '../running-app.ts'
import { middle } from './middle.ts'

const EDITS = 21
/** A frame that comes late is followed by one at once, so only several tell how long one takes. */
const FRAMES = 10

/** Both pages read the same clock. */
const now = 'performance.timeOrigin + performance.now()'

/** Notes when the frame begins that draws the next change of the chat's look. */
const watch = `new Promise((drawn) => {
  const observer = new MutationObserver(() => {
    observer.disconnect()
    requestAnimationFrame(() => drawn(${now}))
  })
  observer.observe(document.querySelector('[data-widget="chat"]'), { attributeFilter: ['class'] })
})`

/** Changes the theme, and answers when, and how long a frame of the window takes meanwhile. */
const edit = (theme: string) => `new Promise((done) => {
  const at = ${now}
  const begun = []
  requestAnimationFrame(function next(time) {
    if (begun.push(time) <= ${FRAMES}) requestAnimationFrame(next)
    else done({ at, frame: (time - begun[0]) / ${FRAMES} })
  })
  document.querySelector('input[name="studioOverlayTheme"][value="${theme}"]').click()
})`

async function editOnce(window: Page, preview: Frame, theme: string): Promise<{ frame: number; shown: number }> {
  const drawn = preview.evaluate(watch) as Promise<number>
  // The page answers in turn, so by now it watches.
  await preview.evaluate('0')
  const { at, frame } = (await window.evaluate(edit(theme))) as { at: number; frame: number }
  return { frame, shown: (await drawn) - at }
}

/** From an edit to the frame of the preview that draws it, in frames of the window. */
export async function previewEdit(): Promise<number> {
  const app = await startRunningApp()
  try {
    await app.pair()
    const { window } = app
    await app.openPage('overlay-widgets')
    await window.locator('#overlayStudioPanel').getByText('Project preview ready').waitFor()
    const preview = window.frames().find((frame) => frame.url().includes('/browser/foreground/'))!
    const delays: { frame: number; shown: number }[] = []
    for (let number = 0; number < EDITS; number += 1)
      delays.push(await editOnce(window, preview, number % 2 === 0 ? 'neon' : 'glass'))
    return middle(delays.map(({ shown }) => shown)) / middle(delays.map(({ frame }) => frame))
  } finally {
    await app.close()
  }
}

if (process.argv[1] === import.meta.filename) console.log((await previewEdit()).toFixed(2))
