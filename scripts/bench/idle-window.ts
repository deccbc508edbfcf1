import { startRunningApp } from '../running-app.ts'
import { recordPages } from './page-work.ts'

/** By then, what was said of the start has been read and is gone. */
const SETTLE = 15_000
const SECONDS = 10

interface IdleWindowFigures {
  /** How often in a second the window is drawn anew: beside a game, each time counts. */
  drawn: number
  /** How often its page was laid out in all. */
  layouts: number
}

/** What Home does on a second screen while three chats are read and nobody writes. */
export async function idleWindow(): Promise<IdleWindowFigures> {
  const app = await startRunningApp()
  try {
    await app.pair()
    await app.readChats('twitch', 'kick', 'youtube')
    await app.openPage('command')
    await app.window.waitForTimeout(SETTLE)
    const eventsUntilNow = await recordPages(
      app.browser,
      'devtools.timeline',
      'disabled-by-default-devtools.timeline.frame',
    )
    await app.window.waitForTimeout(SECONDS * 1000)
    const events = await eventsUntilNow()
    const count = (wanted: string) => events.filter(({ name }) => name === wanted).length
    return { drawn: count('DrawFrame') / SECONDS, layouts: count('Layout') }
  } finally {
    await app.close()
  }
}

if (process.argv[1] === import.meta.filename) console.log(await idleWindow())
