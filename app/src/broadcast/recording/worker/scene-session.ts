/*
 * Keeps a draft scene that can be edited while another is shown, and moves it to the program
 * through an engine. Each edit raises a revision, and the caller names the revision it means to
 * apply. That number is checked before preparation and again after it, since edits are allowed
 * meanwhile. `applyTogether` does the same for two sessions with one shared commit. Prepared
 * scenes are released whether or not the commit succeeds.
 */
import { type EditorScene, validateScene } from './native-scene.ts'

/** Shows scenes. Whatever it prepares leaves the program alone until it is committed. */
export interface SceneEngine<Prepared> {
  prepare(scene: EditorScene): Promise<Prepared>
  /** Swaps the program at a frame boundary, or fails and leaves it as it was. */
  commit(prepared: Prepared): Promise<void>
  release(prepared: Prepared): Promise<void>
  /** Both outputs together, or neither. */
  commitBatch?(prepared: readonly Prepared[]): Promise<void>
}

export interface SceneSessionState {
  draft: EditorScene
  program: EditorScene | null
  revision: number
  applying: boolean
}

/** A scene that is edited while another one is shown, and takes its place only as it was reviewed. */
export class SceneSession<Prepared> {
  readonly #engine: SceneEngine<Prepared>
  #draft: EditorScene
  #program: EditorScene | null = null
  #revision = 0
  /**
   * Held from the start of a change until its release is over, so that changes to one session
   * can't overlap.
   */
  #applying = false

  constructor(engine: SceneEngine<Prepared>, scene: unknown) {
    this.#engine = engine
    this.#draft = validateScene(scene)
  }

  get state(): SceneSessionState {
    const state = { draft: this.#draft, program: this.#program, revision: this.#revision, applying: this.#applying }
    // Callers get a deep copy; changing it affects neither draft nor program.
    return structuredClone(state)
  }

  edit(scene: unknown): void {
    // If validation throws, the draft and revision stay as they were.
    this.#draft = validateScene(scene)
    this.#revision += 1
  }

  async apply(expectedRevision: number): Promise<SceneSessionState> {
    if (this.#applying) throw new Error('A scene change is already in progress.')
    if (expectedRevision !== this.#revision) throw new Error('Preview changed; review before applying.')
    this.#applying = true
    // Fixes what is applied, so that the scene recorded as the program is the one that was
    // prepared.
    const scene = structuredClone(this.#draft)
    // The wrapper tells "not prepared" from a prepared value that happens to be falsy, which must
    // be released too.
    let prepared: { change: Prepared } | undefined
    try {
      prepared = { change: await this.#engine.prepare(scene) }
      if (this.#revision !== expectedRevision)
        throw new Error('Preview changed during preparation; live scene preserved.')
      await this.#engine.commit(prepared.change)
      // Reached only after the commit succeeded; a failure leaves the old program on record.
      this.#program = scene
    } finally {
      // The inner `finally` clears the flag even if the release fails; otherwise the session would
      // refuse every later change.
      try {
        if (prepared) await this.#engine.release(prepared.change)
      } finally {
        this.#applying = false
      }
    }
    return this.state
  }

  /** Changes two outputs in the same moment. */
  static async applyTogether<Prepared>(
    sessions: readonly SceneSession<Prepared>[],
    revisions: readonly number[],
  ): Promise<SceneSessionState[]> {
    if (revisions.length !== 2) throw new Error('Both preview revisions are required.')
    const [first, second] = sessions
    if (sessions.length !== 2 || !first || !second || first === second)
      throw new Error('Two distinct scene sessions are required.')
    const engine = first.#engine
    // One batch commit can cover both sessions only if they share the same engine object.
    if (engine !== second.#engine || !engine.commitBatch)
      throw new Error('Paired output requires an atomic batch engine.')
    const isCurrent = () => sessions.every((session, place) => session.#revision === revisions[place])
    if (first.#applying || second.#applying || !isCurrent())
      throw new Error('A preview changed or an apply is already in progress.')
    // No `await` lies between the check above and this, so no other change can slip in.
    for (const session of sessions) session.#applying = true
    const scenes = sessions.map((session) => structuredClone(session.#draft))
    const prepared: Prepared[] = []
    let cleaned = true
    try {
      // One after the other, so if the second preparation fails, the first is already in the list
      // and gets released.
      for (const scene of scenes) prepared.push(await engine.prepare(scene))
      if (!isCurrent()) throw new Error('A preview changed during preparation; both outputs preserved.')
      await engine.commitBatch(prepared)
      for (const [place, session] of sessions.entries()) session.#program = scenes[place]!
    } finally {
      // The async wrapper turns even a direct throw into a rejection, so one failed release
      // doesn't prevent the other.
      const released = await Promise.allSettled(prepared.map(async (change) => engine.release(change)))
      cleaned = released.every(({ status }) => status === 'fulfilled')
      for (const session of sessions) session.#applying = false
    }
    // Reached only when the commit went through, as an earlier error leaves the method after the
    // cleanup. Both programs are already the new scenes here.
    if (!cleaned) throw new Error('Paired output committed, but preparation cleanup failed.')
    return sessions.map((session) => session.state)
  }
}
