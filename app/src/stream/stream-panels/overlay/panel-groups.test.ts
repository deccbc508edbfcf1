/*
 * Runs `renderStreamPanels` on a small canvas to show that a hidden box still takes up its time in
 * the round. Features are heard before the first state arrives, so they are only stored, and the
 * first `update` draws with them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Stage } from '../../overlay-widgets/overlay/stage.ts'
import type { StudioState } from '../../overlay-widgets/studio-state.ts'
import { renderStreamPanels } from './panel-groups.ts'

// With turns of 15 seconds, chat comes first, then support, then the standings.
beforeEach(() => {
  vi.useFakeTimers({ now: 20_000, toFake: ['Date'] })
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('who has nothing to show keeps its turn', () => {
  const canvas = document.createElement('div')
  const box = (widget: string, hidden: boolean) => {
    const made = document.createElement('div')
    // Without `animate`, the turn is written to `style.opacity`, where the test can read it.
    Object.assign(made, { hidden, animate: undefined })
    made.dataset.widget = widget
    canvas.append(made)
    return made
  }
  const [chat] = [box('chat', false), box('events', true)]
  const panels = renderStreamPanels({ canvas, preview: false } as unknown as Stage, () => {})
  panels.hear(['chat', 'supporters', 'rewards'].map((id) => ({ id, enabled: true })))
  const project = {
    streamPanels: { style: 'clean' },
    widgets: [{ id: 'chat' }, { id: 'events' }, { id: 'monthly' }],
    hiddenWidgetIds: [],
    chatEnabled: true,
    eventFeedEnabled: true,
  } as unknown as StudioState
  panels.update(project)
  expect(chat.style.opacity).toBe('0')
  // Turn 50,000 / 15,000 = 3 is chat's again among three members. Had the hidden events been left
  // out, turn 3 of two would belong to the standings and chat would stay at 0.
  vi.setSystemTime(50_000)
  panels.update(project)
  expect(chat.style.opacity).toBe('1')
})
