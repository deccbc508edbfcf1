import { normalizeCharityGoal } from '../../support/fundraiser/charity-goal.ts'
import { extraLifeHospitalGoal } from '../../support/fundraiser/hospital-goal.ts'
import type { Editing } from '../overlay-projects/editing.ts'
import { withLayoutFields } from '../overlay-projects/project-layout.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'
import { type DesignFields, projectDesignFields } from './library-designs.ts'

/** What wears a design: the whole project, or one widget that has its own. */
export type DesignScope = 'project' | 'goal' | 'charity'

const NOT_READY = 'Connect this computer and load the project before changing its design.'
const NO_CAMPAIGN =
  'Choose your Extra Life participant or team campaign in the editor first. Your existing fundraiser is unchanged.'
const UNCONFIRMED =
  'Design save unconfirmed. Your selection is kept in the designer. Reopen the saved project to review its state before trying Apply again.'

/** The open layout's fields with a design; without one, it wears its theme again, and a widget what the project wears. */
export function designFields(scope: DesignScope, design: StreamDesignSettings | undefined): DesignFields {
  return scope === 'project' ? projectDesignFields(design) : { [`${scope}Design`]: design }
}

/**
 * Extra Life's design shows the creator's own fundraiser there, in its own layout. The card alone can't wear it for another
 * one.
 */
function withFundraiser({ layout }: Editing, fields: DesignFields): DesignFields {
  const isExtraLife = (design: unknown) => normalizeStreamDesign(design)?.collection === 'extra-life'
  const dressesCard = isExtraLife(fields.charityDesign)
  const dressesAll = isExtraLife(fields.design) && normalizeStreamDesign(fields.design)?.parts !== 'frames'
  if (!dressesCard && !dressesAll) return fields
  const charityGoal = extraLifeHospitalGoal(normalizeCharityGoal(layout.charityGoal))
  if (charityGoal) return { ...fields, charityGoal, charityEnabled: true }
  if (dressesCard) throw new Error(NO_CAMPAIGN)
  return fields
}

/** Saves designs of the open layout at once. What can't be saved is taken back, with a sentence for the creator. */
export async function saveDesign(editing: Editing, fields: DesignFields): Promise<void> {
  if (!editing.ready) throw new Error(NOT_READY)
  const wanted = withFundraiser(editing, fields)
  const { id, canvasFormat } = editing.project
  try {
    const words = 'Saving design and project visibility…'
    await editing.saveChange((config) => withLayoutFields(config, id, canvasFormat, wanted), words)
  } catch {
    throw new Error(UNCONFIRMED)
  }
}
