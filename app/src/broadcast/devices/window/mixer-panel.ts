import './mixer-panel.css'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { BroadcastAudioLevel } from '../audio-level.ts'
import { MASTER_CHANNEL } from '../mixer.ts'
import { type BroadcastSoundFix, broadcastSoundFixes, fixesOfConflict } from '../sound-fix.ts'
import type { BroadcastSoundConflict } from '../sound-rules.ts'
import { MixerDesk, type MixerDeskOptions } from './mixer-desk.ts'
import { MixerStrips } from './mixer-strips.ts'
import { SoundSourcesDialog } from './sound-sources-dialog.ts'

const conflictWords: Readonly<Record<BroadcastSoundConflict, string>> = {
  'sound-duplicate': 'Desktop sound already contains that application. Viewers would hear it twice.',
  'fullscreen-audio-layer': 'Fullscreen app audio needs an automatic fullscreen capture layer in your scene.',
  'sound-fullscreen': 'Your scene follows the fullscreen window, which brings its own sound.',
}

/** The Audio Mixer: what viewers hear, how loud each sound is, and what to do when sounds don't go together. */
export class BroadcastMixerPanel {
  readonly root: HTMLElement
  readonly #desk: MixerDesk
  readonly #strips: MixerStrips
  readonly #dialog: SoundSourcesDialog
  readonly #status = createStatusLine()
  readonly #conflict = element('div', { class: 'soundConflict', role: 'status', hidden: true })
  readonly #withoutSound = element('input', { type: 'checkbox' })
  readonly #silence: HTMLElement
  readonly #refresh = createButton('Refresh inputs', 'quiet', () => void this.#desk.discover())
  readonly #add = createButton('+ Add audio source', 'secondary', () => void this.reviewSources())
  readonly #renew = createButton('Start with a new mix', 'quiet', () => void this.#desk.renew())
  #conflicts = ''
  #creator = ''
  #reviews = 0

  constructor(options: MixerDeskOptions) {
    this.#desk = new MixerDesk(options)
    this.#strips = new MixerStrips(this.#desk)
    this.#dialog = new SoundSourcesDialog(this.#desk)
    this.#withoutSound.addEventListener('change', () => this.#desk.setWithoutSound(this.#withoutSound.checked))
    this.#silence = element('label', { class: 'soundChoice' }, this.#withoutSound, 'Continue without sound')
    this.root = createCard(
      { title: 'Audio Mixer', aside: element('div', { class: 'mixerActions' }, this.#refresh, this.#add) },
      this.#conflict,
      this.#strips.root,
      this.#silence,
      this.#status.root,
      this.#renew,
    )
    this.root.classList.add('broadcastSoundPanel')
    this.#desk.changed.add(() => this.#draw())
    this.#draw()
  }

  /** Stands beside the panel: what is open in a part that is out of sight would lock the whole window. */
  get dialog(): HTMLElement {
    return this.#dialog.root
  }

  get selectedIds(): readonly string[] {
    return this.#desk.state.selectedIds
  }

  /** There is sound, or the creator said that none is wanted. */
  get ready(): boolean {
    return this.#desk.ready
  }

  /** How many of the sounds viewers don't hear, the whole mix included. */
  get muted(): number {
    return [...this.#desk.inputs, MASTER_CHANNEL].filter((id) => this.#desk.isMuted(id)).length
  }

  /** There is sound, and none of it is heard. */
  get silent(): boolean {
    const { inputs } = this.#desk
    return inputs.length > 0 && (this.#desk.isMuted(MASTER_CHANNEL) || inputs.every((id) => this.#desk.isMuted(id)))
  }

  /** Follows the creator, and whatever else belongs to the scene that is shown. */
  sync(): void {
    this.#desk.sync()
  }

  fixSound(fix: BroadcastSoundFix): Promise<boolean> {
    return this.#desk.fixSound(fix)
  }

  /** Opens the list of sounds, at the missing one of that place in the selection. */
  async reviewSources(place?: number): Promise<void> {
    const creator = this.#desk.options.creator()
    this.#reviews += 1
    const review = this.#reviews
    await this.#desk.discover()
    // What is wrong with the mix, and its button, stand on the panel.
    if (!this.#desk.editable) return
    if (review !== this.#reviews || creator !== this.#desk.options.creator()) return
    this.#dialog.open()
    if (place !== undefined) this.#dialog.focusMissing(place)
  }

  /** Also when the list was asked for and isn't open yet. */
  closeSources(): void {
    this.#reviews += 1
    this.#dialog.close()
  }

  /** How loud the output is that runs now; an empty list when none does. */
  levels(levels: readonly BroadcastAudioLevel[]): void {
    this.#desk.hear(levels)
    // Several times a second, so nothing else is drawn with them.
    this.#strips.draw()
  }

  setSourceAudio(id: string, wanted: boolean): Promise<boolean> {
    return this.#desk.setSourceAudio(id, wanted)
  }

  #draw(): void {
    const { state, notice, editable, listing, lost, withoutSound, options } = this.#desk
    if (this.#creator !== options.creator()) this.#dialog.close()
    this.#creator = options.creator()
    this.#strips.draw()
    this.#dialog.draw()
    this.#withoutSound.checked = withoutSound
    setFlag(this.#withoutSound, 'disabled', !editable)
    show(this.#silence, state.selectedIds.length === 0)
    show(this.#renew, lost)
    for (const button of [this.#refresh, this.#renew]) setFlag(button, 'disabled', listing)
    setFlag(this.#add, 'disabled', listing)
    if (this.#status.root.textContent !== notice) this.#status.say(notice)
    this.#drawConflicts()
  }

  #drawConflicts(): void {
    const { conflicts } = this.#desk
    if (conflicts.join() === this.#conflicts) return
    this.#conflicts = conflicts.join()
    const fixes = [...new Set(conflicts.flatMap((conflict) => fixesOfConflict[conflict]))]
    const buttons = fixes.map((fix) =>
      createButton(broadcastSoundFixes[fix], 'secondary', () => void this.fixSound(fix)),
    )
    const words = conflicts.map((conflict) => conflictWords[conflict]).join(' ')
    this.#conflict.replaceChildren(element('p', { text: words }), element('div', { class: 'mixerActions' }, ...buttons))
    show(this.#conflict, conflicts.length > 0)
  }
}
