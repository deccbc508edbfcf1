/*
 * Reads the open layout's design in normalized form, afresh on each call, so callers shouldn't
 * keep the result.
 */
import { normalizeStreamDesign, type StreamDesignSettings } from '../../stream-design/stream-design.ts'
import type { EditorTools } from './editor-tools.ts'

/** The open layout's design. */
export function designOf({ editing }: Pick<EditorTools, 'editing'>): StreamDesignSettings | undefined {
  return normalizeStreamDesign(editing.layout.design)
}
