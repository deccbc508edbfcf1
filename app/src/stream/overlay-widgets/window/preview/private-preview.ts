import { createButton, element, show } from '../../../../base/page-tools/window/index.ts'
import { createProjectPreview, type ProjectPreview, type ProjectPreviewOptions } from './project-preview.ts'

export interface PrivatePreview {
  readonly button: HTMLButtonElement
  readonly root: HTMLElement
}

/** A project's preview for a feature's own page. It costs nothing before somebody asks for it. */
export function createPrivatePreview(
  options: ProjectPreviewOptions,
  actions: (preview: ProjectPreview) => HTMLElement[] = () => [],
): PrivatePreview {
  const root = element('div', { class: 'privatePreview', hidden: true })
  const button = createButton('Preview privately', 'secondary', () => {
    const preview = createProjectPreview(options)
    preview.foot.append(...actions(preview))
    root.append(preview.root)
    show(root, true)
    show(button, false)
  })
  return { button, root }
}
