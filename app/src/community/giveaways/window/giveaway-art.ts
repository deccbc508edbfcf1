/*
 * Takes one picture from the chooser into a giveaway field of the configuration. Unsaved project
 * changes are saved first, then the creator chooses, and the picture is hidden from the projects
 * and named in the field by a single save. Since the creator may do other things meanwhile, the
 * signed-in creator and `dirty` are looked at again after the chooser.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { StatusLine } from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge } from '../../../stream/overlay-projects/bridge.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { GiveawayLook } from '../../../stream/overlay-projects/giveaway-look.ts'
import { hideOverlayAssetEverywhere } from '../../../stream/overlay-projects/hide-overlay-asset.ts'

const texts = {
  restored: 'Save or discard your recovered project draft in Project Editor first.',
  saving: 'Saving your project changes first…',
  notSaved: 'Your project changes could not be saved yet, so no artwork was added. Try again after the project saves.',
  choosing: 'Choose an image…',
  none: 'No file selected.',
  changed:
    'Your project changed while choosing. Nothing was added to your stream. Save the project, then choose the artwork again.',
} as const

export interface ArtChoice {
  /**
   * Narrows the choice to look fields whose names end in `AssetId`, so no colour or position can
   * be given an id.
   */
  field: Extract<keyof GiveawayLook, `${string}AssetId`>
  status: Pick<StatusLine, 'say'>
  chosen: string
  failed: string
}

/** Lets the creator choose a picture that belongs to their giveaways alone: no project ever draws it by itself. */
export async function chooseReservedGiveawayArt(
  editing: Editing,
  bridge: Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'>,
  { field, status, chosen, failed }: ArtChoice,
): Promise<void> {
  // Remembered before the first wait, to notice a change of creator later.
  const { creator } = editing
  if (editing.state.restoredDraft) return status.say(texts.restored, 'waiting')
  if (editing.state.dirty) {
    status.say(texts.saving)
    if (!(await editing.save())) return status.say(texts.notSaved, 'bad')
  }
  status.say(texts.choosing)
  try {
    const picture = await bridge.chooseOverlayStudioAsset({ imageOnly: true, reserved: true })
    // The picture was chosen for someone else, so the note is emptied and nothing is saved.
    if (creator !== editing.creator) return status.say('')
    if (!picture) return status.say(texts.none)
    if (editing.state.dirty) return status.say(texts.changed, 'waiting')
    // The configuration lists the new picture by now.
    await editing.load()
    // Works on the configuration as just loaded; an older one wouldn't list the picture to hide.
    await editing.saveChange((config) => {
      const { assets, scenes } = hideOverlayAssetEverywhere(config, picture.id)
      return { assets, scenes, [field]: picture.id }
    })
    status.say(chosen, 'good')
  } catch (error) {
    status.say(friendlyBridgeError(error, failed), 'bad')
  }
}
