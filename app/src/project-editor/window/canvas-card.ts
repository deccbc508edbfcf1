import { createProjectPreview, type StudioCard } from '../../overlay-studio/window/index.ts'
import { createCard } from '../../page-tools/window/index.ts'
import type { EditorTools } from './editor-tools.ts'

/** The project as the stream will show it, to be arranged by hand. */
export function createCanvasCard({ editing, shell }: EditorTools): StudioCard {
  const preview = createProjectPreview({ overlayOrigin: shell.settings.overlayOrigin, editing })
  return { root: createCard({ title: 'Arrange everything viewers see' }, preview.root), update() {} }
}
