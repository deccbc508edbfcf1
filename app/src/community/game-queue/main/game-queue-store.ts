/*
 * Keeps the queues on disk with a copy of recent ones in memory, and hands out clones only.
 * Requests pass through one shared turn, load the state from memory or file, work out the next one
 * and save it before memory takes it over. A failed write or a guard that throws therefore leaves
 * the state in memory as it was.
 */
import { createHash, randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { inTurn } from '../../../base/core/in-turn.ts'
import type { JsonFiles } from '../../../base/core/main/index.ts'
import { type GameQueueState, newGameQueue, restoredGameQueue } from '../game-queue.ts'
import { type QueueAction, queueAction } from '../queue-actions.ts'
import { type QueueMessage, type QueueResult, queueCommand } from '../queue-commands.ts'

const LARGEST = 1_000_000
const MOST_HELD = 20

/** Throws when the work must stop. It runs at the start, after the file was read, and right before it is replaced. */
export type Guard = () => void

/**
 * Each creator's queue, in a file. Everything that changes one runs in its turn, and nobody sees a change before it is
 * saved. A file that can't be read stays as it is, and is tried again with the next request.
 */
export class GameQueueStore {
  readonly #files: Pick<JsonFiles, 'read' | 'writeCompact'>
  readonly #folder: string
  readonly #now: () => string
  /**
   * Holds states as they were last read or saved. Changing one in place would show a change that
   * was never written.
   */
  readonly #held = new Map<string, GameQueueState>()
  /**
   * One turn for the whole store, so creators wait for each other too.
   */
  readonly #inTurn = inTurn()

  constructor(files: Pick<JsonFiles, 'read' | 'writeCompact'>, folder: string, now = () => new Date().toISOString()) {
    this.#files = files
    this.#folder = folder
    this.#now = now
  }

  fileOf(creatorId: string): string {
    // The hash gives 64 hex digits whatever the id contains, so no character of it can reach the
    // path.
    return join(this.#folder, `${createHash('sha256').update(creatorId).digest('hex')}.json`)
  }

  get(creatorId: string): Promise<GameQueueState> {
    return this.#inTurn(async () => structuredClone(await this.#load(creatorId)))
  }

  action(creatorId: string, action: QueueAction, guard: Guard = () => {}): Promise<GameQueueState> {
    return this.#inTurn(async () => {
      guard()
      const state = await this.#load(creatorId)
      guard()
      // Gets the held state itself, not a copy, so `queueAction` must return a new state and leave
      // this one alone.
      const next = queueAction(state, action, randomUUID(), this.#now())
      await this.#commit(creatorId, next, guard)
      return structuredClone(next)
    })
  }

  command(
    creatorId: string,
    message: QueueMessage,
    guard: Guard = () => {},
  ): Promise<QueueResult & { state: GameQueueState }> {
    return this.#inTurn(async () => {
      guard()
      // `queueCommand` changes the state it is given, so it works on a clone that is dropped if
      // saving fails.
      const state = structuredClone(await this.#load(creatorId))
      guard()
      const result = queueCommand(state, message, randomUUID())
      if (result.changed) await this.#commit(creatorId, state, guard)
      return { ...result, state: structuredClone(state) }
    })
  }

  async #load(creatorId: string): Promise<GameQueueState> {
    if (!creatorId) throw new Error('Connect this computer to a creator profile first.')
    const held = this.#held.get(creatorId)
    if (held) return held
    const state = await this.#read(creatorId)
    // Skipped when reading throws, which is why a mended file is picked up by the next request.
    this.#hold(creatorId, state)
    return state
  }

  async #read(creatorId: string): Promise<GameQueueState> {
    const { state, value } = await this.#files.read(this.fileOf(creatorId), { largest: LARGEST })
    // Only a missing file makes a new queue, and that one isn't written until something changes
    // it.
    if (state === 'absent') return newGameQueue(randomUUID(), this.#now())
    try {
      return restoredGameQueue(value)
    } catch {
      throw new Error('Saved game queue could not be loaded. Your file has been kept; contact support.')
    }
  }

  async #commit(creatorId: string, next: GameQueueState, guard: Guard): Promise<void> {
    await this.#files.writeCompact(this.fileOf(creatorId), next, guard)
    // Must follow the write: when that throws, the earlier state stays in force.
    this.#hold(creatorId, next)
  }

  #hold(creatorId: string, state: GameQueueState): void {
    this.#held.set(creatorId, state)
    // A creator beyond the 20 held loses nothing saved, since the next request reads the file
    // again.
    forgetOldest(this.#held, MOST_HELD)
  }
}
