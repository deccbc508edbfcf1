import { writablePlatforms } from '../../chat/chat-readers/chat-platforms.ts'
import { withWidgetShown } from '../../stream/overlay-projects/layout-items.ts'
import { otherFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { isSwitchedOn } from '../../stream/overlay-projects/present-widgets.ts'
import {
  projectLayout,
  projectOf,
  withEachLayout,
  withLayoutFields,
} from '../../stream/overlay-projects/project-layout.ts'
import { normalizeCharityAutomation } from '../fundraiser/charity-automation.ts'
import { type CharityGoal, isExtraLife, normalizeCharityGoal } from '../fundraiser/charity-goal.ts'
import { normalizeDonorScroller } from '../fundraiser/donor-scroller.ts'
import { isEmptyFundraiser, USUAL_CHARITY_LABEL } from '../fundraiser/entered-fundraiser.ts'
import { type CharityLayout, USUAL_CHARITY_TARGET } from './charity-state.ts'

export type CharityFields = Partial<CharityLayout>

/** What the fundraiser is, whichever format shows it. The same text for the same fundraiser. */
export function charityInformationKey(layout: CharityLayout): string {
  const goal = normalizeCharityGoal(layout.charityGoal)
  const { kind = 'manual', reference = '', currency = 'USD', donationUrl = '', automation, display } = goal ?? {}
  const { donorScroller, hospitalName = '', message = '', artworkId = '' } = display ?? {}
  const usual = { reminder: { platforms: writablePlatforms } }
  const { reminder, alert } = normalizeCharityAutomation(automation ?? usual)
  return JSON.stringify([
    [kind, reference, currency, donationUrl, normalizeDonorScroller(donorScroller), hospitalName, message, artworkId],
    [{ ...reminder, platforms: reminder.platforms.toSorted() }, alert],
    [layout.charityLabel ?? USUAL_CHARITY_LABEL, layout.charityCurrent ?? 0],
    layout.charityTarget ?? USUAL_CHARITY_TARGET,
  ])
}

/** The same fundraiser, shown as the other format shows its own. */
export function goalWithPresentation(shared: unknown, there: CharityLayout): CharityGoal | undefined {
  const goal = normalizeCharityGoal(shared)
  const own = normalizeCharityGoal(there.charityGoal)?.display
  if (!goal || !own) return goal
  const { artworkId: _, ...kept } = own
  const { donorScroller, hospitalName = '', message = '', artworkId } = goal.display ?? {}
  const display = { ...kept, ...(donorScroller && { donorScroller }), hospitalName, message, artworkId }
  return normalizeCharityGoal({ ...goal, display })
}

/** What of a fundraiser a layout can show. Only Extra Life names its donors. */
function widgetsOf({ charityEnabled, charityGoal }: CharityLayout): ('charity' | 'donor-scroller')[] {
  const goal = normalizeCharityGoal(charityGoal)
  const namesDonors = goal && isExtraLife(goal) && goal.display?.donorScroller?.enabled
  return [...(charityEnabled ? (['charity'] as const) : []), ...(namesDonors ? (['donor-scroller'] as const) : [])]
}

/** The fields, and what they switch on where viewers see it, as if it had been added in the editor. */
function withPlaces(layout: OverlayStudioFormatLayout, fields: CharityFields): Partial<OverlayStudioFormatLayout> {
  const edited = { ...layout, ...fields }
  const [before, after] = [widgetsOf(layout), widgetsOf(edited)]
  const brought = after.filter((id) => !before.includes(id))
  // Another kind of fundraiser names no donors: until this one comes back, they take no room on the picture.
  const gone = before.filter((id) => !after.includes(id) && isSwitchedOn(edited, id))
  if (brought.length + gone.length === 0) return fields
  let shown = { ...layout, hiddenWidgetIds: [...new Set([...layout.hiddenWidgetIds, ...gone])] }
  for (const id of brought) shown = { ...shown, ...withWidgetShown(shown, id, true) }
  return { ...fields, widgets: shown.widgets, hiddenWidgetIds: shown.hiddenWidgetIds }
}

/** The project with the fundraiser of another one, in both of its formats. */
export function withFundraiserOf(
  project: OverlayStudioScene,
  { charityGoal, charityLabel, charityCurrent, charityTarget }: CharityLayout,
): OverlayStudioScene {
  return withEachLayout(project, () => ({ charityGoal, charityLabel, charityCurrent, charityTarget }))
}

/** The layouts of other projects whose fundraiser runs, one for each project. */
export function fundraisersBeside(
  { scenes }: OverlayStudioConfig,
  { id }: Pick<OverlayStudioScene, 'id'>,
): OverlayStudioFormatLayout[] {
  return scenes.flatMap(({ formatLayouts }) => {
    const running = Object.values(formatLayouts).filter((layout) => layout.charityEnabled && !isEmptyFundraiser(layout))
    return running.filter((layout) => layout.id !== id).slice(0, 1)
  })
}

/** The fundraiser for a project without one: what the creator has entered on the open project, else one that runs. */
export function fundraiserFor(
  config: OverlayStudioConfig,
  project: OverlayStudioScene,
  seen: string,
): OverlayStudioFormatLayout | undefined {
  const { canvasFormat, formatLayouts } = projectOf(config, config.activeScene)
  const open = formatLayouts[canvasFormat]
  if (!isEmptyFundraiser(open)) return open
  const others = fundraisersBeside(config, project)
  return others.find(({ id }) => id === seen) ?? others[0]
}

/**
 * What to save so that the open layout has these fields. What they say of the fundraiser itself holds for the project's
 * other format as well; how it is shown there stays as it is.
 */
export function withCharity(config: OverlayStudioConfig, fields: CharityFields): Partial<OverlayStudioConfig> {
  const { id, canvasFormat } = projectOf(config, config.activeScene)
  const here: OverlayStudioFormatLayout = projectLayout(config, id, canvasFormat)
  const edited = { ...here, ...fields }
  const changed = withLayoutFields(config, id, canvasFormat, withPlaces(here, fields))
  if (charityInformationKey(edited) === charityInformationKey(here)) return changed
  const other = otherFormat(canvasFormat)
  const there = projectLayout(config, id, other)
  const { charityLabel, charityCurrent, charityTarget } = edited
  const charityGoal = goalWithPresentation(edited.charityGoal, there)
  const shared = { charityLabel, charityCurrent, charityTarget, charityGoal }
  return { ...changed, ...withLayoutFields({ ...config, ...changed }, id, other, withPlaces(there, shared)) }
}

/** The card is shown in the open layout, also where an emptied canvas hides it while the fundraiser goes on. */
export function withCharityCard(config: OverlayStudioConfig): OverlayStudioConfig {
  const { id, canvasFormat } = projectOf(config, config.activeScene)
  const shown = withWidgetShown(projectLayout(config, id, canvasFormat), 'charity', true)
  return { ...config, ...withLayoutFields(config, id, canvasFormat, shown) }
}
