/*
 * Checks the save button's rules as a table: each row lays a few flags over a quiet, ready project
 * and compares the resulting control as one string, in which `!` marks a primary button and
 * `(off)` a disabled one.
 */
import { expect, test } from 'vitest'
import { type EditorSaveFlags, editorSaveControl } from './editor-save-state.ts'

const quiet: EditorSaveFlags = {
  ready: true,
  dirty: false,
  restoredDraft: false,
  saving: false,
  failed: false,
  localReviewUnconfirmed: false,
}

// Rows with several flags pin down which one wins: `saving` beats `failed`, and `restoredDraft`
// without `dirty` still reads as saved.
test.each<[Partial<EditorSaveFlags>, string]>([
  [{}, 'saved: Save now'],
  [{ dirty: true }, 'autosaving: Save now'],
  [{ dirty: true, saving: true, failed: true }, 'saving: Save now'],
  [{ dirty: true, restoredDraft: true }, 'restored-draft: Save restored draft!'],
  [{ restoredDraft: true }, 'saved: Save now'],
  [{ dirty: true, restoredDraft: true, failed: true }, 'failed: Retry save!'],
  [{ dirty: true, failed: true, localReviewUnconfirmed: true }, 'local-review-unconfirmed: Save now (off)'],
  [{ ready: false, dirty: true, restoredDraft: true }, 'unavailable: Save now (off)'],
])('with %j the button reads "%s"', (flags, shown) => {
  const { kind, label, primary, disabled } = editorSaveControl({ ...quiet, ...flags })
  expect(`${kind}: ${label}${primary ? '!' : ''}${disabled ? ' (off)' : ''}`).toBe(shown)
})
