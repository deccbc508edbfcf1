/*
 * Builds the card that plays private samples of widgets on the canvas. The buttons are made once,
 * for widgets that bring a `test`; `update` then enables them by the open layout and the creator's
 * switches, and lists why the others can't run. What the preview reports comes in through `heard`
 * and goes on to the private tests. The button for the selected item follows the selection by
 * itself, without `update`.
 */
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import { overlayWidgetIds } from '../../overlay-projects/widget-placement.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import type { ProjectPreview } from '../../overlay-widgets/window/index.ts'
import { canvasTestStates } from '../canvas-tests.ts'
import { addItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'
import { createPrivateTests } from './private-tests.ts'

const texts = {
  shown: 'Selected item is shown on this canvas. Drag its outline to move it, then use Lock item to keep it in place.',
  notReady: 'Preview is not ready yet. See the project preview status.',
  nextSponsor: 'Showing the next sponsor banner here. Live rotation is unchanged.',
  noSponsor: 'Add sponsor artwork once to use it in both formats.',
} as const

/**
 * A studio card that must also be told the preview's status, because its tests depend on the
 * `visibility` in it.
 */
export interface TestRow extends StudioCard {
  heard(status: PreviewStatus): void
}

/** Plays a sample of whatever shows only for a moment, in the picture above and nowhere else. */
export function createTestRow(editor: EditorTools, preview: ProjectPreview, samples: HTMLElement): TestRow {
  const { editing, widgets, switches, selection } = editor
  const status = createStatusLine('projectTestStatus')
  const tests = createPrivateTests(editor, preview, (sentence, trouble) =>
    status.say(sentence, trouble ? 'waiting' : 'quiet'),
  )
  const bringIntoView = () => preview.picture.scrollIntoView({ block: 'center', behavior: 'smooth' })
  const testable = overlayWidgetIds.flatMap((kind) => {
    const widget = widgets.find(kind)
    // An empty list drops the widget, so `testable` holds only what can be played.
    if (!widget?.test) return []
    const { test, label } = widget
    // Ties a button to its reason: `update` gives this id to the sentence in the notice and names
    // it in the button's `aria-describedby`.
    const needs = `projectTestNeeds-${kind}`
    const play = async () => {
      // The page scrolls only after the test reports that it plays; otherwise it stays where it
      // is.
      if (await tests.play(kind, test)) bringIntoView()
    }
    const button = createButton(`Test ${label.toLowerCase()}`, 'secondary', play, { id: `projectTest-${kind}` })
    return [{ kind, name: test.name, button, needs, options: test.createOptions?.() }]
  })
  const stop = createButton('Stop', 'quiet', () => tests.stop(), { id: 'projectTestStop' })
  const selected = createButton('Preview selected item', 'secondary', previewSelected, {
    id: 'previewSelectedOverlayItem',
  })
  const notice = element('div', { class: 'testNeeds', hidden: true })
  const root = createCard(
    {
      title: 'Test on canvas',
      help: 'Private tests only. Nothing is sent to your live stream.',
      findBy: 'private test',
    },
    samples,
    element('div', { class: 'testOptions' }, ...testable.map(({ options }) => options)),
    element('div', { class: 'actions' }, ...testable.map(({ button }) => button), selected, stop),
    notice,
    status.root,
  )
  let blocked = ''

  /** What shows only for a moment is played, and sponsors take turns; everything else is there to be seen. */
  function previewSelected(): void {
    const own = testable.find(({ kind }) => selection.key === `widget:${kind}`)
    // Pressing the button itself keeps its rules: while it is disabled, the click does nothing.
    if (own) own.button.click()
    else if (selection.key === 'widget:sponsor') {
      preview.nextSponsor()
      // Only artwork that is both a sponsor's and visible counts; with none, the status asks for
      // some.
      const isAny = editing.assets.some(({ sponsor, visible }) => sponsor && visible)
      status.say(isAny ? texts.nextSponsor : texts.noSponsor)
    } else if (preview.ready) {
      status.say(texts.shown)
      bringIntoView()
    } else status.say(texts.notReady, 'waiting')
  }
  const followSelection = () => setFlag(selected, 'disabled', selection.key === undefined)
  selection.onChange(followSelection)
  // `onChange` tells only of later changes, so the first state is set by hand.
  followSelection()

  return {
    root,
    heard: ({ visibility }) => tests.heard(visibility),
    update() {
      const offered = widgets.offered(switches.list)
      const states = canvasTestStates(editing.layout, testable, (id) => offered.includes(id))
      for (const { kind, button, needs } of testable) {
        // A kind that is missing from `states` counts as not ready, too.
        const ready = states.some((state) => state.kind === kind && state.ready)
        setFlag(button, 'disabled', !ready)
        setAttribute(button, 'aria-describedby', ready ? undefined : needs)
      }
      const missing = states.filter(({ ready }) => !ready)
      const next = JSON.stringify(missing)
      // Equal reasons leave the notice alone, so a focused button in it isn't replaced for
      // nothing. The first call gets past this even with no reasons, since '[]' differs from ''.
      if (next === blocked) return
      blocked = next
      show(notice, missing.length > 0)
      notice.replaceChildren(
        ...missing.map(({ kind, reason, canAdd }) => {
          // Relies on the states being made from `testable`; a kind from elsewhere would throw
          // here.
          const { name, button, needs } = testable.find((test) => test.kind === kind)!
          function add(): void {
            addItem(editor, `widget:${kind}`)
            // The button just pressed may go when the notice is rebuilt, so focus moves on to the
            // test. That works only if adding has already enabled it, since a disabled button
            // takes no focus.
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
