import type { RaidNews } from './raid-tool.ts'

/** When to look again after Twitch has accepted a raid. Its countdown takes up to 90 seconds. */
export const twitchFollowUpSeconds = [30, 60, 95, 130] as const

/** Also for no news at all. */
const keyOf = (news: RaidNews | undefined) => (news ? `${news.status}@${news.at}` : '')

/** Looks a few times for what became of a raid on Discord, and then no more. */
export class RaidFollowUp {
  readonly #read: () => Promise<void>
  readonly #gaveUp: () => unknown
  #timers: ReturnType<typeof setTimeout>[] = []
  /** What Discord told before the raid; nothing until a status has told it. */
  #before: string | undefined

  constructor(read: () => Promise<void>, gaveUp: () => unknown) {
    this.#read = read
    this.#gaveUp = gaveUp
  }

  begin(before: { news: RaidNews | undefined } | undefined): void {
    this.end()
    this.#before = before && keyOf(before.news)
    const timers = twitchFollowUpSeconds.map((seconds, place) => {
      const isLast = place === twitchFollowUpSeconds.length - 1
      return setTimeout(() => void this.#look(timers, isLast), seconds * 1000)
    })
    this.#timers = timers
  }

  end(): void {
    for (const timer of this.#timers) clearTimeout(timer)
    this.#timers = []
  }

  /** Takes in what a status says. Answers it when it is news of this raid, which ends the search. */
  hear(news: RaidNews | undefined): RaidNews | undefined {
    if (this.#timers.length === 0) return undefined
    const key = keyOf(news)
    this.#before ??= key
    if (!news || key === this.#before) return undefined
    this.end()
    return news
  }

  async #look(timers: readonly unknown[], isLast: boolean): Promise<void> {
    await this.#read()
    // The answer may come after the next raid has begun.
    if (!isLast || timers !== this.#timers) return
    this.end()
    this.#gaveUp()
  }
}
