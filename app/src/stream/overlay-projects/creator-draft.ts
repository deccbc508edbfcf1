import { type InTurn, inTurn } from '../../base/core/in-turn.ts'
import type { EditorSaveFlags } from './editor-save-state.ts'
import { WorkingCopy } from './working-copy.ts'

/** What is open of one creator. A late answer finds the draft that it belongs to, whoever is connected by then. */
export class CreatorDraft {
  readonly copy = new WorkingCopy()
  readonly inTurn: InTurn = inTurn()
  /** The copy lies on top of what is saved. False again once the creator has left. */
  ready = false
  /** Changes exist that no save has covered. */
  dirty = false
  /** The changes were left behind when the creator changed. They wait for the creator to save or edit them. */
  restoredDraft = false
  loadFailed = false
  /** The last save was refused. */
  failed = false
  /** Whether a reviewed design is saved isn't known: nothing may be changed until the projects are loaded anew. */
  localReviewUnconfirmed = false
  /** Saves under way. */
  saving = 0
  /** Rises with every change, so that an answer knows whether it is still about what is open. */
  revision = 0
  words = ''

  readonly creator: string

  constructor(creator: string) {
    this.creator = creator
  }

  get state(): EditorSaveFlags & { loadFailed: boolean } {
    const { dirty, restoredDraft, failed, localReviewUnconfirmed, loadFailed } = this
    return {
      ready: this.ready && this.creator !== '',
      saving: this.saving > 0,
      ...{ dirty, restoredDraft, failed, localReviewUnconfirmed, loadFailed },
    }
  }
}
