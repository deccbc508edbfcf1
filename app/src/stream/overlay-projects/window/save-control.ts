import {
  createButton,
  createStatusLine,
  element,
  type StateName,
  setAttribute,
  setButtonKind,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type Editing, UPDATED } from '../editing.ts'
import { type EditorSaveKind, editorSaveControl } from '../editor-save-state.ts'

const states: Partial<Record<EditorSaveKind, StateName>> = {
  'local-review-unconfirmed': 'bad',
  failed: 'bad',
  'restored-draft': 'waiting',
}

/** Whether viewers see the open project. */
export interface ProjectOnStream {
  /** Why they don't, in a sentence; empty while they do. */
  unseenProject(): string
  /** Calls with every change of it, and of the project. */
  onChange(listener: () => void): void
}

/**
 * Says whether the open project is saved, and saves it at once. Every page on which projects are edited shows one.
 */
export function createSaveControl(editing: Editing, onStream: ProjectOnStream): HTMLElement {
  const { root: line } = createStatusLine()
  const save = createButton('Save now', 'secondary', () => void editing.save())
  const load = createButton('Retry loading project', 'primary', () => void editing.load())
  const root = element('div', { class: 'formFoot saveControl' }, save, load, line)

  function draw(): void {
    const { state, words, creator } = editing
    const { kind, label, primary, disabled, note } = editorSaveControl(state)
    const loadFailed = state.loadFailed && creator !== ''
    const reopen = loadFailed || kind === 'local-review-unconfirmed'
    setAttribute(root, 'data-save-state', kind)
    setText(save, label)
    setButtonKind(save, primary ? 'primary' : 'secondary')
    setFlag(save, 'disabled', disabled)
    show(save, !reopen)
    show(load, reopen)
    const sentence = (words || note).replace(UPDATED, onStream.unseenProject() || UPDATED)
    setState(line, loadFailed ? 'bad' : (states[kind] ?? 'quiet'), sentence)
    setAttribute(line, 'title', sentence)
    show(line, sentence !== '')
  }

  onStream.onChange(draw)
  draw()
  return root
}
