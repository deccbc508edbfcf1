/*
 * Builds the card in which the creator groups the open project's widgets into panels. Its state is
 * the layout's stream panels, normalized anew on each read, and a project without them counts as
 * separate. An edit goes through the form to the editing session, where a style rearranges widgets
 * and the other fields only alter the panel settings. On update, the card decides which fields
 * show before it refreshes their values.
 */
import { createChoiceField, createSliderField, element, show } from '../../../base/page-tools/window/index.ts'
import { createEditingForm } from '../../overlay-projects/window/index.ts'
import type { StudioCard, StudioTools } from '../../overlay-studio/window/index.ts'
import {
  applyStreamPanelPreset,
  normalizeStreamPanels,
  type StreamPanelStyle,
  type StreamPanels,
  secondsBounds,
  USUAL_SECONDS,
} from '../stream-panels.ts'

const styles: readonly { value: StreamPanelStyle | 'separate'; label: string }[] = [
  { value: 'separate', label: 'Separate widgets' },
  { value: 'clean', label: 'Grouped, clean' },
  { value: 'balanced', label: 'Grouped, balanced' },
  { value: 'detailed', label: 'Grouped, detailed' },
]
const communities: readonly { value: StreamPanels['community']; label: string }[] = [
  { value: 'rotate', label: 'All in turn' },
  { value: 'chat', label: 'Chat' },
  { value: 'events', label: 'Recent support' },
  { value: 'monthly', label: 'Standings' },
  { value: 'off', label: 'Nothing' },
]

interface PanelSettings extends Omit<StreamPanels, 'style'> {
  style: StreamPanelStyle | 'separate'
}

/** Whether the open project's widgets stand for themselves or in panels, and who takes turns there. */
export function createPanelSettings({ editing }: Pick<StudioTools, 'editing'>): StudioCard {
  const help = 'Chat, recent support and standings share one panel, and the subathon’s timer joins the goal.'
  const fields = {
    style: createChoiceField('Layout', styles, { help }),
    community: createChoiceField('Community panel', communities),
    seconds: createSliderField('Time for each', { ...secondsBounds, step: 1, unit: 's' }),
  }
  const current = () => normalizeStreamPanels(editing.layout.streamPanels)

  const updateFields = createEditingForm<PanelSettings>(editing, {
    fields,
    // Without panels, spreading undefined adds nothing, so the form shows separate, rotate and 15
    // seconds. With panels, all three are overwritten.
    read: () => ({ style: 'separate', community: 'rotate', seconds: USUAL_SECONDS, ...current() }),
    edit({ style, ...edits }, gesture) {
      const panels = current()
      if (style === 'separate') {
        if (panels) editing.change(() => ({ streamPanels: undefined }), 'Separate modules restored · saving…', gesture)
      } else if (style) {
        // Applying the same preset again would put unlocked widgets back in its slots and reset
        // the community panel to rotate.
        if (style === panels?.style) return
        editing.change((layout) => applyStreamPanelPreset(layout, style), 'Grouped layout applied · saving…', gesture)
      } else if (panels) {
        // The style stays as it was, so no widget moves. Without panels there is nothing to merge
        // into, and the edit is dropped.
        const streamPanels = { ...panels, ...edits }
        editing.change(() => ({ streamPanels }), 'Community rotation updated · saving…', gesture)
      }
    },
  })

  return {
    root: element(
      'div',
      { class: 'itemPart' },
      element('h4', { text: 'Panels' }),
      ...Object.values(fields).map(({ root }) => root),
    ),
    update() {
      const panels = current()
      show(fields.community.root, panels !== undefined)
      // Seconds matter only while members take turns; without panels the comparison is false too.
      show(fields.seconds.root, panels?.community === 'rotate')
      updateFields()
    },
  }
}
