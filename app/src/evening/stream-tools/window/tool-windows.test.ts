import { afterEach, expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../live-screen/window/fake-live-screen.ts'
import { mountStreamTools, type StreamTool } from './index.ts'

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test.each([
  ['with a place on a page', true],
  ['without one', false],
])('a tool %s comes home when the system ends its window, and when its creator leaves', (_, hasPlace) => {
  vi.useFakeTimers()
  const { shell, push } = openFakeWindow()
  shell.navigation.provide('command', { panel: 'localPanel' })
  const own = Object.assign(new EventTarget(), {
    closed: false,
    document: document.implementation.createHTMLDocument(),
    close: vi.fn(),
  })
  vi.spyOn(window, 'open').mockReturnValue(own as never)
  let focused = false
  own.document.hasFocus = () => focused
  const root = document.createElement('section')
  const bringForward = vi.fn()
  if (hasPlace) shell.frame.panel('localPanel').append(root)
  const tools = mountStreamTools(shell, { bringForward }, fakeLiveScreen(shell))
  const queue: Partial<StreamTool<never>> = {
    title: 'Queue',
    keywords: [],
    settings: { label: 'Queue settings', open: () => {} },
    load: () => new Promise(() => {}),
    create: () => ({ value: document.createElement('p'), actions: [], draw: () => '', targets: [] }),
    panel: { title: 'Queue', root: () => root, opened: () => {} },
  }
  tools.provide('queue', queue as StreamTool<never>)
  push({ paired: true, creatorId: 'ada' })

  tools.openWindow('queue')
  expect(root.ownerDocument).toBe(own.document)
  shell.navigation.openSidebarRoute('command')
  expect(bringForward).not.toHaveBeenCalled()
  focused = true
  shell.navigation.openSidebarRoute('command')
  expect(bringForward).toHaveBeenCalledOnce()
  own.closed = true
  vi.advanceTimersByTime(1000)
  expect(root.ownerDocument).toBe(document)

  own.closed = false
  tools.openWindow('queue')
  push({ paired: false, creatorId: '' })
  expect([root.ownerDocument, own.close.mock.calls.length]).toEqual([document, 1])
  own.closed = true
})
