import { sponsorCommandReply, sponsorInCampaign } from '../sponsor-details.ts'
import type { Sponsor } from './sponsor.ts'

export interface SponsorRemindersHost {
  /** Posts in every chat that is read. */
  post(message: string): Promise<void>
  /** Asks the creator to read the sponsor's script aloud. */
  remind(sponsor: Sponsor): void
}

/** When the latest of these periods began; 0 until the first is over. */
const latest = (minutes: number, every: number) => Math.floor(minutes / every) * every

/** Which reminders of a stream are done. What was missed, while the computer slept say, isn't made up for. */
export class SponsorReminders {
  readonly #host: SponsorRemindersHost
  #stream = ''
  /** For which minute of the stream each was done last. So it goes on in time when the creator has it more rarely. */
  #done = new Map<string, number>()

  constructor(host: SponsorRemindersHost) {
    this.#host = host
  }

  async tick(stream: string, minutes: number, sponsors: readonly Sponsor[]): Promise<void> {
    if (stream !== this.#stream) this.#done = new Map()
    this.#stream = stream
    if (!(minutes >= 0)) return
    const due = sponsors.filter(({ visible, details }) => visible && sponsorInCampaign(details))
    for (const sponsor of due) {
      const { timed, command, everyMinutes, readReminder, script, readWhen } = sponsor.details.chat
      const reads = { once20: minutes >= 20 ? 20 : 0, hourly: latest(minutes, 60), manual: 0 }[readWhen]
      if (readReminder && script && this.#isDue(`read ${sponsor.id}`, reads)) this.#host.remind(sponsor)
      const posts = timed && command !== '' && this.#isDue(`timed ${sponsor.id}`, latest(minutes, everyMinutes))
      const reply = posts ? sponsorCommandReply(sponsor.details, sponsor.banner) : ''
      if (reply) await this.#host.post(reply)
    }
  }

  /** It counts as done before anything is sent, so that nothing is posted twice. */
  #isDue(key: string, minute: number): boolean {
    if (minute <= (this.#done.get(key) ?? 0)) return false
    this.#done.set(key, minute)
    return true
  }
}
