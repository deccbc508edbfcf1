import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import { beginRecapSession, newestRecaps, type RecapSessionInput, wakeRecap } from '../recap-session.ts'
import { observeStream } from '../stream-readings.ts'
import type { RecapEvent, StoredRecaps, StreamRecap } from '../stream-recap.ts'
import { recordRecapEvent } from './recap-events.ts'
import { RecapFile, type RecapFileContent } from './recap-file.ts'

const SAVE_PAUSE = 5000
const MEGABYTE = 1024 * 1024
/** Another program may hold the file for a moment. */
const READ_AGAIN_MS = [100, 400, 1000]
const LOG_NAME = /^stream-recaps-(\d+)\.jsonl$/

/** One change of the open report, for a file that is older: an event, or what the platforms said of the stream. */
export type RecapNews = { now: string } & ({ event: RecapEvent } | { readings: unknown[] })

type LogEntry = { begin: RecapSessionInput; now: string } | ({ recapId: string } & RecapNews)

function withNews(recap: StreamRecap, news: RecapNews): StreamRecap {
  const awake = wakeRecap(recap, news.now)
  return 'event' in news ? recordRecapEvent(awake, news.event, news.now) : observeStream(awake, news.readings, news.now)
}

/**
 * All reports of this computer, whoever's they are. What is in memory counts, and `stream-recaps.json` follows it within
 * seconds. What happens in between goes to a log at once: a report survives the app's sudden end as it was. The file
 * names the log that goes on from it.
 */
export class RecapStore {
  readonly #core: Pick<Core, 'files' | 'profile'>
  #state: StoredRecaps | undefined
  #loading: Promise<StoredRecaps> | undefined
  #timer: NodeJS.Timeout | undefined
  #unsaved = false
  #log = 0
  #size = 0
  readonly #file = new RecapFile()

  constructor(core: Pick<Core, 'files' | 'profile'>) {
    this.#core = core
  }

  get path(): string {
    return join(this.#core.profile.userData, 'stream-recaps.json')
  }

  /** Nothing before the first `load`. */
  get state(): StoredRecaps | undefined {
    return this.#state
  }

  get unsaved(): boolean {
    return this.#unsaved
  }

  /** Never fails. A file that can't be read is kept beside the new one. */
  async load(): Promise<StoredRecaps> {
    if (this.#state) return this.#state
    this.#loading ??= this.#read().finally(() => {
      this.#loading = undefined
    })
    return this.#loading
  }

  /** Opens a report for a session, or goes on with the one from before a short break. */
  begin(state: StoredRecaps, asked: RecapSessionInput, now: string): StreamRecap {
    const begin = { id: crypto.randomUUID(), ...asked }
    const recap = beginRecapSession(state, begin, now)
    this.saveSoon()
    this.#note({ begin, now })
    return recap
  }

  /** Takes news in the open report. */
  tell(recap: StreamRecap, news: RecapNews): void {
    const changed = withNews(recap, news)
    if (changed === recap) return
    this.replaceActive(changed)
    this.#note({ recapId: recap.id, ...news })
  }

  replaceActive(recap: StreamRecap): void {
    if (!this.#state) return
    this.#state.active = recap
    this.saveSoon()
  }

  /**
   * Writes the reports as they are now, or a candidate that its caller puts in force afterwards. `check` throws to stop
   * the write.
   */
  async save(candidate: StoredRecaps | undefined = this.#state, check?: () => void): Promise<void> {
    if (!candidate) return
    const current = candidate === this.#state
    if (current) this.#unsaved = false
    this.#log += 1
    const log = this.#log
    const parts = this.#file.write({ ...candidate, log })
    this.#size = parts.reduce((sum, { length }) => sum + length, 0)
    try {
      await this.#core.files.writeParts(this.path, parts, check)
    } catch (error) {
      // The disk may have room again in a moment.
      if (current) this.saveSoon()
      throw error
    }
    await this.#removeLogs(log)
  }

  /**
   * The first change starts the wait and later ones ride along. A long history waits longer: it is written as a whole,
   * beside a game.
   */
  saveSoon(): void {
    this.#unsaved = true
    this.#timer ??= setTimeout(
      () => {
        this.#timer = undefined
        this.save().catch(() => console.error('Stream report save failed; the next save will retry.'))
      },
      SAVE_PAUSE * Math.max(1, this.#size / MEGABYTE),
    )
  }

  /** Whoever calls this saves everything in a moment. */
  cancelSave(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }

  #note(entry: LogEntry): void {
    // A full disk is told by whoever keeps the files, and the next save has the news too.
    void this.#core.files.append(this.#logPath(this.#log), entry).catch(() => {})
  }

  async #read(): Promise<StoredRecaps> {
    const { files } = this.#core
    const read = () =>
      files.read(this.path, { largest: Number.POSITIVE_INFINITY, parse: (body) => this.#file.read(body) })
    let stored = await read()
    for (const pause of READ_AGAIN_MS) {
      if (stored.state !== 'unreadable' || stored.damaged) break
      await wait(pause)
      stored = await read()
    }
    const { log, ...state } = (stored.value ?? { log: 0, history: [] }) as RecapFileContent
    state.history = newestRecaps(state.history)
    await this.#goOn(state, log)
    this.#state = state
    return state
  }

  /** Counts what was logged after the file was written. */
  async #goOn(state: StoredRecaps, from: number): Promise<void> {
    this.#log = from
    for (const log of await this.#logs()) {
      if (log < from) continue
      this.#log = log
      for (const logged of await this.#core.files.readLog(this.#logPath(log))) {
        const entry = logged as LogEntry
        if ('begin' in entry) beginRecapSession(state, entry.begin, entry.now)
        else if (state.active?.id === entry.recapId) state.active = withNews(state.active, entry)
      }
    }
  }

  #logPath(log: number): string {
    return join(this.#core.profile.userData, `stream-recaps-${log}.jsonl`)
  }

  async #logs(): Promise<number[]> {
    const names = await this.#core.files.names(this.#core.profile.userData)
    return names
      .flatMap((name) => LOG_NAME.exec(name)?.[1] ?? [])
      .map(Number)
      .sort((one, other) => one - other)
  }

  async #removeLogs(before: number): Promise<void> {
    for (const log of await this.#logs()) if (log < before) await this.#core.files.remove(this.#logPath(log))
  }
}
