import type { BridgeStatus } from '../../../base/core/status.ts'

/** One step of the setup. It is made once, and follows what changes while it is on screen. */
export interface SetupStep {
  readonly root: HTMLElement
  update(status: BridgeStatus): void
  /** Why the creator can't go on yet; empty when they can. */
  obstacle?(status: BridgeStatus): string
  /** The step has a button of its own that comes before "Continue". */
  hasOwnNext?(status: BridgeStatus): boolean
  /** Another creator is here: what it said and what it allowed was for somebody else. */
  forget?(): void
}
