import './reminder-card.css'
import { createButton, element } from '../../../base/page-tools/window/index.ts'
import type { SponsorReminder } from '../bridge.ts'

type Reminder = Pick<SponsorReminder, 'name' | 'script'>

/** Asks the creator to read a sponsor's script aloud, one after the other. Viewers never see it. */
export class ReminderCard {
  #waiting: Reminder[] = []
  #done = 0
  #card: HTMLElement | undefined

  show(reminder: Reminder): void {
    this.#waiting.push(reminder)
    this.#draw()
  }

  /** Another creator has nothing to read of these. */
  clear(): void {
    this.#waiting = []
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
    this.#card = element(
      'aside',
      { id: 'sponsorReadReminder', role: 'status' },
      element('small', { text: `Sponsor read${place} · only you see this` }),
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
