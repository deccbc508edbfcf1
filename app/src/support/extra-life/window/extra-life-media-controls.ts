/*
 * Builds a card that previews the built-in clips and, when it is given a `user`, imports the
 * chosen clip and saves it into the open project's config. A click runs `use`, which guards
 * against a second run and reports the outcome, and `put`, which imports, reloads, checks and
 * saves in that order. `update` redraws the controls and ends a preview that belongs to another
 * creator, project or format.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  allowUnless,
  createButton,
  createCard,
  createChoiceField,
  createStatusLine,
  element,
  setText,
  whenUnseen,
} from '../../../base/page-tools/window/index.ts'
import type { StudioCard, StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import type { AlertDesk } from '../../alerts/window/index.ts'
import { openGoal } from '../../charity/charity-settings.ts'
import { isExtraLife } from '../../fundraiser/charity-goal.ts'
import { withClipShown, withDonationClip } from '../clip-choice.ts'
import { type ExtraLifeClip, extraLifeClip, extraLifeMedia } from '../extra-life-media.ts'
import { createClipPreview } from './clip-preview.ts'
import type { ExtraLifeBridge } from './extra-life-bridge.ts'

const texts = {
  title: 'Built-in Extra Life artwork, animations & break clips',
  help: 'Preview these originals privately. Original top banners keep their landscape proportions in either orientation; their blank donation square is artwork, not a working QR code. Use your fundraiser widget for the donation link and scannable QR. Donation animations play once. Break visuals loop silently when added to a project. Choose Landscape or Portrait in Project Editor; each keeps its own size and placement. The wings clip has audio; video audio stays off unless enabled in donation settings. It is an alert visual, not an automatic scene transition.',
  working: 'Working… please wait.',
  needsExtraLife: 'Donation animations need an Extra Life fundraiser connected.',
  notReady: 'Connect this computer and load the project first.',
  adding: 'Adding verified Extra Life media…',
  saving: 'Saving Extra Life media…',
  failed: 'Media could not be added. Existing settings are preserved.',
  changed: 'Your account, project or orientation changed. Reopen its media controls.',
  edited: 'Your project was edited while media was importing. Review it before choosing the preset again.',
  unconfirmed: 'Media save unconfirmed. Reopen the saved project to review its state before trying again.',
} as const

/**
 * Keyed by each clip kind, so a new kind won't compile until it has both texts: `update` reads
 * `button`, `use` reads `done`.
 */
const uses: Readonly<Record<ExtraLifeClip['kind'], { button: string; done: string }>> = {
  donation: {
    button: 'Use donation animation',
    done: 'Animation selected and saved. Donation alerts keep their existing Enabled setting.',
  },
  break: {
    button: 'Add looping break clip to project',
    done: 'Break clip added. Position, hide or lock it in Project Editor.',
  },
  banner: {
    button: 'Add original banner to project',
    done: 'Original banner added. Position, hide or lock it in Project Editor. Use the charity widget for your working donation QR.',
  },
}

/** Offers the clips that ship with the Extra Life look: to be seen in private, and to be used where the page can do that. */
export function createExtraLifeMediaControls(
  { editing, shell }: StudioTools,
  user?: Pick<AlertDesk, 'book'> & Pick<ExtraLifeBridge, 'importExtraLifeMedia'>,
): StudioCard {
  const status = createStatusLine()
  const preview = createClipPreview(shell.settings.overlayOrigin, editing, (words, tone) => status.say(words, tone))
  const choice = createChoiceField(
    'Extra Life media',
    extraLifeMedia.map(({ id, name }) => ({ value: id, label: name })),
  )
  const look = createButton('Preview privately', 'secondary', () => {
    // A hospital name can stay saved after the fundraiser's kind changes, so it is passed on only
    // while the kind is participant or team.
    const { display, kind } = openGoal(editing.layout)
    preview.play(chosen(), isExtraLife({ kind }) ? (display?.hospitalName ?? '') : '')
  })
  // Has no label until `update` writes the one for the chosen kind. Without a `user` it stays
  // hidden, and `use` would return at once.
  const useIt = createButton('', 'secondary', () => void use(chosen()), { hidden: !user })
  const root = createCard(
    { title: texts.title, findBy: 'banner, break clip, donation animation' },
    element('div', { class: 'clipChoice' }, choice.root, element('div', { class: 'actions' }, look, useIt)),
    preview.root,
    status.root,
    element(
      'section',
      { class: 'helpSection' },
      element('h4', { class: 'sectionHeading', text: 'How each of them is used' }),
      element('p', { class: 'help', text: texts.help }),
    ),
  )
  let isBusy = false
  // No key is ever empty, so the first `update` calls `stop`, which does nothing while the preview
  // is hidden.
  let shownKey = ''

  // The options are made from `extraLifeMedia`, which is what the `!` relies on.
  const chosen = () => extraLifeClip(choice.read())!
  /** Where a clip would go: it must not land in another project, or with another creator. */
  const keyOf = () => JSON.stringify([editing.creator, editing.project.id, editing.project.canvasFormat])

  /** Adds the clip to the creator's media, and then to what they have open. */
  async function put(clip: ExtraLifeClip, { book, importExtraLifeMedia }: NonNullable<typeof user>): Promise<void> {
    // Key and revision are taken before the first await, as the creator can switch projects or go
    // on editing during the import.
    const key = keyOf()
    const { creator: creatorId, revision } = editing
    const isAlert = clip.kind === 'donation'
    // Throws instead of returning, so that `use` can't go on to report the clip as done.
    const check = () => {
      if (keyOf() !== key) throw new Error(texts.changed)
    }
    // Donation clips are imported for alerts, breaks and banners for the studio.
    const asset = await importExtraLifeMedia({ id: clip.id, purpose: isAlert ? 'alert' : 'studio', creatorId })
    check()
    // Reloading waits too, so the key is checked again after it.
    await (isAlert ? book.load() : editing.load())
    check()
    // An edit made meanwhile shows as another revision. It stops here, before the config is
    // changed.
    if (editing.revision !== revision) throw new Error(texts.edited)
    try {
      await editing.saveChange(
        (config) => (isAlert ? withDonationClip(config, asset.id, clip) : withClipShown(config, asset.id)),
        texts.saving,
      )
    } catch {
      // Once a save has begun, its failure doesn't tell whether it was stored. `texts.failed`
      // promises that settings are preserved, so this case has words of its own.
      throw new Error(texts.unconfirmed)
    }
  }

  async function use(clip: ExtraLifeClip): Promise<void> {
    if (isBusy || !user) return
    isBusy = true
    update()
    status.say(texts.adding)
    try {
      await put(clip, user)
      status.say(uses[clip.kind].done, 'good')
    } catch (error) {
      status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
    isBusy = false
    update()
  }

  function update(): void {
    const key = keyOf()
    // Turning the project from landscape to portrait changes the key as well, and so ends the
    // preview.
    if (key !== shownKey) stop()
    shownKey = key
    const { kind } = chosen()
    // Only donation clips depend on the kind of fundraiser; breaks and banners can be added with
    // any.
    const isMissing = kind === 'donation' && !isExtraLife(openGoal(editing.layout))
    const missing = isMissing ? texts.needsExtraLife : ''
    // Being busy comes first, then an unready project, then the missing fundraiser. A donation
    // clip under a manual fundraiser thus shows `working` during an import and `needsExtraLife`
    // afterwards.
    const obstacle = isBusy ? texts.working : editing.ready ? missing : texts.notReady
    setText(useIt, uses[kind].button)
    allowUnless(useIt, obstacle)
    look.disabled = isBusy
    choice.enable(!isBusy)
  }

  function stop(): void {
    // With no preview showing, the status line keeps its words, such as the result of `use`.
    if (preview.root.hidden) return
    preview.stop()
    status.say('')
  }
  choice.control.addEventListener('change', () => {
    // The key doesn't include the chosen clip, so `update` alone would leave the previous clip
    // playing.
    stop()
    update()
  })
  whenUnseen(root, stop)
  return { root, update }
}
