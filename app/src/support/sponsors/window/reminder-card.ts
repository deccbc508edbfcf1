import './reminder-card.css'
import { createButton, element } from '../../../base/page-tools/window/index.ts'
import type { SponsorReminder } from '../bridge.ts'

export interface Reminder extends Pick<SponsorReminder, 'name' | 'script'> {
  /** The creator only wants to see how it looks. */
  sample?: boolean
}

/** Asks the creator to read a sponsor's script aloud, one after the other. Viewers never see it. */
export class ReminderCard {
  #waiting: Reminder[] = []
  #done = 0
  #card: HTMLElement | undefined

  show(reminder: Reminder): void {
    const { name, script, sample } = reminder
    const isWaiting = this.#waiting.some((one) => one.sample && one.name === name && one.script === script)
    if (!(sample && isWaiting)) this.#waiting.push(reminder)
    this.#draw()
  }

  /** Nobody would hear them any more. */
  streamEnded(): void {
    this.#waiting = this.#waiting.filter(({ sample }) => sample)
    this.#draw()
  }

  #draw(): void {
    this.#card?.remove()
    const [next] = this.#waiting
    if (!next) {
      this.#done = 0
      return
    }
    const total = this.#done + this.#waiting.length
    const place = total > 1 ? ` · ${this.#done + 1} of ${total}` : ''
    const position = total > 1 ? `${this.#done + 1}/${total}` : ''
    const sample = next.sample ? ' · preview' : ''
    this.#card = element(
      'aside',
      { id: 'sponsorReadReminder', role: 'status' },
      element('small', {
        'data-sponsor-reminder-position': position,
        text: `Sponsor read${place}${sample} · only you see this`,
      }),
      element('h3', { dir: 'auto', text: `Time to read for ${next.name || 'your sponsor'}` }),
      element('p', { dir: 'auto', text: next.script || 'Add a short script in the sponsor’s Chat tab.' }),
      createButton('Done', 'primary', () => {
        this.#waiting.shift()
        this.#done += 1
        this.#draw()
      }),
    )
    document.body.append(this.#card)
  }
}
