/*
 * Describes a few widgets as plain data, each under its id, for a registry of studio widgets to
 * hold and look up. Only the banner entry carries behaviour: its inspector builds a form on the
 * shared editing state and hands back a root element with an `update` that shows the open layout.
 */
import { createTextField, element } from '../../../base/page-tools/window/index.ts'
import type { ProjectLayout } from '../../overlay-projects/layout-record.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { createLayoutForm } from '../../overlay-projects/window/index.ts'
import type { StudioWidget } from './studio-widgets.ts'

type Banner = Pick<ProjectLayout, 'creatorLabel'>

/** Places that the studio keeps itself, and widgets that need nothing but the project. */
export const simpleWidgets: Partial<Record<OverlayStudioWidgetId, StudioWidget>> = {
  gameplay: { label: 'Game', help: 'Where your game shows. The studio only keeps its place free.', shape: 16 / 9 },
  camera: { label: 'Camera', help: 'Where your camera shows. It can have a border.', shape: 4 / 3 },
  creator: {
    label: 'Scene banner',
    help: 'Your name or a line of your own, with your picture.',
    modules: ['banner'],
    inspector(editing) {
      const fields = { creatorLabel: createTextField('Words on the banner', { maxLength: 120 }) }
      const update = createLayoutForm<Banner>(editing, {
        fields,
        // Both directions use the same single key, so an edit comes out as just the layout field
        // that changes and `write` can pass it on untouched.
        read: ({ creatorLabel }) => ({ creatorLabel }),
        write: (edits) => edits,
      })
      return { root: element('div', {}, fields.creatorLabel.root), update }
    },
  },
  watermark: { label: 'Powered by QIV badge', help: 'Says what your overlays are made with.', modules: ['credit'] },
}
