/*
 * Checks that the settings of the chat box survive being saved and read again. `saved` runs a list
 * of changes through `withChatWidget` and the config's normalizer, each on the result of the one
 * before, and returns a reader for a format and a project. The tests compare the defaults with
 * what the stream shows, follow changes across both formats, and switch on a box that can't be
 * seen.
 */
import { expect, test } from 'vitest'
import { createBlankOverlayProject } from '../../stream/overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../../stream/overlay-projects/placed-projects.ts'
import { projectLayout } from '../../stream/overlay-projects/project-layout.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import { studioState } from '../../stream/overlay-widgets/studio-state.ts'
import { type ChatWidgetChanges, chatWidgetSettings, withChatWidget } from './chat-widget-settings.ts'

/** Saves one change after another, as the main process does. */
function saved(start: object, ...changes: [OverlayStudioCanvasFormat, Partial<ChatWidgetChanges>][]) {
  let config = readProjects(start)
  for (const [format, change] of changes) {
    // `withChatWidget` answers just the fields to save, so they are laid over the whole config.
    const merged = { ...config, ...withChatWidget(config, format, change) }
    config = normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(merged)))
  }
  return (format: OverlayStudioCanvasFormat, project = 'live') =>
    chatWidgetSettings(projectLayout(config, project, format), format)
}

test.each(canvasFormats)('chat is on from the start, and stands in %s where the stream shows it', (format) => {
  const onStream = studioState(readProjects({}), 'live', format)
  const placement = onStream.widgets.find(({ id }) => id === 'chat')
  expect(saved({})(format)).toEqual({ enabled: true, theme: 'qiv-purple', placement })
})

test.each([{}, { scenes: [{ id: 'live', canvasFormat: 'portrait' }] }])(
  'each format keeps its own place, and both wear the theme that was chosen last: %j',
  (start) => {
    const chat = saved(
      start,
      ['portrait', { theme: 'neon', xPercent: 40 }],
      ['landscape', { theme: 'glass', opacity: 0.5 }],
      ['portrait', { enabled: false }],
    )
    // Portrait chose 'neon', but the theme belongs to the project, so 'glass' from the later
    // landscape change replaces it. The opacity of 0.5 stays in landscape, and portrait keeps its
    // 1.
    expect(chat('portrait')).toMatchObject({ enabled: false, theme: 'glass', placement: { xPercent: 40, opacity: 1 } })
    expect(chat('landscape')).toMatchObject({
      enabled: true,
      theme: 'glass',
      placement: { xPercent: 20, opacity: 0.5 },
    })
    // Changes go to the active project, so 'brb' keeps the theme that it started with.
    expect(chat('landscape', 'brb')).toMatchObject({ enabled: true, theme: 'qiv-purple' })
  },
)

test.each([
  ['hidden', { hiddenWidgetIds: ['chat', 'goal'] }],
  ['invisible on a blank canvas', createBlankOverlayProject('live', 'Live', 'landscape')],
])('a chat box that is %s counts as off, and viewers see it when chat is switched on', (_, fields) => {
  const start = { scenes: [{ ...fields, id: 'live' }] }
  expect(saved(start)('landscape').enabled).toBe(false)
  // The change names no opacity, so a box that viewers can see must come from switching chat on
  // alone.
  const chat = saved(start, ['landscape', { enabled: true }])('landscape')
  expect([chat.enabled, chat.placement.opacity]).toEqual([true, 1])
})
