import { startRunningApp } from '../running-app.ts'
import { middle } from './middle.ts'

const MESSAGES = 8

/** Takes down the silence before every sound of the page. */
function listenIn(): void {
  const silences: number[] = []
  let ended = Number.NaN
  const { play } = HTMLMediaElement.prototype
  const first = { capture: true, once: true }
  HTMLMediaElement.prototype.play = function () {
    this.addEventListener('playing', () => silences.push(performance.now() - ended), first)
    const end = () => {
      ended = performance.now()
    }
    // A sound that comes to its end is paused first.
    this.addEventListener('pause', end, first)
    return play.call(this)
  }
  Object.assign(window, { silences })
}

function allSilences(count: number): number[] | false {
  const { silences } = window as unknown as { silences: number[] }
  return silences.length === count && silences
}

/**
 * The silence between two chat messages that wait for each other, in milliseconds and in the middle: as long as one is
 * heard, the next one can be made ready.
 */
export async function speechGap(): Promise<number> {
  const app = await startRunningApp()
  try {
    const { window } = app
    await app.pair()
    await app.hand({ do: 'set', path: 'profile.chatCooldownSeconds', value: 1 })
    await app.readChats('twitch')
    await window.evaluate(listenIn)
    for (let viewer = 1; viewer <= MESSAGES; viewer += 1) {
      await app.hand({ do: 'chat', platform: 'twitch', name: `Viewer ${viewer}`, text: 'This one takes two seconds.' })
    }
    const all = await window.waitForFunction(allSilences, MESSAGES, { timeout: 60_000 })
    const silences = (await all.jsonValue()) as number[]
    return middle(silences.slice(1))
  } finally {
    await app.close()
  }
}

if (process.argv[1] === import.meta.filename) console.log(await speechGap())
