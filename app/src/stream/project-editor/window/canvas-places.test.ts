/*
 * Checks that widgets grouped in one panel give a single item, that each member's key leads to it,
 * and that its height is the panel's and not a widget's own. The layout goes through the real
 * preset and normalizing code; only the editor around it is a stub.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from '../../overlay-projects/project-layout.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { applyStreamPanelPreset } from '../../stream-panels/stream-panels.ts'
import { CanvasPlaces } from './canvas-places.ts'
import type { EditorTools } from './editor-tools.ts'

const ids: OverlayStudioWidgetId[] = ['chat', 'events', 'watermark']

/**
 * The base constructor reads no layout, so the item list would stay empty. readLayout is
 * protected, hence the subclass.
 */
class OpenCanvas extends CanvasPlaces {
  constructor(editor: EditorTools) {
    super(editor, () => {})
    this.readLayout()
  }
}

test('widgets that share a panel stand in one box, as high as the panel', () => {
  const plain = normalizeOverlayStudioConfig({})
  const widgets = ids.map((id) => defaultOverlayWidgetPlacement(id, 'landscape'))
  const grouped = applyStreamPanelPreset({ ...projectLayout(plain, 'live', 'landscape'), widgets }, 'clean')
  const config = normalizeOverlayStudioConfig({
    ...plain,
    ...withLayoutFields(plain, 'live', 'landscape', grouped),
  })
  // The stub has just what readLayout and height ask for, so a new use of the editor there needs
  // its counterpart here.
  const canvas = new OpenCanvas({
    editing: { config: { ...config, widgets: grouped.widgets }, layout: grouped },
    widgets: { offered: () => ids, find: () => undefined },
    switches: { list: ['chat', 'supporters'].map((id) => ({ id, enabled: true })) },
    shell: { settings: { overlayOrigin: '' } },
  } as unknown as EditorTools)
  expect(canvas.items().map(({ key }) => key)).toEqual(['widget:chat'])
  const panel = canvas.find('widget:events')!
  expect(panel.key).toBe('widget:chat')
  expect(canvas.height(panel)).toBeCloseTo(14)
})
