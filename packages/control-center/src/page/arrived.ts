import type { SeenStream } from '../ingest/seen-stream.ts'

/** Below this, a meter shows nothing, as in mixers. */
const QUIETEST = -60

const STATES: Record<SeenStream['state'], string> = {
  never: 'Nothing has arrived yet.',
  live: 'Live',
  broken: 'The connection broke. It may come back.',
  ended: 'The stream has ended.',
}

function figuresOf({ width, height, picturesPerSecond, kbps, lostPictures, returns }: SeenStream): string {
  const lost = lostPictures === 0 ? 'no picture lost' : `${lostPictures} pictures lost`
  const back = returns === 0 ? [] : [returns === 1 ? 'connected again once' : `connected again ${returns} times`]
  const rate = `${(kbps / 1000).toFixed(1)} Mbit/s`
  return [`${width} × ${height}`, `${picturesPerSecond} pictures a second`, rate, lost, ...back].join(' · ')
}

function soundMeter(decibels: number | null): HTMLElement {
  const meter = document.createElement('meter')
  const level = decibels ?? QUIETEST
  Object.assign(meter, { min: QUIETEST, max: 0, value: level, title: `Sound: ${level} dB` })
  return meter
}

/** One output's key, and what its stream is like. */
export function arrivedRow(stream: SeenStream): HTMLElement {
  const { key, state, look } = stream
  const words = document.createElement('div')
  const name = document.createElement('code')
  name.textContent = key
  const line = document.createElement('div')
  line.className = 'note'
  line.textContent = state === 'live' ? figuresOf(stream) : STATES[state]
  words.append(name, line)
  const row = document.createElement('li')
  row.append(words)
  if (look) {
    const picture = new Image()
    picture.src = look.picture
    picture.alt = 'The latest whole picture'
    words.append(soundMeter(look.decibels))
    row.append(picture)
  }
  return row
}
