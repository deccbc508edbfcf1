/*
 * Lets the creator place, size and lock the charity card in the open format by numbers, and hands
 * out the browser source address with its dimensions. `placement` is where the present position is
 * read: from the card's widget, or from the default until there is one. Edits go through `move`,
 * which writes a complete placement back into the layout's widgets. `update` redraws all of it
 * from the open project.
 */
import {
  createButton,
  createCard,
  createNumberField,
  createSliderField,
  createStatusLine,
  createToggleField,
  element,
  setText,
} from '../../../base/page-tools/window/index.ts'
import { widgetLimits } from '../../../stream/overlay-projects/widget-limits.ts'
import {
  canvasSizes,
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetPlacement,
} from '../../../stream/overlay-projects/widget-placement.ts'
import { createEditingForm } from '../../../stream/overlay-projects/window/index.ts'
import type { StudioCard, StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import { formatNames } from '../../../stream/overlay-widgets/browser-source.ts'
import { projectOutput } from '../../../stream/overlay-widgets/project-outputs.ts'
import { createSourceAddress } from '../../../stream/overlay-widgets/window/index.ts'

const texts = {
  free: 'Position is measured from the left and top edges. Preview the saved project to check that the goal is clear of your camera and gameplay.',
  locked: 'This goal’s position is locked. Unlock it here to adjust it.',
  moved: 'Goal position changed · saving…',
  nowLocked: 'Goal position locked · saving…',
  nowFree: 'Goal position unlocked · saving…',
  copied: 'Browser link copied. Add it to your broadcaster at the dimensions below.',
  notCopied: 'Could not copy automatically. Select and copy the browser link above.',
} as const

type Place = Pick<OverlayStudioWidgetPlacement, 'xPercent' | 'yPercent' | 'widthPercent' | 'locked'>

/**
 * `toFixed` returns a string, and turning it back into a number drops trailing zeros: 33.3333
 * becomes 33.33, and 12.5 stays 12.5.
 */
const rounded = (value: number) => Number(value.toFixed(2))

/**
 * An edit without `locked` is a change of position or width. If `locked` is among the edits, the
 * words about the lock win.
 */
function savingWords({ locked }: Partial<Place>): string {
  if (locked === undefined) return texts.moved
  return locked ? texts.nowLocked : texts.nowFree
}

/** Where the Charity card stands in the open format, and the address of the page that shows it. */
export function createPlaceCard(
  { editing, shell }: StudioTools,
  { copy }: { copy(text: string): Promise<unknown> },
): StudioCard {
  const help = element('p', { class: 'help' })
  // The step `any` lets the position fields accept fractions such as 33.33, while the width slider
  // moves in whole percents.
  const fields = {
    xPercent: createNumberField('From left %', { ...widgetLimits.position, step: 'any' }),
    yPercent: createNumberField('From top %', { ...widgetLimits.position, step: 'any' }),
    widthPercent: createSliderField('Width', { ...widgetLimits.width, step: 1, unit: '%' }),
    locked: createToggleField('Lock item'),
  } as const

  // The default is only read here. It enters the project with the first edit, through `move`.
  const placement = () =>
    editing.layout.widgets.find(({ id }) => id === 'charity') ??
    defaultOverlayWidgetPlacement('charity', editing.project.canvasFormat)

  function move(edits: Partial<Place>, gesture: object): void {
    // Starts from the stored numbers, not the rounded ones in the fields, so an edit of one value
    // leaves the precision of the others alone.
    const moved = { ...placement(), ...edits }
    const edit = ({ widgets }: typeof editing.layout) => {
      // Mapping alone would lose the edit when the layout has no charity widget yet, so in that
      // case the placement is appended. Other widgets keep their place in the list either way.
      const isPlaced = widgets.some(({ id }) => id === 'charity')
      return {
        widgets: isPlaced ? widgets.map((widget) => (widget.id === 'charity' ? moved : widget)) : [...widgets, moved],
      }
    }
    editing.change(edit, savingWords(edits), gesture)
  }

  const drawFields = createEditingForm<Place>(editing, {
    fields,
    // Rounding is for display only. The stored values change only for the fields that are edited.
    read() {
      const { xPercent, yPercent, widthPercent, locked } = placement()
      return { xPercent: rounded(xPercent), yPercent: rounded(yPercent), widthPercent: rounded(widthPercent), locked }
    },
    edit: move,
    // A lock closes the position and the width but never the toggle itself; otherwise nobody could
    // unlock the card from here.
    isOpen: (name) => name === 'locked' || !placement().locked,
  })

  const open = (label: string, route: string) =>
    createButton(label, 'quiet', () => shell.navigation.openSidebarRoute(route))
  const status = createStatusLine()
  const size = element('p', { class: 'help' })
  const address = createSourceAddress({
    copy,
    outcome: (done) => status.say(done ? texts.copied : texts.notCopied, done ? 'good' : 'quiet'),
  })
  return {
    root: createCard(
      { id: 'charityPlace', title: 'Where it stands', findBy: 'charity position, browser source, OBS' },
      element('div', { class: 'fieldRow' }, fields.xPercent.root, fields.yPercent.root),
      fields.widthPercent.root,
      fields.locked.root,
      help,
      element('div', {}, address.root),
      status.root,
      size,
      element(
        'div',
        { class: 'actions' },
        open('Arrange it on the canvas', 'overlay-editor'),
        open('All browser sources', 'overlay-output'),
      ),
    ),
    update() {
      drawFields()
      setText(help, placement().locked ? texts.locked : texts.free)
      const output = projectOutput('foreground', shell.settings.overlayOrigin, editing)
      // The message about copying belongs to the address it was said of, so it goes once the URL
      // differs, for example after a change of project. The comparison has to come before
      // `address.show`, which puts the new URL in place.
      if (address.link.textContent !== output.url) status.say('')
      address.show(output)
      const { canvasFormat } = editing.project
      const { width, height } = canvasSizes[canvasFormat]
      setText(size, `Set the browser source to ${width} × ${height} (${formatNames[canvasFormat]}).`)
    },
  }
}
