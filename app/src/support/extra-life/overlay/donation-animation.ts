import './donation-animation.css'
import { element } from '@qiv/events/element'
import { type ExtraLifeMediaId, extraLifeClip } from '../extra-life-media.ts'

const LONGEST_LINE = 240
/** The artwork comes and goes; its lines stand only while it is whole. */
const ENTERS = 0.75
const LEAVES = 0.65
/** What the clip says itself. */
const replaced = ['platform', 'title', 'message', 'channel', 'channelLink']

export interface DonationAnimation {
  id?: ExtraLifeMediaId | (string & {})
  /** "Nova donated $25.00" */
  title: string
  message: string
}

/** A line in letters that shrink with its length, in percent of the artwork's width. */
function createLine(name: 'donor' | 'thanks', words: string): HTMLElement {
  const said = words.slice(0, LONGEST_LINE)
  const line = element('p', { class: `extraLifeLine ${name}`, dir: 'auto', text: said })
  const letters = Math.max(1, said.length)
  const share = name === 'donor' ? Math.min(4, 260 / letters) : Math.min(2.2, 155 / letters)
  line.style.setProperty('--share', String(share))
  return line
}

/**
 * Lays a donation's clip out on an alert's card, with the donor and the thanks in its artwork. Nothing for any other clip.
 * The answer puts the card back as it was; the video stays the caller's.
 */
export function presentExtraLifeAnimation(
  host: HTMLElement,
  video: HTMLVideoElement,
  { id, title, message }: DonationAnimation,
): (() => void) | undefined {
  if (extraLifeClip(id)?.kind !== 'donation') return undefined
  const isInside = id !== 'wings'
  const covered = [...host.querySelectorAll<HTMLElement>(replaced.map((name) => `#${name}`).join())].map((line) => ({
    line,
    display: line.style.display,
  }))
  for (const { line } of covered) line.style.display = 'none'

  const lines = [createLine('donor', title), createLine('thanks', message)]
  const box = element('div', { class: 'extraLifeClip', 'data-lines': isInside ? 'inside' : 'below' }, video)
  box.dataset.extraLifeAnimation = id
  host.prepend(box)
  const size = new ResizeObserver(() => {
    box.style.fontSize = `${box.clientWidth / 100}px`
  })
  size.observe(box)
  if (isInside) box.append(...lines)
  else host.append(...lines)

  function isWhole(): boolean {
    if (video.ended) return false
    const { currentTime, duration } = video
    return !isInside || (Number.isFinite(duration) && currentTime >= ENTERS && currentTime < duration - LEAVES)
  }
  function follow(): void {
    for (const line of lines) line.hidden = !isWhole()
  }
  const events = ['timeupdate', 'loadedmetadata', 'ended'] as const
  for (const event of events) video.addEventListener(event, follow)
  follow()

  return () => {
    size.disconnect()
    for (const event of events) video.removeEventListener(event, follow)
    for (const { line, display } of covered) line.style.display = display
    for (const line of lines) line.remove()
    box.remove()
  }
}
