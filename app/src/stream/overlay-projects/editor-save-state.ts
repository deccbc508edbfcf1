/**
 * Turns the flags of an editing session into what the save button and its note show. Several flags
 * can be set at once, so `kindOf` first reduces them to a single kind, and `editorSaveControl`
 * derives label, emphasis, availability and note from that kind alone. Nothing is kept between
 * calls.
 */
export interface EditorSaveFlags {
  /** A project of the connected creator is loaded. */
  ready: boolean
  dirty: boolean
  /** The changes come from an earlier visit, and wait for the creator's word. */
  restoredDraft: boolean
  saving: boolean
  failed: boolean
  localReviewUnconfirmed: boolean
}

export type EditorSaveKind =
  'unavailable' | 'local-review-unconfirmed' | 'saving' | 'failed' | 'restored-draft' | 'autosaving' | 'saved'

/** The save button, and the sentence beside it. */
export interface EditorSaveControl {
  kind: EditorSaveKind
  label: string
  /** Only the creator can bring it on. */
  primary: boolean
  disabled: boolean
  note: string
}

const texts: Readonly<Record<EditorSaveKind, string>> = {
  unavailable: '',
  'local-review-unconfirmed':
    'The local design save is unconfirmed. Reopen the saved project to review it before making changes.',
  saving: 'Saving your project…',
  failed: 'The last save did not complete. Your draft is still open here; retry the save.',
  'restored-draft': 'A restored draft is open and is not saved yet. Save it to apply it, or keep editing.',
  autosaving: 'Unsaved changes save automatically in a moment.',
  saved: 'Changes save automatically for this project.',
}

/**
 * A key here also makes the button primary, since `primary` tests for its presence: a label added
 * for `saving` would emphasise that state too.
 */
const labels: Partial<Record<EditorSaveKind, string>> = {
  failed: 'Retry save',
  'restored-draft': 'Save restored draft',
}

/**
 * The first match wins, so the order of the checks matters: with `dirty`, `saving` and `failed`
 * all set the result is `saving`, and the failure stays hidden while a save runs. `restoredDraft`
 * counts only while `dirty` is set.
 */
function kindOf(flags: EditorSaveFlags): EditorSaveKind {
  if (!flags.ready) return 'unavailable'
  if (flags.localReviewUnconfirmed) return 'local-review-unconfirmed'
  if (flags.saving) return 'saving'
  if (flags.failed) return 'failed'
  if (!flags.dirty) return 'saved'
  return flags.restoredDraft ? 'restored-draft' : 'autosaving'
}

export function editorSaveControl(flags: EditorSaveFlags): EditorSaveControl {
  const kind = kindOf(flags)
  return {
    kind,
    label: labels[kind] ?? 'Save now',
    primary: kind in labels,
    disabled: kind === 'unavailable' || kind === 'local-review-unconfirmed',
    note: texts[kind],
  }
}
