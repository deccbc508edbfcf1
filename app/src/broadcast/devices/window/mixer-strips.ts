/*
 * Shows the desk's sounds as a list of strips and sends what is moved or pressed in them back to
 * the desk. Data goes one way on each draw: from the desk's sounds, levels and channels into
 * elements that are reused by sound id. Input goes the other way through `set`, and a strip keeps
 * no volume or mute state of its own.
 */
import {
  createButton,
  element,
  placeChildren,
  setAttribute,
  setClass,
  setFlag,
  setText,
  setValue,
} from '../../../base/page-tools/window/index.ts'
import type { BroadcastAudioLevel } from '../audio-level.ts'
import { HIGHEST_DB, LOWEST_DB } from '../mixer.ts'
import type { MixerDesk } from './mixer-desk.ts'

const inDecibels = (db: number) => `${Math.round(db)} dBFS`

function peakWords(level: BroadcastAudioLevel | undefined): string {
  // A missing level and a silent one are told apart, and clipping is named before the peak is
  // looked at.
  if (!level) return 'No signal'
  if (level.clipping) return 'Clipping'
  return level.peakDb <= LOWEST_DB ? 'Silent' : inDecibels(level.peakDb)
}

/** One sound with its level, its fader and its switch. */
class MixerStrip {
  readonly root: HTMLElement
  readonly #desk: MixerDesk
  readonly #id: string
  readonly #name = element('span', { class: 'stripName' })
  readonly #peak = element('span', { class: 'stripPeak' })
  readonly #bar = element('span')
  readonly #meter = element('span', {
    class: 'stripMeter',
    role: 'meter',
    'aria-valuemin': '-60',
    'aria-valuemax': '0',
  })
  readonly #fader = element('input', { type: 'range', min: String(LOWEST_DB), max: String(HIGHEST_DB), step: '1' })
  readonly #gain = element('output', { class: 'stripGain' })
  readonly #mute: HTMLButtonElement

  constructor(desk: MixerDesk, id: string) {
    this.#desk = desk
    this.#id = id
    this.#meter.append(this.#bar)
    // The channel is looked up at the press, so the toggle starts from the desk's present state.
    // With no channel yet, the first press mutes.
    this.#mute = createButton('Mute', 'quiet', () => this.#change({ muted: !this.#channel?.muted }))
    this.#fader.addEventListener('input', () => this.#change({ db: Number(this.#fader.value) }))
    const parts = [this.#name, this.#meter, this.#peak, this.#fader, this.#gain, this.#mute]
    this.root = element('li', { class: 'mixerStrip' }, ...parts)
  }

  draw(name: string, level: BroadcastAudioLevel | undefined): void {
    // A sound without a channel is drawn at 0 dB and unmuted.
    const { db = 0, muted = false } = this.#channel ?? {}
    setText(this.#name, name)
    setAttribute(this.#name, 'title', name)
    setText(this.#peak, peakWords(level))
    setClass(this.root, 'clipping', level?.clipping === true)
    // Clamped to LOWEST_DB..0, so the bar's scale stays between 0 and 1. If LOWEST_DB were -60, an
    // RMS of -15 would give 45 / 60 = 0.750.
    const shown = Math.min(0, Math.max(LOWEST_DB, level?.rmsDb ?? LOWEST_DB))
    this.#bar.style.transform = `scaleX(${((shown - LOWEST_DB) / -LOWEST_DB).toFixed(3)})`
    setAttribute(this.#meter, 'aria-label', `Level of ${name}`)
    setAttribute(this.#meter, 'aria-valuenow', String(Math.round(shown)))
    setAttribute(this.#meter, 'aria-valuetext', level ? inDecibels(level.rmsDb) : 'No signal')
    setValue(this.#fader, String(db))
    setAttribute(this.#fader, 'aria-label', `Volume of ${name}`)
    // Negative numbers bring their own sign: 3 reads "+3 dB", 0 reads "0 dB" and -6 reads "-6 dB".
    setText(this.#gain, `${db > 0 ? '+' : ''}${db} dB`)
    setText(this.#mute, muted ? 'Muted' : 'Mute')
    setAttribute(this.#mute, 'aria-pressed', String(muted))
    setAttribute(this.#mute, 'aria-label', `Mute ${name}`)
    for (const control of [this.#fader, this.#mute]) setFlag(control, 'disabled', !this.#desk.editable)
  }

  get #channel() {
    return this.#desk.state.channels.find(({ id }) => id === this.#id)
  }

  #change(change: Parameters<MixerDesk['set']>[2]): void {
    // The name passed on is the one last drawn, so a strip has to be drawn before it is used.
    this.#desk.set(this.#id, this.#name.textContent, change)
  }
}

/** Drawn several times a second while an output runs, so a strip stays as long as its sound does. */
export class MixerStrips {
  readonly root = element('ul', { class: 'mixerStrips' })
  readonly #desk: MixerDesk
  readonly #strips = new Map<string, MixerStrip>()

  constructor(desk: MixerDesk) {
    this.#desk = desk
  }

  draw(): void {
    const { sounds } = this.#desk
    // Strips of sounds that are gone are dropped first; a Map allows deleting while its keys are
    // iterated.
    for (const id of this.#strips.keys()) if (sounds.every((sound) => sound.id !== id)) this.#strips.delete(id)
    const strips = sounds.map(({ id, name }) => {
      // Reusing the strip keeps its fader element, so a redraw doesn't replace what is being
      // dragged.
      const strip = this.#strips.get(id) ?? new MixerStrip(this.#desk, id)
      this.#strips.set(id, strip)
      strip.draw(
        name,
        this.#desk.levels.find((level) => level.id === id),
      )
      return strip.root
    })
    placeChildren(this.root, strips)
  }
}
