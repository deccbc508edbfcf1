import { createButton, element, show } from '../../../../base/page-tools/window/index.ts'
import { createProjectPreview, type ProjectPreview, type ProjectPreviewOptions } from './project-preview.ts'

export interface PrivatePreview {
  readonly button: HTMLButtonElement
  readonly root: HTMLElement
  /** Looks anew at what the options say. */
  refresh(): void
}

/** A project's preview for a feature's own page. It costs nothing before somebody asks for it. */
export function createPrivatePreview(
  options: ProjectPreviewOptions,
  actions: (preview: ProjectPreview) => HTMLElement[] = () => [],
): PrivatePreview {
  const root = element('div', { class: 'privatePreview', hidden: true })
  let preview: ProjectPreview | undefined
  const button = createButton('Preview privately', 'secondary', () => {
    preview = createProjectPreview(options)
    preview.foot.append(...actions(preview))
    root.append(preview.root)
    show(root, true)
    show(button, false)
  })
  return { button, root, refresh: () => preview?.refresh() }
}
