import { createButton, element } from '../../../base/page-tools/window/index.ts'
import type { StudioWidget } from './studio-widgets.ts'

/** For a widget that is set up on a page of its own: leads there. */
export function linkInspector(label: string, open: () => void): NonNullable<StudioWidget['inspector']> {
  return () => ({ root: element('div', {}, createButton(label, 'secondary', open)), update() {} })
}
