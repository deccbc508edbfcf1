import type { BroadcastPlan } from '../../devices/broadcast-plan.ts'
import type { BroadcastAuthority } from '../../shared/main/index.ts'
import type { RecordingLength } from '../command.ts'

/** One recording, from the moment it was asked for until it has surely ended. */
export class RecordingAttempt {
  readonly owner: BroadcastAuthority
  readonly plan: BroadcastPlan
  readonly seconds: RecordingLength
  /** Whoever prepared something for it lets go of it then. */
  readonly released = new AbortController()
  /** The backend's number for it, once it has begun. */
  id: number | undefined
  stopping = false
  /** The backend was asked to record, whether it heard that or not. */
  submitted = false

  constructor(owner: BroadcastAuthority, plan: BroadcastPlan, seconds: RecordingLength) {
    this.owner = owner
    this.plan = plan
    this.seconds = seconds
  }

  sceneIndex(sceneId: string): number {
    return this.plan.scenes.findIndex(({ id }) => id === sceneId)
  }

  release(): void {
    this.released.abort(new Error('Recording ended.'))
  }
}
