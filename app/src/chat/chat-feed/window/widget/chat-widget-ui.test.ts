/*
 * Runs the chat card in a fake window, with real editing and a bridge that keeps the configuration
 * in memory. The tests act as a creator would, by typing, clicking and switching formats, then
 * read the card's text or the saved configuration. Saving and loading are asynchronous, so a test
 * waits for them to settle before it checks their outcome, and leaves the wait out where the
 * moment before matters.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../../base/core/wait.ts'
import { openFakeWindow } from '../../../../base/window-shell/window/fake-window.ts'
import {
  normalizeOverlayStudioConfig,
  type OverlayStudioConfig,
} from '../../../../stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../../../../stream/overlay-projects/placed-projects.ts'
import { showsWidget } from '../../../../stream/overlay-projects/present-widgets.ts'
import { projectLayout } from '../../../../stream/overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../../../../stream/overlay-projects/widget-placement.ts'
import { createEditing } from '../../../../stream/overlay-projects/window/index.ts'
import { OnStream, StudioWidgets } from '../../../../stream/overlay-widgets/window/index.ts'
import { mountChatWidget } from './mount-chat-widget.ts'

/**
 * A timer of zero runs after the promises that are already resolved, so the in-memory loads and
 * saves get their turn first.
 */
const settled = () => wait(0)
const find = <Wanted extends HTMLElement = HTMLInputElement>(id: string) => document.getElementById(id) as Wanted
const said = () => document.querySelector('#chatWidgetCard .statusLine')?.textContent

function chooseFormat(format: OverlayStudioCanvasFormat): void {
  document.querySelector<HTMLInputElement>(`#chatWidgetCard input[value="${format}"]`)!.click()
}

/**
 * A value set by script fires no event, so the change event is sent by hand, as if the creator had
 * left the field.
 */
function enter(id: string, value: string): void {
  find(id).value = value
  find(id).dispatchEvent(new Event('change'))
}

/** The card in the window of a creator whose main process keeps one configuration. */
async function opened(creatorId = 'ann') {
  const { shell, push } = openFakeWindow()
  let saved = readProjects({})
  const bridge = {
    overlayStudioConfig: vi.fn(async () => saved),
    saveOverlayStudio: vi.fn(async (edit: Partial<OverlayStudioConfig>) => {
      // The edit replaces whole top-level entries: one that brings scenes replaces the full list
      // of scenes, so the card must send the untouched ones along too.
      saved = normalizeOverlayStudioConfig({ ...saved, ...edit })
      return saved
    }),
    chooseOverlayStudioAsset: vi.fn(),
    copyDiagnostics: vi.fn(async (_text: string) => true as const),
  }
  const editing = createEditing(shell, bridge)
  const widgets = new StudioWidgets()
  const onStream = new OnStream({ status: shell.status, editing, widgets })
  mountChatWidget(shell, bridge, { editing, onStream, widgets })
  shell.navigation.provide('community', { panel: 'localPanel' })
  // Opening the route comes before the creator is pushed, so the card has to follow a creator who
  // connects later.
  shell.navigation.openSidebarRoute('community')
  await settled()
  // An empty creator id stands for a computer that isn't connected.
  push({ paired: creatorId !== '', creatorId })
  await settled()
  return { bridge, push, editing }
}

beforeEach(() => {
  window.name = ''
})

test('says what to do before it can be used', async () => {
  await opened('')
  expect(find('chatWidgetProject').textContent).toBe(
    'Connect this computer to customize. Private samples are available now.',
  )
  expect(find('chatWidgetTheme').disabled).toBe(true)
})

test('saves what the creator chooses, and hands out the address for it', async () => {
  const { bridge, push } = await opened()
  expect(find('chatWidgetProject').textContent).toBe('Live · Landscape')
  enter('chatWidgetOpacity', '50')
  // Checked without waiting, since this line only stands until the save settles.
  expect(said()).toBe('Chat settings changed. Saving automatically…')
  await settled()
  expect(said()).toBe('Saved. Your streaming software doesn’t show it yet.')
  // Now a foreground output for this project and format is open, so the next save can be reported
  // as visible. The second edit, to 45, brings up that new wording.
  push({ openOutputs: [{ kind: 'foreground', project: 'live', format: 'landscape' }] })
  enter('chatWidgetOpacity', '45')
  await settled()
  expect(said()).toBe('Saved. Your stream shows it now.')
  const [edit] = bridge.saveOverlayStudio.mock.lastCall!
  // The card takes 45 percent, and the configuration must hold the fraction 0.45.
  expect(edit.scenes?.[0]?.widgets).toContainEqual(expect.objectContaining({ id: 'chat', opacity: 0.45 }))

  find('copyChatWidgetUrl').click()
  expect(bridge.copyDiagnostics).toHaveBeenCalledWith('http://127.0.0.1:17843/browser/foreground/live?format=landscape')
})

test('says that nobody sees chat while it is off', async () => {
  await opened()
  find('chatWidgetEnabled').click()
  await settled()
  expect(said()).toBe('Chat is off for this project. Turn on Show live chat before adding its browser source.')
  expect(find('copyChatWidgetUrl').title).toBe('Enable Live Chat first.')
})

test('refuses a number that makes no sense, and leaves alone what is being typed', async () => {
  const { bridge, push } = await opened()
  // The field has the focus when the push arrives. The redraw that follows must not put the old
  // width back over what is being typed, and 200 lies above the limit of 100, so nothing may be
  // saved.
  find('chatWidgetWidth').focus()
  enter('chatWidgetWidth', '200')
  push({ detail: 'Something else happened.' })
  expect(find('chatWidgetWidth').value).toBe('200')
  expect(bridge.saveOverlayStudio).not.toHaveBeenCalled()
})

test('a save that ends late says nothing about the next creator', async () => {
  const { bridge, push } = await opened()
  let fail = (_error: Error) => {}
  // Only the next save hangs. The promise runs its function at once, so the test already holds the
  // reject function when the edit below is made.
  bridge.saveOverlayStudio.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))
  enter('chatWidgetX', '30')
  await settled()
  // The creator changes while the save is still open, so its failure belongs to somebody who is
  // gone and must leave the status line empty.
  push({ creatorId: 'ben' })
  fail(new Error('Your account changed.'))
  await settled()
  expect(said()).toBe('')
})

test('a project that does not load can be tried again', async () => {
  const { bridge, push } = await opened()
  // Just one load fails, the one that the new creator sets off; the retry further down gets the
  // saved configuration again.
  bridge.overlayStudioConfig.mockRejectedValueOnce(new Error('No.'))
  push({ creatorId: 'ben' })
  await settled()
  expect(find('chatWidgetProject').textContent).toMatch(/^Could not load/)
  find('retryChatWidget').click()
  await settled()
  expect([find('chatWidgetProject').textContent, find('retryChatWidget').hidden]).toEqual(['Live · Landscape', true])
})

test.each([
  ['portrait', 'landscape'],
  ['landscape', 'portrait'],
] as const)(
  'a change in %s leaves all else as it was, but for the theme, which both formats wear',
  async (edited, other) => {
    const { bridge } = await opened()
    // Read straight from the bridge before any edit, to compare the rest of the configuration with
    // it later.
    const before = await bridge.overlayStudioConfig()
    chooseFormat(edited)
    enter('chatWidgetTheme', 'neon')
    // The creator goes on to the other format while the first edit is still being saved.
    enter('chatWidgetWidth', '50')
    // No wait comes before this switch: the width of 50 must still land in the format where it was
    // entered.
    chooseFormat(other)
    await settled()

    const after = await bridge.overlayStudioConfig()
    const layout = projectLayout(after, 'live', edited)
    expect([layout.theme, layout.widgets.find(({ id }) => id === 'chat')?.widthPercent]).toEqual(['neon', 50])
    const others = ({ widgets }: typeof layout) => widgets.filter(({ id }) => id !== 'chat')
    expect(others(layout)).toEqual(others(projectLayout(before, 'live', edited)))
    // Comparing the whole layout shows that the width stayed behind and only the theme crossed
    // over.
    expect(projectLayout(after, 'live', other)).toEqual({ ...projectLayout(before, 'live', other), theme: 'neon' })
    expect(after.scenes.filter(({ id }) => id !== 'live')).toEqual(before.scenes.filter(({ id }) => id !== 'live'))
  },
)

test('the card begins with the format that is open, and follows it', async () => {
  const { bridge, editing } = await opened()
  editing.open('live', 'portrait')
  expect(find('chatWidgetProject').textContent).toBe('Live · Portrait')
  find('chatWidgetEnabled').click()
  await settled()
  const shown = async () => {
    const saved = await bridge.overlayStudioConfig()
    return (['landscape', 'portrait'] as const).map((format) =>
      showsWidget(projectLayout(saved, 'live', format), 'chat'),
    )
  }
  // Landscape comes first in the list, so chat was switched off in portrait alone, the format the
  // editor had opened.
  expect(await shown()).toEqual([true, false])
  chooseFormat('landscape')
  expect(find('chatWidgetProject').textContent).toBe('Live · Landscape')
  // Opening another project in the editor moves the card as well, even after a format was chosen
  // on the card itself.
  editing.open('brb', 'portrait')
  expect(find('chatWidgetProject').textContent).toBe('Be Right Back · Portrait')
})
