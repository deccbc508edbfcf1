/*
 * Opens a design review for the project being edited, and carries its result back into the editor.
 * `open` first settles unsaved edits, then asks for an optional model, and builds a session whose
 * callbacks read the live project, keep a recovery copy and save. The preview and the session then
 * go to the review dialog. One abort controller stands for the current review: a newer review or a
 * change of creator aborts it, and the dialog closes with it.
 */
import { createButton, createStatusLine, element } from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { completeOverlayWidgets } from '../../overlay-projects/overlay-starters.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { designFieldsOf } from '../../overlay-projects/project-fields.ts'
import { withLook } from '../../overlay-projects/with-theme.ts'
import { projectsOpen, type StudioTools } from '../../overlay-studio/window/index.ts'
import { WIDGET_OFF } from '../../overlay-widgets/window/index.ts'
import type { DesignRequestsBridge } from '../bridge.ts'
import type { OverlayDesignContext } from '../design-generator.ts'
import { createOverlayDesignSession } from '../design-session.ts'
import { createWishProvider } from '../wish-provider.ts'
import { createDesignPreview, keepForRecovery } from './design-preview.ts'
import { openOverlayDesignReview } from './design-review.ts'
import { openModelReview } from './model-review.ts'

const texts = {
  busy: 'Your project isn’t saved yet. Save it before you describe a change.',
  nobody: 'Sign in before you describe a change, so that your current design can be recovered.',
  saving: 'Saving your new design…',
  unconfirmed: 'The design may not be saved.',
} as const

type Bridge = DesignRequestsBridge & Pick<OverlayProjectsBridge, 'overlayRestorePoint' | 'saveOverlayStudio'>

/** Where a creator says what should change about the open project. */
export class DesignDesk {
  readonly root: HTMLElement
  readonly #tools: StudioTools
  readonly #bridge: Bridge
  readonly #status = createStatusLine()
  /**
   * Stays set after its dialog is closed. A late abort then does no harm, because the review's
   * `end` returns at once the second time.
   */
  #open: { creator: string; cancel: AbortController } | undefined

  constructor(tools: StudioTools, bridge: Bridge) {
    this.#tools = tools
    this.#bridge = bridge
    const button = createButton('Describe a change', 'secondary', () => void this.open())
    this.root = element('div', { class: 'designDesk' }, button, this.#status.root)
    // Edits by the same creator leave the review open; only a different creator ends it.
    tools.editing.onChange(() => {
      if (this.#open?.creator !== tools.editing.creator) this.#open?.cancel.abort()
    })
  }

  async open(): Promise<void> {
    const { editing } = this.#tools
    this.#status.say('')
    if (!projectsOpen(this.#tools)) {
      this.#status.say(texts.nobody, 'waiting')
      return
    }
    // What is kept before a design is applied is the saved project.
    const { dirty, saving } = editing.state
    // A save already under way is waited for too. If it fails, `open` stops here, before an
    // earlier review is aborted.
    if ((dirty || saving) && !(await editing.save())) {
      this.#status.say(texts.busy, 'waiting')
      return
    }
    this.#open?.cancel.abort()
    const cancel = new AbortController()
    // Set before the next await, so that a change of creator or a second press during it can still
    // abort this opening.
    this.#open = { creator: editing.creator, cancel }
    const model = await openModelReview(this.#bridge, editing.project.id)
    if (cancel.signal.aborted) return
    const session = createOverlayDesignSession({
      current: () => this.#context(),
      provider: createWishProvider(model?.provider),
      // Answers only when the scene shows every one of the items and the studio offers none of
      // them. For poll and chat with chat offered, the result is undefined.
      unseen: (items, scene) => {
        const { widgets, switches } = this.#tools
        const offered = widgets.offered(switches.list)
        return items.every((id) => showsWidget(scene, id) && !offered.includes(id)) ? WIDGET_OFF : undefined
      },
      preserve: (baseline) => keepForRecovery(this.#bridge, baseline),
      save: (draft) => this.#save(draft, model?.id),
    })
    // `render` is passed on its own; what remains, `state` and `nameOf`, fits the dialog's words.
    const { render, ...words } = createDesignPreview(this.#tools)
    openOverlayDesignReview(session, render, cancel.signal, words)
  }

  /** The project as it is being edited, with a box for each item that it shows. */
  #context(): OverlayDesignContext {
    // Built afresh at each call, so the session meets the revision, creator and access of that
    // moment. An empty creator becomes null.
    const { editing, shell } = this.#tools
    return {
      creatorId: editing.creator || null,
      sessionId: shell.status.creator,
      revision: editing.revision,
      allowed: projectsOpen(this.#tools),
      scene: completeOverlayWidgets(editing.project),
    }
  }

  /** What a model had a part in is saved only while its review holds. */
  async #save(draft: OverlayStudioScene, review: string | undefined): Promise<void> {
    const { editing } = this.#tools
    // A function of the config, so the design fields are laid over whichever config the editor
    // passes in.
    const edit = (config: OverlayStudioConfig) => withLook(config, designFieldsOf(draft))
    if (review === undefined) {
      await editing.saveChange(edit, texts.saving)
      return
    }
    const saved = await editing.saveReviewed(
      edit,
      (fields, creator) => this.#bridge.saveOverlayStudio(fields, creator, review),
      texts.saving,
    )
    // Without this throw, a save that came to nothing would look like a success to whoever awaits
    // it.
    if (!saved) throw new Error(texts.unconfirmed)
  }
}
