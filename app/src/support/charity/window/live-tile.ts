/*
 * Gives the Live screen a tile with the total of the fundraiser and the one button that fits its
 * state. `load` fetches the progress, and `draw` combines it with the open layout; where that has
 * no fundraiser, the other projects are searched. Showing, hiding and opening run through the
 * desk, and when `editing` refuses a change its words are thrown as an error. Showing and hiding
 * cover both formats.
 */
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { StreamTool, ToolBody, ToolDesk } from '../../../evening/stream-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withWidgetShown } from '../../../stream/overlay-projects/layout-items.ts'
import { otherFormat } from '../../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../../stream/overlay-projects/overlay-project.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { charityCard } from '../charity-card.ts'
import type { CharityProgress } from '../charity-progress.ts'
import { openGoal } from '../charity-settings.ts'
import { type CharityLayout, hasFundraiser, shownFundraiser } from '../charity-state.ts'
import type { CharityBridge } from './charity-bridge.ts'
import { changeCharity } from './charity-form.ts'

export interface CharityTileOptions {
  editing: Editing
  bridge: Pick<CharityBridge, 'charityTotal'>
  openPage(): void
}

/** On the stream, whichever format somebody watches: in the other one too, where it has its place there. */
function showOnStream(editing: Editing, shown: boolean): boolean {
  // One object goes with both changes below, marking them as parts of the same gesture.
  const gesture = {}
  if (!changeCharity(editing, { shown }, gesture)) return false
  // Read after `changeCharity`, so the other format's fields are built on the project as it stands
  // after the first change.
  const { id, canvasFormat, formatLayouts } = editing.project
  const other = otherFormat(canvasFormat)
  const there = formatLayouts[other]
  // A format without a charity widget is left as it is, and the change to the open format alone
  // counts as success.
  if (there.widgets.every((widget) => widget.id !== 'charity')) return true
  const fields = withWidgetShown(there, 'charity', shown)
  return editing.changeAll((config) => withLayoutFields(config, id, other, fields), undefined, gesture)
}

/** Whoever arranged their break last has another project open than the one that shows their fundraiser, or hides it now. */
function projectWithFundraiser({ config }: Editing): OverlayStudioScene | undefined {
  const projectWhere = (holds: (layout: CharityLayout) => unknown) =>
    config.scenes.find(({ formatLayouts }) => canvasFormats.some((format) => holds(formatLayouts[format])))
  // A fundraiser on show wins over one that is merely entered, whatever their order. If the first
  // project holds a hidden one and the second a shown one, the second is returned.
  return projectWhere(shownFundraiser) ?? projectWhere(hasFundraiser)
}

/** The fundraiser on the Live screen: how much came together, and whether viewers see it. */
export function charityTile({ editing, bridge, openPage }: CharityTileOptions): StreamTool<CharityProgress | null> {
  function create(desk: ToolDesk<CharityProgress | null>): ToolBody {
    const value = element('p', { dir: 'auto' })
    const turn = (shown: boolean) => () =>
      desk.act(async () => {
        // Throwing keeps the success message from being returned for a change that did not happen.
        if (!showOnStream(editing, shown)) throw new Error(editing.words)
        return { said: shown ? 'Fundraiser shown on stream.' : 'Fundraiser hidden from stream.' }
      })
    const showOn = createButton('Show on stream', 'secondary', turn(true))
    const hide = createButton('Hide', 'secondary', turn(false))
    const setUp = createButton('Set it up', 'secondary', openPage)
    const openProject = createButton('Open project', 'secondary', () =>
      desk.act(async () => {
        const project = projectWithFundraiser(editing)
        // The search is made again at the press, since the projects may have changed since the
        // last `draw`.
        if (!project || !editing.open(project.id)) throw new Error(editing.words)
        return { said: `“${project.name}” is open.` }
      }),
    )
    return {
      value,
      actions: [setUp, openProject, showOn, hide],
      draw() {
        const { charityEnabled } = editing.layout
        // A card that is switched on counts as there even if no fundraiser has been entered for
        // it.
        const isThere = charityEnabled || hasFundraiser(editing.layout)
        const elsewhere = isThere ? undefined : projectWithFundraiser(editing)
        // The four conditions exclude each other, so one button shows at a time. With an entered
        // but hidden fundraiser that is Show on stream; with none in any project it is Set it up.
        show(setUp, !isThere && !elsewhere)
        show(openProject, elsewhere !== undefined)
        show(showOn, isThere && !charityEnabled)
        show(hide, charityEnabled)
        // `setUp` is left out because it calls `openPage` directly and does not go through
        // `desk.act`.
        for (const button of [openProject, showOn, hide]) desk.allow(button, '', 'nothing')
        if (!isThere) {
          setText(value, elsewhere ? `In “${elsewhere.name}”` : 'No fundraiser yet')
          return elsewhere ? 'Not in the open project' : ''
        }
        const { title, raised, target, age } = charityCard(editing.layout, desk.state ?? undefined)
        // Without a raised amount the title stands in its place, and the line returned below is
        // the message of the progress, if any, instead of its age.
        setText(value, raised ? `${raised} ${target}` : title)
        return raised ? age : (desk.state?.message ?? '')
      },
      targets: [setUp, openProject, showOn, hide],
    }
  }

  return {
    title: 'Charity',
    keywords: ['charity', 'fundraiser', 'donations'],
    module: 'charity',
    waiting: 'Waiting for your fundraiser.',
    settings: { label: 'Manage charity', open: openPage },
    async load() {
      const goal = openGoal(editing.layout)
      // A manual goal has no total to fetch. Its null becomes undefined in `draw`, so
      // `charityCard` works from the layout alone.
      return goal.kind === 'manual' ? null : bridge.charityTotal(goal)
    },
    create,
  }
}
