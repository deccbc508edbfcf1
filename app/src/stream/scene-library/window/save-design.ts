import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'
import type { StreamDesignSettings } from '../../stream-design/stream-design.ts'
import type { DesignScope } from '../library-designs.ts'
import type { LibraryView } from '../library-search.ts'
import { bringsFundraiser, lacksFundraiser, wornFields } from '../worn-design.ts'

/** Why nothing can be added while no project is open, by what it would be. */
export const notReady: Partial<Record<LibraryView, string>> = {
  themes: 'Connect this computer and load the project before adding a theme.',
  effects: 'Connect this computer and load the project before adding an effect.',
}

const texts = {
  noCharity: 'Enable Charity in the editor before showing your fundraiser. Your design selection is kept.',
  noCampaign:
    'Choose your Extra Life participant or team campaign in the editor first. Your existing fundraiser is unchanged.',
  saving: 'Saving design and project visibility…',
  unconfirmed:
    'Design save unconfirmed. Your selection is kept in the designer. Reopen the saved project to review its state before trying Apply again.',
} as const

export type DesignTools = Pick<StudioTools, 'editing' | 'widgets' | 'switches' | 'shell'>

/**
 * Saves a design of the open layout at once, or takes it off. An Extra Life design brings the creator's own fundraiser on
 * stream, in its layout. What can't be saved is taken back, with a sentence for the creator.
 */
export async function saveDesign(
  { editing, widgets, switches, shell }: DesignTools,
  scope: DesignScope,
  design: StreamDesignSettings | undefined,
): Promise<void> {
  if (!editing.ready) throw new Error(notReady.themes)
  const { layout } = editing
  const { id, canvasFormat } = editing.project
  const isForFundraiser = bringsFundraiser(scope, design)
  const showsFundraiser = isForFundraiser || (scope === 'charity' && design)
  if (showsFundraiser && !widgets.offered(switches.list).includes('charity')) throw new Error(texts.noCharity)
  if (lacksFundraiser(layout, scope, design)) throw new Error(texts.noCampaign)
  const fields = wornFields(layout, scope, design)
  try {
    await editing.saveChange(
      (config) => withLayoutFields(config, id, canvasFormat, fields),
      texts.saving,
      texts.unconfirmed,
    )
  } catch {
    throw new Error(texts.unconfirmed)
  }
  if (!isForFundraiser) return
  shell.navigation.openSidebarRoute('charity')
  shell.navigation.focusFoundControl('#charityLook')
}
