import './reminder-card.css'
import { createButton, element } from '../../../base/page-tools/window/index.ts'
import type { SponsorReminder } from '../bridge.ts'

export interface Reminder extends Pick<SponsorReminder, 'name' | 'script'> {
  sponsorId?: string
  /** The creator only wants to see how it looks. */
  sample?: boolean
}

/** Asks the creator to read a sponsor's script aloud, one after the other. Viewers never see it. */
export class ReminderCard {
  readonly #now: (reminder: Reminder) => Reminder | undefined
  #waiting: Reminder[] = []
  #done = 0
  #card: HTMLElement | undefined
  #shown = ''

  /** `now`: what the sponsor's settings say by the time it is read; nothing once it isn't to be read any more. */
  constructor(now: (reminder: Reminder) => Reminder | undefined = (reminder) => reminder) {
    this.#now = now
  }

  show(reminder: Reminder): void {
    const { name, script, sample } = reminder
    const isWaiting = this.#waiting.some((one) => one.sample && one.name === name && one.script === script)
    if (!(sample && isWaiting)) this.#waiting.push(reminder)
    this.update()
  }

  /** Nobody would hear them any more. */
  streamEnded(): void {
    this.#waiting = this.#waiting.filter(({ sample }) => sample)
    this.update()
  }

  /** Also after each change of the sponsors. */
  update(): void {
    const waiting = this.#waiting.filter((reminder) => this.#now(reminder))
    const [next] = waiting
    const { name = '', script = '', sample } = (next && this.#now(next)) ?? {}
    const total = this.#done + waiting.length
    const shown = next ? JSON.stringify([name, script, sample, this.#done, total]) : ''
    if (shown === this.#shown) return
    this.#shown = shown
    this.#card?.remove()
    if (!next) {
      this.#done = 0
      return
    }
    const place = total > 1 ? ` · ${this.#done + 1} of ${total}` : ''
    const position = total > 1 ? `${this.#done + 1}/${total}` : ''
    this.#card = element(
      'aside',
      { id: 'sponsorReadReminder', role: 'status' },
      element('small', {
        'data-sponsor-reminder-position': position,
        text: `Sponsor read${place}${sample ? ' · preview' : ''} · only you see this`,
      }),
      element('h3', { dir: 'auto', text: `Time to read for ${name || 'your sponsor'}` }),
      element('p', { dir: 'auto', text: script || 'Add a short script in the sponsor’s Chat tab.' }),
      createButton('Done', 'primary', () => {
        this.#waiting = this.#waiting.filter((reminder) => reminder !== next)
        this.#done += 1
        this.update()
      }),
    )
    document.body.append(this.#card)
  }
}
