/*
 * Replaces a design in a fixed order: ask, save what is there, have a restore point kept, change,
 * save again. The project can change during each wait, so it is compared before going on. A
 * refusal by the creator, or a project that moved on, ends the run with false and without words;
 * other outcomes are reported through say.
 */
import type { StatusLine } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { withProject } from '../../overlay-projects/project-list.ts'

export interface Replacement {
  question: string
  /** What becomes of the open project. */
  change(project: OverlayStudioScene): OverlayStudioScene
  /** "The starter was not applied." */
  refused: string
  done(project: OverlayStudioScene): string
  say: StatusLine['say']
}

/** Answers whether the design was replaced and saved. */
export type ReplaceDesign = (replacement: Replacement) => Promise<boolean>

const texts = {
  unsaved: 'The project save was not confirmed. Its design is unchanged.',
  noWayBack: 'Recovery was not confirmed.',
  notKept: 'Could not preserve your previous design.',
  unconfirmed: 'Design save unconfirmed. Use Restore before design change if needed.',
  applying: 'Replacing the design…',
} as const

/** Replaces what the open project shows once its creator agrees. The way back is kept before anything changes. */
export function createReplaceDesign(
  { frame }: Pick<Shell, 'frame'>,
  editing: Editing,
  bridge: Pick<OverlayProjectsBridge, 'overlayRestorePoint'>,
): ReplaceDesign {
  return async ({ question, change, refused, done, say }) => {
    const { project, creator } = editing
    if (!(await frame.confirmInApp(question))) return false
    // The restore request carries an id but no design, so the current design has to be saved
    // before it.
    if (!(await editing.save())) {
      say(texts.unsaved, 'bad')
      return false
    }
    const saved = editing.project
    // Edits made during the wait are accepted, as saved is read anew; another project or account
    // is not.
    if (editing.creator !== creator || saved.id !== project.id) return false
    const request = { action: 'save', projectId: saved.id, kind: 'starter', expectedCreatorId: creator } as const
    try {
      const kept = await bridge.overlayRestorePoint(request)
      // Stricter than the check above: an edit made since the request may be missing from the
      // restore point, so a different object ends the run.
      if (editing.project !== saved) return false
      if (!kept) {
        say(`${texts.noWayBack} ${refused}`, 'bad')
        return false
      }
      editing.changeAll((config) => withProject(config, change(saved)), texts.applying)
      const applied = await editing.save('Saving your new design…')
      say(applied ? done(saved) : texts.unconfirmed, applied ? 'good' : 'bad')
      // False here doesn't mean an unchanged design: the change is made, and only its save is
      // unconfirmed.
      return applied
    } catch {
      say(`${texts.notKept} ${refused}`, 'bad')
      return false
    }
  }
}
