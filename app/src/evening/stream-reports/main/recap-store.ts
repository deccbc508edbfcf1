import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import { beginRecapSession, newestRecaps, type RecapSessionInput, wakeRecap } from '../recap-session.ts'
import { normalizeStoredRecaps } from '../stored-recaps.ts'
import { observeStream } from '../stream-readings.ts'
import type { RecapEvent, StoredRecaps, StreamRecap } from '../stream-recap.ts'
import { recordRecapEvent } from './recap-events.ts'
import { RecapFile, type RecapFileContent } from './recap-file.ts'

const SAVE_PAUSE = 5000
/** A log with so many news begins anew from the report that they come to, so that a start after a kill is quick. */
const MOST_NEWS = 4000
/** Another program may hold the file for a moment. */
const READ_AGAIN_MS = [100, 400, 1000]
const LOG_NAME = /^stream-recaps-(\d+)\.jsonl$/

/** One change of the open report, for a file that is older: an event, or what the platforms said of the stream. */
export type RecapNews = { now: string } & ({ event: RecapEvent } | { readings: unknown[] })

/** How a log begins: the open report, and the ended ones that the file hasn't got yet. */
type LogStart = { active?: StreamRecap; ended: StreamRecap[] }

type LogEntry = LogStart | { begin: RecapSessionInput; now: string } | ({ recapId: string } & RecapNews)

/** The reports after a change. It is made twice, for the disk and in memory, and comes to the same. */
export type RecapsChange = (state: StoredRecaps) => StoredRecaps

function withNews(recap: StreamRecap, news: RecapNews): StreamRecap {
  const awake = wakeRecap(recap, news.now)
  return 'event' in news ? recordRecapEvent(awake, news.event, news.now) : observeStream(awake, news.readings, news.now)
}

function take(state: StoredRecaps, start: LogStart): void {
  const { active, history } = normalizeStoredRecaps({ active: start.active, history: start.ended })
  const newer = new Set([active, ...history].map((recap) => recap?.id))
  state.history = newestRecaps([...history, ...state.history.filter(({ id }) => !newer.has(id))])
  delete state.active
  if (active) state.active = active
}

/**
 * All reports of this computer, whoever's they are. What is in memory counts. `stream-recaps.json` has the evenings that
 * are over, and a log beside it, which it names, what came since: however long the history is, an evening writes only
 * itself. Each event is there at once, so a report survives the app's sudden end as it was.
 */
export class RecapStore {
  readonly #core: Pick<Core, 'files' | 'profile'>
  #state: StoredRecaps | undefined
  #loading: Promise<StoredRecaps> | undefined
  #timer: NodeJS.Timeout | undefined
  #unsaved = false
  #log = 0
  /** In the log since it began. */
  #news = 0
  /** The ended reports that the file has. */
  #filed: ReadonlySet<StreamRecap> = new Set()
  #changing: Promise<void> = Promise.resolve()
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
    this.#note({ begin, now })
    return recap
  }

  /** Takes news in the open report. */
  tell(recap: StreamRecap, news: RecapNews): void {
    const changed = withNews(recap, news)
    if (changed === recap || !this.#state) return
    this.#state.active = changed
    this.#note({ recapId: recap.id, ...news })
  }

  replaceActive(recap: StreamRecap): void {
    if (!this.#state) return
    this.#state.active = recap
    this.saveSoon()
  }

  /** Saves what its caller puts in force afterwards. `check` throws to stop the write. */
  save({ active, history }: StoredRecaps, check?: () => void): Promise<void> {
    const start: LogStart = { ...(active && { active }), ended: history.filter((recap) => !this.#filed.has(recap)) }
    return this.#write((log) => [this.#logPath(log), [Buffer.from(`${JSON.stringify(start)}\n`)]], check)
  }

  /** Brings the file up to date. It may be long: only for an end and for what has to leave the disk. */
  async saveFile(candidate: StoredRecaps): Promise<void> {
    const { history } = candidate
    await this.#write((log) => [this.path, this.#file.write({ ...candidate, log })])
    this.#filed = new Set(history)
  }

  /**
   * Changes the reports once that is saved, one change after the other: what is refused isn't done. Without a change, saves
   * what the ones before have come to.
   */
  change(
    change: RecapsChange = (state) => state,
    save = (candidate: StoredRecaps) => this.save(candidate),
  ): Promise<void> {
    const changed = this.#changing.then(async () => {
      const state = await this.load()
      await save(change(state))
      // What was recorded meanwhile stays.
      Object.assign(state, change(state))
    })
    this.#changing = changed.catch(() => {})
    return changed
  }

  /** Answers once no change is on its way any more. */
  async settled(): Promise<void> {
    await this.#changing
  }

  /** The first change starts the wait and later ones ride along. */
  saveSoon(): void {
    this.#unsaved = true
    this.#timer ??= setTimeout(() => {
      this.change().catch(() => console.error('Stream report save failed; the next save will retry.'))
    }, SAVE_PAUSE)
  }

  /** Whoever calls this saves everything in a moment. */
  cancelSave(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }

  /** Whatever is written names a new log, which goes on from it. */
  async #write(written: (log: number) => [path: string, parts: Buffer[]], check?: () => void): Promise<void> {
    this.cancelSave()
    this.#unsaved = false
    this.#news = 0
    this.#log += 1
    const log = this.#log
    try {
      await this.#core.files.writeParts(...written(log), check)
    } catch (error) {
      // The disk may have room again in a moment.
      this.saveSoon()
      throw error
    }
    for (const older of await this.#logs()) if (older < log) await this.#core.files.remove(this.#logPath(older))
  }

  #note(entry: LogEntry): void {
    this.#unsaved = true
    this.#news += 1
    // A full disk is told by whoever keeps the files, and the next save has the news too.
    void this.#core.files.append(this.#logPath(this.#log), entry).catch(() => this.saveSoon())
    if (this.#news > MOST_NEWS) this.saveSoon()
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
    this.#filed = new Set(state.history)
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
        if ('ended' in entry) take(state, entry)
        else if ('begin' in entry) beginRecapSession(state, entry.begin, entry.now)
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
}
