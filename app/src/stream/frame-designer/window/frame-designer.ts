/*
 * Shows the two buttons of the frame designer in the overlay editor and runs what they open.
 * Entering the editor's route asks the main process what is available, and the answer decides
 * whether the main button describes a change or opens the setup. One field holds the open review
 * or computer check, so opening one ends the other. Each change of project, selection or status
 * tests whether that review still fits and then redraws the buttons. A reviewed design is saved
 * through the editing session, together with its receipt.
 */
import './frame-designer.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayDesignSession } from '../../design-requests/design-session.ts'
import { createDesignPreview, keepForRecovery, openOverlayDesignReview } from '../../design-requests/window/index.ts'
import type { LocalDesignReceipt, OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { completeOverlayWidgets } from '../../overlay-projects/overlay-starters.ts'
import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import { projectsOpen, type StudioTools } from '../../overlay-studio/window/index.ts'
import type { Selection } from '../../project-editor/window/index.ts'
import type { FrameDesignerBridge, LocalDesignStatus } from '../bridge.ts'
import { isLocalDesignTarget } from '../frame-policy.ts'
import { createLocalDesignIntentSession, type LocalDesignContext } from './frame-session.ts'
import { openLocalAiHardwareCheck } from './hardware-check.ts'

const texts = {
  describe: 'Describe a frame change',
  setUp: 'Set up local frame design',
  setupOpened: 'Setup opened. Close Tavrin normally when setup asks, then reopen Tavrin after installation.',
  setupFailed: 'Local frame design setup could not be opened.',
  unavailable:
    'On-device frame design is unavailable. Your saved project is unchanged; manual editing remains available.',
  saving: 'Saving reviewed local frame…',
  unconfirmed:
    'Local design save unconfirmed. Reopen the saved project before requesting another Apply; the private preview and recovery are kept.',
  help: 'Describe changes to this unlocked camera or gameplay frame only. Other items, media and output settings stay unchanged.',
  placeholder: 'Set border style to solid and set border color to purple',
} as const

/**
 * Keyed by the source that answers. 'unavailable' has no entry, so it has to be ruled out before
 * the lookup.
 */
const words = {
  'local-model': {
    title: 'Design this frame · on-device preview',
    note: 'Runs on this computer. Requests stay in this review session; Apply saves the reviewed design locally. Exact supported edits are handled directly; other requests use the local model. Position, width, opacity and existing borders only.',
  },
  'injected-test-provider': {
    title: 'Preview a selected frame change · internal test',
    note: 'Synthetic test provider · no AI model is running. Requests remain in this review session only.',
  },
} as const

/** A review that is open, or is being opened. */
interface OpenReview {
  cancel: AbortController
  /** Throws once the editor shows something else. Absent while nothing may end the review. */
  valid?: (() => void) | undefined
}

/** Where the service's owner describes a change of the selected frame, and first of all sets up what answers. */
export class FrameDesigner {
  readonly root: HTMLElement
  readonly #tools: StudioTools
  readonly #bridge: FrameDesignerBridge & OverlayProjectsBridge
  readonly #selection: Selection
  readonly #button = createButton(texts.describe, 'secondary', () => void this.#press())
  readonly #check = createButton('Check this computer', 'quiet', () => this.#inspect())
  readonly #status = createStatusLine()
  #source: LocalDesignStatus['source'] = 'unavailable'
  /**
   * True only if design itself is unavailable and its setup is not. It decides the main button's
   * text and what a press does.
   */
  #setupAvailable = false
  /**
   * Shared by the design review and the computer check. Late callbacks compare it by identity, to
   * tell whether they still belong to what is open.
   */
  #review: OpenReview | undefined
  /**
   * Keeps the main button disabled from the press until the review or the setup has opened or
   * failed.
   */
  #opening = false
  #route = ''
  /** Rises with every route, so that a late answer shows nothing. */
  #visit = 0

  constructor(tools: StudioTools, bridge: FrameDesignerBridge & OverlayProjectsBridge, selection: Selection) {
    this.#tools = tools
    this.#bridge = bridge
    this.#selection = selection
    this.#button.dataset.localDesignLauncher = ''
    this.#check.dataset.localAiHardware = ''
    // Both buttons stay hidden until the main process has answered for the editor's route.
    this.#offer(false)
    this.root = element('div', { class: 'designDesk frameDesigner' }, this.#button, this.#check, this.#status.root)
    const { navigation, status } = tools.shell
    navigation.onRoute((route) => void this.#routeChanged(route))
    for (const follow of [tools.editing, selection]) follow.onChange(() => this.#contextChanged())
    status.draw(() => this.#contextChanged())
    // The route that is already open is handled here, as the listener above may hear only of later
    // ones.
    void this.#routeChanged(navigation.route)
  }

  async #routeChanged(route: string): Promise<void> {
    // The same route reported again must not close an open review.
    if (route === this.#route) return
    this.#route = route
    this.#visit += 1
    const visit = this.#visit
    // What belongs to the old route is cleared before anything is awaited, so no old button or
    // review stays while the answer is on its way.
    this.#close()
    this.#source = 'unavailable'
    this.#offer(false)
    if (route !== 'overlay-editor') return
    const status = await this.#ask()
    // If the user left and came back during the wait, the route is equal again but the visit is
    // not: the answer to visit 1 is dropped once visit 2 has begun.
    if (visit !== this.#visit) return
    this.#source = status.available ? status.source : 'unavailable'
    this.#setupAvailable = status.setupAvailable
    setText(this.#button, this.#setupAvailable ? texts.setUp : texts.describe)
    this.#offer(status.available || this.#setupAvailable)
    this.#update()
  }

  /** One that can't answer isn't there. */
  async #ask(): Promise<LocalDesignStatus & { setupAvailable: boolean }> {
    try {
      const status = await this.#bridge.localDesignStatus()
      // The setup is asked about only where design can't answer, so the two are never offered
      // together.
      const setup = status.available ? { available: false } : await this.#bridge.localDesignSetupStatus()
      return { ...status, setupAvailable: setup.available }
    } catch {
      return { available: false, source: 'unavailable', setupAvailable: false }
    }
  }

  /** Who asks, and about what. */
  #access(): Pick<LocalDesignContext, 'creatorId' | 'sessionId' | 'allowed' | 'target' | 'clean'> {
    const { editing, shell } = this.#tools
    const { state, creator } = editing
    // A key such as 'widget:camera' becomes 'camera'. Anything that is no local design target
    // counts as nothing selected.
    const selected = this.#selection.key?.replace(/^widget:/, '')
    const target = isLocalDesignTarget(selected) ? selected : null
    const owner = shell.status.current?.accountEntitlement.serviceAdministratorRole === 'owner'
    return {
      creatorId: creator || null,
      sessionId: shell.status.creator,
      allowed: projectsOpen(this.#tools) && shell.status.connected && owner && target !== null,
      target,
      clean: !state.dirty && !state.saving && !state.localReviewUnconfirmed,
    }
  }

  #context(): LocalDesignContext {
    const { project, revision } = this.#tools.editing
    const { id: projectId, canvasFormat: format } = project
    // The whole object is later compared as JSON with the one from the start of the review, so any
    // field added here can end a review when it changes.
    return { ...this.#access(), revision, projectId, format, scene: completeOverlayWidgets(project) }
  }

  #offer(offered: boolean): void {
    for (const button of [this.#button, this.#check]) show(button, offered)
  }

  #update(): void {
    if (this.#button.hidden) return
    const { allowed, clean, target } = this.#access()
    // The lock is read from the current layout. A frame that is missing from it counts as not
    // free.
    const free = this.#tools.editing.layout.widgets.some(({ id, locked }) => id === target && !locked)
    // The check of the computer is looser: it needs neither a saved project nor an unlocked frame,
    // as it changes nothing.
    setFlag(this.#button, 'disabled', !(allowed && clean && free) || this.#opening)
    setFlag(this.#check, 'disabled', !allowed)
  }

  #contextChanged(): void {
    // A review without valid passes here, either because it is still opening or because its save
    // is running.
    try {
      this.#review?.valid?.()
    } catch {
      this.#close()
    }
    this.#update()
  }

  #close(): void {
    this.#review?.cancel.abort()
    this.#review = undefined
  }

  async #press(): Promise<void> {
    this.#opening = true
    this.#update()
    this.#status.say('')
    try {
      // Awaited inside the try, so that the button is freed only after the opening has ended,
      // whichever way.
      await (this.#setupAvailable ? this.#openSetup() : this.#describe())
    } finally {
      this.#opening = false
      this.#update()
    }
  }

  /** Says what this computer could carry, for as long as the same owner asks. */
  #inspect(): void {
    this.#close()
    // The default parameter reads the access anew at each call. The target itself is left out:
    // going from camera to gameplay keeps the check open, while selecting chat turns allowed to
    // false and ends it.
    const ownerOf = ({ creatorId, sessionId, allowed } = this.#access()) =>
      JSON.stringify([creatorId, sessionId, allowed])
    const owner = ownerOf()
    const valid = () => {
      if (ownerOf() !== owner) throw new Error(texts.unavailable)
    }
    const review = { cancel: new AbortController(), valid }
    this.#review = review
    const dialog = openLocalAiHardwareCheck(() => this.#bridge.localDesignHardware(), review.cancel.signal)
    dialog.addEventListener('close', () => {
      // The close event comes after close() has returned, when another review may be open already.
      // That one must not be cleared.
      if (this.#review === review) this.#review = undefined
    })
  }

  async #openSetup(): Promise<void> {
    try {
      await this.#bridge.openLocalDesignSetup()
      this.#status.say(texts.setupOpened, 'good')
    } catch (error) {
      this.#status.say(friendlyBridgeError(error, texts.setupFailed), 'bad')
    }
  }

  async #describe(): Promise<void> {
    this.#close()
    // Has no valid yet. Changes made during the opening are caught by the explicit valid() below.
    const review: OpenReview = { cancel: new AbortController() }
    this.#review = review
    const { session, open, valid } = createLocalDesignIntentSession({
      client: this.#bridge,
      current: () => this.#context(),
      preserve: (baseline) => keepForRecovery(this.#bridge, baseline),
      save: (scene, receipt) => {
        // Applying changes the project by itself, and its outcome is still to be read.
        review.valid = undefined
        return this.#save(scene, receipt)
      },
    })
    try {
      await open()
      // Another review or a new route took over during the wait, so this session is closed without
      // showing anything.
      if (this.#review !== review) return session.close()
      valid()
      this.#show(session, review)
      // Set only once the dialog stands. From here on each change in the editor may end the
      // review.
      review.valid = valid
    } catch {
      // A failure of a review that was already replaced stays silent and must not close its
      // successor.
      if (this.#review !== review) return
      this.#close()
      session.close()
      this.#status.say(texts.unavailable, 'bad')
    }
  }

  #show(session: OverlayDesignSession, review: OpenReview): void {
    // Caught by #describe, which closes the session and shows the same sentence in the status
    // line.
    if (this.#source === 'unavailable') throw new Error(texts.unavailable)
    const { title, note } = words[this.#source]
    const { render, ...preview } = createDesignPreview(this.#tools)
    const { help, placeholder } = texts
    const shown = { title, help, note, placeholder, ...preview }
    const dialog = openOverlayDesignReview(session, render, review.cancel.signal, shown)
    dialog.addEventListener('close', () => {
      if (this.#review === review) this.#review = undefined
    })
  }

  async #save({ id, canvasFormat, widgets }: OverlayStudioScene, receipt: LocalDesignReceipt): Promise<void> {
    const saved = await this.#tools.editing.saveReviewed(
      (config) => withLayoutFields(config, id, canvasFormat, { widgets }),
      (edit, creator) => this.#bridge.saveOverlayStudio(edit, creator, undefined, receipt),
      texts.saving,
    )
    // A save that isn't confirmed has to fail here, since a normal return tells the session that
    // the draft is surely saved.
    if (!saved) throw new Error(texts.unconfirmed)
  }
}
