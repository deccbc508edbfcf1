import type { Editing } from '../overlay-projects/editing.ts'
import { withLayoutFields } from '../overlay-projects/project-layout.ts'
import type { StreamDesignSettings } from '../stream-design/stream-design.ts'
import { type DesignFields, projectDesignFields } from './library-designs.ts'

/** What wears a design: the whole project, or one widget that has its own. */
export type DesignScope = 'project' | 'goal' | 'charity'

const NOT_READY = 'Connect this computer and load the project before changing its design.'
const UNCONFIRMED =
  'Design save unconfirmed. Your selection is kept in the designer. Reopen the saved project to review its state before trying Apply again.'

/** The open layout's fields with a design; without one, it wears its theme again, and a widget what the project wears. */
export function designFields(scope: DesignScope, design: StreamDesignSettings | undefined): DesignFields {
  return scope === 'project' ? projectDesignFields(design) : { [`${scope}Design`]: design }
}

/** Saves designs of the open layout at once. What can't be saved is taken back, with a sentence for the creator. */
export async function saveDesign(editing: Editing, fields: DesignFields): Promise<void> {
  if (!editing.ready) throw new Error(NOT_READY)
  const { id, canvasFormat } = editing.project
  try {
    const words = 'Saving design and project visibility…'
    await editing.saveChange((config) => withLayoutFields(config, id, canvasFormat, fields), words)
  } catch {
    throw new Error(UNCONFIRMED)
  }
}
