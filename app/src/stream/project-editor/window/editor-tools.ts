import type { StudioTools } from '../../overlay-studio/window/index.ts'
import type { TryOn } from '../../scene-library/try-on.ts'
import type { Selection } from './selection.ts'

/** What the editor's parts are made with. */
export interface EditorTools extends StudioTools {
  selection: Selection
  tryOn: TryOn
}
