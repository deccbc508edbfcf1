/*
 * Edits one stream output at a time and sends its changes through the output setup. Choosing an
 * output copies its saved values into the fields; from then on the fields hold the draft, and draw
 * only refreshes buttons, the toggle and the status words around it. Saving is asynchronous, so
 * the output's id and a revision number are noted beforehand and compared afterwards, which keeps
 * a late answer from touching newer input. The toggle goes its own way and is saved as soon as it
 * is switched.
 */
import {
  createButton,
  createField,
  createSelect,
  createTextField,
  createToggleField,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { broadcastServerIdentity } from '../../destinations/destination.ts'
import {
  broadcastDestinationDraftKey,
  broadcastDestinationStatus,
  type DestinationDraft,
  type DestinationStatusAttempt,
} from '../../destinations/destination-status.ts'
import { type BroadcastPlatformId, broadcastPlatforms, savedBroadcastPlatform } from '../../destinations/platforms.ts'
import type { BroadcastRouteSummary } from '../../destinations/routes.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { OutputSetup } from './output-setup.ts'
import type { StudioState } from './studio-state.ts'

const NEW_OUTPUT = 'New output'
const SAVING = 'Protecting the stream destination on this computer. No stream is started…'
const SAVED = 'Stream destination saved. Verify the encoder if needed, then select Done and approve capture.'
const KEY_WANTED =
  'Enter the stream key of this server as well. A saved key is only ever sent to the server that it was saved with.'
const KEPT = ' Saved server and key are kept; save to remember this platform.'

/**
 * An unknown id falls back to the first preset, so callers always have a server and a help text.
 */
const presetOf = (id: string) => broadcastPlatforms.find((preset) => preset.id === id) ?? broadcastPlatforms[0]!

/** One output: its name, where it goes and the key for that. A saved key is never shown, nor sent to another server. */
export class DestinationForm {
  readonly root: HTMLElement
  readonly platform: HTMLSelectElement
  readonly #studio: StudioState
  readonly #setup: OutputSetup
  readonly #name = createTextField('Output name', { maxLength: 60 })
  readonly #server = createTextField('Server', { spellcheck: false, autocomplete: 'off', placeholder: 'rtmps://…' })
  readonly #key = createTextField('Stream key', {
    type: 'password',
    autocomplete: 'off',
    help: 'Kept protected on this computer and never shown again. Leave it empty to keep the saved one.',
  })
  readonly #canvas: HTMLSelectElement
  readonly #on = createToggleField('Turned on')
  readonly #help = element('p', { class: 'help' })
  readonly #status = element('p', { class: 'help', role: 'status' })
  readonly #save: HTMLButtonElement
  readonly #remove: HTMLButtonElement
  readonly #renew: HTMLButtonElement
  #id = 'primary'
  /**
   * The summary that the last draw used, kept to notice when another one has arrived.
   */
  #shown: BroadcastRouteSummary | undefined
  /**
   * The save under way or the one that failed, for the status words. Any edit drops it, since it
   * no longer speaks of what the fields hold.
   */
  #attempt: DestinationStatusAttempt | undefined
  /** Rises with every edit, so that a late answer leaves newer words alone. */
  #revision = 0

  constructor(studio: StudioState, setup: OutputSetup) {
    this.#studio = studio
    this.#setup = setup
    this.platform = createSelect<BroadcastPlatformId>(
      broadcastPlatforms.map(({ id, name }) => ({ value: id, label: name })),
      (id) => this.#choosePlatform(id),
    )
    this.#canvas = createSelect<BroadcastCanvas>(
      [
        { value: 'landscape', label: 'Landscape' },
        { value: 'portrait', label: 'Portrait' },
      ],
      () => {},
    )
    this.#save = createButton('Save stream destination', 'secondary', () => void this.#saveDraft())
    this.#remove = createButton('Remove this output', 'quiet', () => void this.#removeRoute())
    this.#renew = createButton('Start with an empty list', 'quiet', () => void setup.renew('outputs'))
    this.root = element(
      'section',
      { class: 'broadcastSettingsPart', 'aria-label': 'Stream destination' },
      element(
        'div',
        { class: 'fieldRow' },
        createField('Platform', this.platform),
        createField('Canvas', this.#canvas),
        this.#name.root,
      ),
      this.#help,
      element('div', { class: 'fieldRow' }, this.#server.root, this.#key.root),
      element('div', { class: 'formFoot' }, this.#save, this.#remove, this.#on.root, this.#status, this.#renew),
    )
    this.#on.control.addEventListener(
      'change',
      () => void this.#setup.changeRoute({ id: this.#id, enabled: this.#on.read() }),
    )
    const edit = ({ target }: Event) => {
      // That is saved at once, as in the list of outputs.
      if (target === this.#on.control) return
      this.#revision += 1
      this.#attempt = undefined
      this.draw()
    }
    this.root.addEventListener('input', edit)
    this.root.addEventListener('change', edit)
  }

  /**
   * Read from the current status each time, so it follows a refresh. Undefined means a new output
   * as well as a list that isn't there.
   */
  get #saved(): BroadcastRouteSummary | undefined {
    return this.#studio.now.status?.routes?.find(({ id }) => id === this.#id)
  }

  get editing(): string {
    return this.#id
  }

  /** A saved output, or a new one under this id. */
  edit(id: string): void {
    this.#id = id
    const saved = this.#saved
    const server = saved?.server ?? ''
    const platform = savedBroadcastPlatform(saved?.platform, server)
    this.#name.write(saved?.name ?? NEW_OUTPUT)
    // A new output starts on the canvas that the studio is editing.
    this.#canvas.value = saved?.canvas ?? this.#studio.now.editCanvas
    this.#server.write(server)
    this.platform.value = platform
    // Setting the select's value fires no change event, so the help has to be written here too.
    setText(this.#help, presetOf(platform).help)
    this.forgetKey()
  }

  /**
   * Empties the key and raises the revision, so that a save still under way won't put its result
   * on the form.
   */
  forgetKey(): void {
    this.#key.write('')
    this.#revision += 1
    this.#attempt = undefined
    this.draw()
  }

  /**
   * The draft tells that a key was typed but not the key itself, so neither the status words nor
   * the draft key made from it contain the secret.
   */
  #draft(): DestinationDraft {
    return {
      name: this.#name.read(),
      platform: this.platform.value as BroadcastPlatformId,
      canvas: this.#canvas.value as BroadcastCanvas,
      server: this.#server.read().trim(),
      keyEdited: this.#key.read().trim() !== '',
    }
  }

  draw(): void {
    const { status, busy } = this.#studio.now
    // A private preview doesn't lock the form, though it counts as running.
    const locked = this.#studio.running && !status?.preview.active
    // Nothing can be saved over what can't be read.
    const isLost = status?.routes === null
    for (const button of [this.#save, this.#remove]) setFlag(button, 'disabled', busy || locked || isLost)
    // Appears when the list of outputs is null; before any status has come, it is undefined and
    // the button stays hidden.
    show(this.#renew, isLost)
    setFlag(this.#renew, 'disabled', busy)
    const saved = this.#saved
    show(this.#remove, saved !== undefined)
    show(this.#on.root, saved !== undefined)
    // While it is being saved, it stands as the creator has just put it.
    if (saved !== this.#shown || !busy) this.#on.write(saved?.enabled ?? true)
    // The comparison is by identity: another summary object rewrites the toggle even while busy,
    // the same one leaves it alone until then.
    this.#shown = saved
    this.#on.enable(!busy && !locked)
    const words = broadcastDestinationStatus({
      context: this.#studio.creator,
      routeId: this.#id,
      draft: this.#draft(),
      routes: status?.routes,
      legacy: status?.destination,
      attempt: this.#attempt,
    })
    setText(this.#status, locked ? 'Stop the stream or recording to change this output.' : status ? words : '')
  }

  /** The server and the key of a custom output may well be those of the platform that it is given now. */
  #choosePlatform(id: BroadcastPlatformId): void {
    const preset = presetOf(id)
    const saved = this.#saved
    const keeps =
      saved !== undefined &&
      savedBroadcastPlatform(saved.platform, saved.server) === 'custom' &&
      this.#server.read() === saved.server
    if (!keeps) {
      this.#server.write(preset.server)
      this.#key.write('')
    }
    // A name is replaced only if it is exactly the default or a platform's name: Kick gives way,
    // My second channel stays.
    const named = [NEW_OUTPUT, ...broadcastPlatforms.map(({ name }) => name)].includes(this.#name.read())
    if (named) this.#name.write(id === 'custom' ? NEW_OUTPUT : preset.name)
    setText(this.#help, preset.help + (keeps ? KEPT : ''))
  }

  async #saveDraft(): Promise<void> {
    const studio = this.#studio
    const draft = this.#draft()
    const key = this.#key.read().trim()
    const saved = this.#saved
    // An output that isn't saved yet has no server to match, so its first save asks for a key. An
    // empty key field is fine as long as the server is the saved one.
    const newServer = broadcastServerIdentity(draft.server) !== saved?.server
    if (newServer && !key) {
      studio.say(KEY_WANTED)
      this.#key.control.focus()
      return
    }
    const id = this.#id
    const revision = this.#revision
    const attempt: DestinationStatusAttempt = {
      context: studio.creator,
      routeId: id,
      draftKey: broadcastDestinationDraftKey(draft),
      state: 'saving',
    }
    // Set before the request, so that a draw during the save can already report it.
    this.#attempt = attempt
    const { name, platform, canvas, server } = draft
    const isCurrent = studio.scope()
    // What stays as it was isn't judged anew.
    const changed = { ...(platform !== saved?.platform && { platform }), ...((newServer || key) && { server, key }) }
    const isSaved = await this.#setup.changeRoute({ id, name, canvas, ...changed }, SAVING)
    // With another creator on the page, the fields belong to somebody else's output.
    if (!isCurrent()) return
    // Unless somebody is typing the next one.
    if (isSaved && this.#key.read().trim() === key) this.#key.write('')
    // The key was dealt with before this check, so a key that was sent leaves the field even if,
    // say, the name was changed meanwhile. The newer draft keeps its own status.
    if (revision !== this.#revision || id !== this.#id) return
    // Only a plain false counts as failed; with no answer either way the attempt is dropped.
    this.#attempt = isSaved === false ? { ...attempt, state: 'failed' } : undefined
    if (isSaved) studio.say(SAVED)
    else this.draw()
  }

  async #removeRoute(): Promise<void> {
    if (await this.#setup.changeRoute({ id: this.#id, remove: true })) {
      // Goes on with the first output that is left, or with a new one under a fresh id when there
      // is none.
      this.edit(this.#studio.now.status?.routes?.[0]?.id ?? crypto.randomUUID())
    }
  }
}
