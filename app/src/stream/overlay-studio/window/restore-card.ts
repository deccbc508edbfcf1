/*
 * Saves and restores designs of the open project, by a point saved by hand or one kept before a
 * design change. Each button goes through run, which locks the buttons, notes the project and
 * passes on to save or restore. Those two use editing for the project and the bridge for the
 * restore point, and leave what they throw to run.
 */
import { createButton, createCard, element, type StatusLine, setFlag } from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge, OverlayRestorePoint, RestorePointRequest } from '../../overlay-projects/bridge.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { withProject } from '../../overlay-projects/project-list.ts'
import { withDesignOf } from '../../overlay-projects/with-design.ts'
import { fundraiserStays } from './fundraiser-stays.ts'
import { createProjectStatus } from './project-status.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

type Kind = NonNullable<RestorePointRequest['kind']>
type Say = StatusLine['say']

const texts = {
  standing: 'Restore points apply to the selected project. Save one before experimenting.',
  saving: 'Saving the project and its restore point…',
  reading: 'Reading this project’s restore point…',
  notSaved: 'The project save was not confirmed. No new restore point was created.',
  saved: 'Restore point saved for this project. It remains available after restarting Tavrin.',
  none: {
    starter:
      'No automatic restore point for this project yet. One is saved when you apply a starter or a privately previewed look.',
    manual: 'No restore point for this project yet. Save one before changing its design.',
  },
  moved: 'The design changed while loading. Choose Restore saved design again.',
  canceled: 'Restore canceled. Your design is unchanged.',
  restored: 'Saved design restored. This project’s browser outputs are updated.',
  unconfirmed: 'Restore save unconfirmed. Keep this window open and check the project save status.',
  failed:
    'Could not save or read the restore point. Existing recovery data is unchanged. Check local storage and try again.',
} as const

/**
 * Names the design by the restore point's own scene, which may be called differently from the
 * project today. The last part is worked out from the same withDesignOf result that restore would
 * apply, so the question matches what a yes does.
 */
function questionOf({ scene, createdAt }: OverlayRestorePoint, project: OverlayStudioScene): string {
  const moment = new Date(createdAt).toLocaleString()
  return `Restore “${scene.name}” from ${moment}? This replaces the selected project’s design in both canvas formats and updates its browser outputs, including any on stream. Deleted media cannot be recovered. The restore point stays available.${fundraiserStays(project, withDesignOf(project, scene))}`
}

/** Keeps the open project's design as it is now, and brings an earlier one back. */
export function createRestoreCard(
  { editing, shell }: StudioTools,
  bridge: Pick<OverlayProjectsBridge, 'overlayRestorePoint'>,
): StudioCard {
  const standing = element('p', { class: 'help', text: texts.standing })
  const status = createProjectStatus(editing)
  const buttons = [
    createButton('Save a restore point', 'secondary', () => void run('save', 'manual')),
    createButton('Restore saved design', 'secondary', () => void run('read', 'manual')),
    createButton('Restore before design change', 'secondary', () => void run('read', 'starter')),
  ]
  const root = createCard(
    { title: 'Earlier designs', findBy: 'restore point, backup, recovery' },
    standing,
    element('div', { class: 'actions' }, ...buttons),
    status.root,
  )

  async function save(projectId: string, say: Say): Promise<void> {
    // Taken before the save, so the request names the account that pressed the button even if
    // another one is open by then.
    const { creator } = editing
    say(texts.saving)
    // Without a confirmed save no request goes out, since the request holds only the project's id
    // and not its latest edits.
    if (!(await editing.save('Saving before creating a restore point…'))) return say(texts.notSaved, 'bad')
    const request = { action: 'save', projectId, kind: 'manual', expectedCreatorId: creator } as const
    await bridge.overlayRestorePoint(request)
    say(texts.saved, 'good')
  }

  async function restore(projectId: string, kind: Kind, say: Say): Promise<void> {
    say(texts.reading)
    // This object is the yardstick for both checks below: any edit, and any other project, makes
    // editing.project a different one.
    const { project } = editing
    const request = { action: 'read', projectId, kind, expectedCreatorId: editing.creator } as const
    const point = await bridge.overlayRestorePoint(request)
    if (!point) return say(texts.none[kind])
    // What didn't change keeps its identity.
    if (editing.project !== project) return say(texts.moved, 'waiting')
    // The check before this keeps an outdated question from being asked; the one after it catches
    // edits made while the question stood. Without the second, the captured project would
    // overwrite them.
    if (!(await shell.frame.confirmInApp(questionOf(point, project)))) return say(texts.canceled)
    if (editing.project !== project) return say(texts.moved, 'waiting')
    editing.changeAll(
      (config) => withProject(config, withDesignOf(project, point.scene)),
      'Restoring the saved design…',
    )
    // The restored design is already in place by now, so a failed save leaves it open but
    // unconfirmed.
    if (await editing.save('Saving the restored design…')) say(texts.restored, 'good')
    else say(texts.unconfirmed, 'bad')
  }

  async function run(action: RestorePointRequest['action'], kind: Kind): Promise<void> {
    // Bound to the project that is open at the press, so a slow answer doesn't appear under
    // another one.
    const say = status.aboutOpenProject()
    // Locks all the buttons and not just the pressed one, so that a save and a restore from this
    // card can't overlap.
    for (const button of buttons) setFlag(button, 'disabled', true)
    const { id } = editing.project
    try {
      await (action === 'save' ? save(id, say) : restore(id, kind, say))
    } catch {
      say(texts.failed, 'bad')
    }
    // Reached after failures too, as the catch throws nothing on, and after each early return in
    // save and restore.
    for (const button of buttons) setFlag(button, 'disabled', false)
  }

  return { root, update: status.update }
}
