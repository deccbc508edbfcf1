/*
 * Builds a card with a test button for each overlay widget that has a test, a stop button, and a
 * notice about tests that can't run. The buttons are made once; update() has to be called after
 * the layout or the switches change, as it compares both with the tests, enables the ready ones
 * and gives a reason for the rest. From the notice a missing widget can be added to the project,
 * which goes through the shared editor.
 */
import { overlayWidgetIds } from '../../overlay-studio/widget-placement.ts'
import type { ProjectPreview, StudioCard } from '../../overlay-studio/window/index.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  show,
} from '../../page-tools/window/index.ts'
import { canvasTestStates } from '../canvas-tests.ts'
import { addItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'
import { createPrivateTests } from './private-tests.ts'

/** Plays a sample of whatever shows only for a moment, in the picture above and nowhere else. */
export function createTestRow(editor: EditorTools, preview: ProjectPreview): StudioCard {
  const { editing, widgets, switches } = editor
  const status = createStatusLine('projectTestStatus')
  const tests = createPrivateTests(editor, preview, (sentence, trouble) =>
    status.say(sentence, trouble ? 'waiting' : 'quiet'),
  )
  // A widget that isn't found or has no test yields an empty array, which flatMap drops, so it
  // gets neither a button nor a row in the notice.
  const testable = overlayWidgetIds.flatMap((kind) => {
    const widget = widgets.find(kind)
    if (!widget?.test) return []
    const { test, label } = widget
    const needs = `projectTestNeeds-${kind}`
    const button = createButton(`Test ${label.toLowerCase()}`, 'secondary', () => void tests.play(kind, test), {
      id: `projectTest-${kind}`,
    })
    return [{ kind, name: test.name, button, needs, options: test.createOptions?.() }]
  })
  const stop = createButton('Stop', 'quiet', () => tests.stop(), { id: 'projectTestStop' })
  const notice = element('div', { class: 'testNeeds', hidden: true })
  const root = createCard(
    {
      title: 'Test on canvas',
      help: 'Private tests only. Nothing is sent to your live stream.',
      findBy: 'private test',
    },
    element('div', { class: 'testOptions' }, ...testable.map(({ options }) => options)),
    element('div', { class: 'actions' }, ...testable.map(({ button }) => button), stop),
    notice,
    status.root,
  )
  let blocked = ''

  return {
    root,
    update() {
      const offered = widgets.offered(switches.list)
      const states = canvasTestStates(editing.layout, testable, (id) => offered.includes(id))
      for (const { kind, button, needs } of testable) {
        const ready = states.some((state) => state.kind === kind && state.ready)
        setFlag(button, 'disabled', !ready)
        // The id belongs to a row of the notice that exists only while the widget isn't ready, so
        // a ready button must not point to it.
        setAttribute(button, 'aria-describedby', ready ? undefined : needs)
      }
      const missing = states.filter(({ ready }) => !ready)
      const next = JSON.stringify(missing)
      // Rebuilding the notice replaces its buttons, and one that has keyboard focus would lose it,
      // so equal states change nothing. The first call still draws: with nothing missing, next is
      // '[]', which differs from the initial empty string.
      if (next === blocked) return
      blocked = next
      show(notice, missing.length > 0)
      notice.replaceChildren(
        ...missing.map(({ kind, reason, canAdd }) => {
          const { name, button, needs } = testable.find((test) => test.kind === kind)!
          function add(): void {
            addItem(editor, `widget:${kind}`)
            // The pressed button may vanish with its row, so focus moves to the widget's test
            // button, provided an update has enabled it by now.
            if (!button.disabled) button.focus()
          }
          const action = createButton('Add to this project', 'secondary', add, {
            'aria-label': `Add the ${name} to this project`,
          })
          return element(
            'div',
            { class: 'testNeed', id: needs },
            element('p', { text: reason }),
            canAdd ? action : undefined,
          )
        }),
      )
    },
  }
}
