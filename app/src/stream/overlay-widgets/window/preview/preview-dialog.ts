import './preview-dialog.css'
import { type Child, element } from '../../../../base/page-tools/window/index.ts'

export interface PreviewDialogParts {
  heading: HTMLElement
  /** Stands beneath the heading. */
  help?: HTMLElement
  /** How the picture stands. */
  state?: HTMLElement
  picture: HTMLElement
  controls: readonly Child[]
  foot: readonly Child[]
}

/** A project as it would look, and beside it what makes it so. Nothing is saved before the creator says so. */
export function createPreviewDialog(parts: PreviewDialogParts): HTMLDialogElement {
  const { heading, help, state, picture, controls, foot } = parts
  return element(
    'dialog',
    { class: 'previewDialog', 'aria-labelledby': heading.id },
    element('header', { class: 'cardHead' }, element('div', {}, heading, help), state),
    element(
      'div',
      { class: 'previewDialogColumns' },
      element('div', { class: 'previewDialogScreen' }, picture),
      element('div', { class: 'previewDialogControls' }, ...controls),
    ),
    element('footer', { class: 'previewDialogFoot' }, ...foot),
  )
}
