/*
 * Lets a creator choose which audio inputs viewers hear, and shows a meter for each. The mixer
 * state comes over the bridge in load and is replaced by whatever the bridge answers to a save;
 * the inventory of devices comes from the studio. Drawing joins the two into rows, while levels
 * only moves the meters of rows that exist already. Bridge answers are checked against the
 * studio's scope, so a late one does not overwrite the sound of another creator.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import {
  createButton,
  createSwitch,
  element,
  placeChildren,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { BroadcastAudioLevel } from '../../devices/audio-level.ts'
import type { devicesBridge } from '../../devices/bridge.ts'
import { type BroadcastMixerState, MASTER_CHANNEL, MOST_SOUNDS } from '../../devices/mixer.ts'
import { applyBroadcastSoundFix, type BroadcastSoundFix } from '../../devices/sound-fix.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import type { StudioSound, StudioState } from './studio-state.ts'

const NOT_SAVED = 'The sound could not be saved. Look again, then choose it once more.'
/**
 * The id is encoded and part of the key, so each creator has a separate answer about going without
 * sound.
 */
const silentKey = (creator: string) => `qiv-broadcast-without-sound:${encodeURIComponent(creator)}`

export type SoundBridge = Pick<BridgeOf<typeof devicesBridge>, 'broadcastMixer' | 'saveBroadcastMixer'>

interface SoundRow {
  root: HTMLElement
  input: HTMLInputElement
  name: HTMLElement
  meter: HTMLElement
}

/** Which sounds viewers hear. Choosing one opens nothing; its meter moves once an output or a preview is open. */
export class SoundChoice implements StudioSound {
  readonly root: HTMLElement
  readonly #studio: StudioState
  readonly #bridge: SoundBridge
  readonly #inputs: ReadyInputs
  readonly #storage: PageStorage
  readonly #list = element('ul', { class: 'rows' })
  readonly #words = element('p', { class: 'help', role: 'status' })
  readonly #silent = createSwitch('Continue without selected sound', (on) => this.#setSilent(on))
  readonly #mix = element('span', { class: 'broadcastMeter', role: 'presentation' })
  /**
   * Kept by device id and reused between draws, so that a checkbox stays the same element while it
   * is in use.
   */
  readonly #rows = new Map<string, SoundRow>()
  /**
   * Undefined until a load succeeds. Until then the checkboxes are disabled, ready is false and a
   * save does nothing.
   */
  #mixer: BroadcastMixerState | undefined

  constructor(studio: StudioState, bridge: SoundBridge, inputs: ReadyInputs, storage: PageStorage) {
    this.#studio = studio
    this.#bridge = bridge
    this.#inputs = inputs
    this.#storage = storage
    this.root = element(
      'section',
      { class: 'broadcastSound', 'aria-label': 'Sound' },
      element(
        'header',
        { class: 'cardHead' },
        element('h3', { text: 'Sound' }),
        createButton('Find devices', 'quiet', () => void inputs.refresh(true)),
      ),
      element(
        'div',
        { class: 'broadcastMix' },
        element('span', { class: 'caption', text: 'What viewers hear' }),
        this.#mix,
      ),
      this.#list,
      this.#silent.root,
      this.#words,
    )
  }

  get selectedIds(): readonly string[] {
    return this.#mixer?.selectedIds ?? []
  }

  /**
   * Having no sound counts as ready only when the creator has agreed to it with the switch, and
   * not before the mixer has been read.
   */
  get ready(): boolean {
    return this.#mixer !== undefined && (this.selectedIds.length > 0 || this.#silent.input.checked)
  }

  async load(): Promise<void> {
    const studio = this.#studio
    const isCurrent = studio.scope()
    // Cleared before the bridge is asked, so the selection of an earlier load cannot be shown or
    // saved in the meantime.
    this.#mixer = undefined
    this.#silent.input.checked = this.#storage.read(silentKey(studio.creator)) === true
    try {
      const { creatorId, state } = await this.#bridge.broadcastMixer()
      if (!isCurrent() || creatorId !== studio.creator) return
      this.#mixer = state
      this.#say('')
    } catch {
      if (isCurrent()) this.#say('Your sound settings could not be read. Reopen Broadcast to try again.')
    }
    studio.changed.tellNow()
  }

  focus(): void {
    this.root.querySelector<HTMLElement>('button:enabled, input:enabled')?.focus()
  }

  levels(levels: readonly BroadcastAudioLevel[]): void {
    const loud = new Map(levels.map((level) => [level.id, level]))
    const draw = (meter: HTMLElement, id: string) => {
      const level = loud.get(id)
      // Maps -60 dB to 0 and 0 dB to 1, so -15 dB gives 0.75. Values outside are clamped, and an
      // id without a level falls to 0.
      meter.style.setProperty('--loud', String(level ? Math.max(0, Math.min(1, (level.rmsDb + 60) / 60)) : 0))
      meter.toggleAttribute('data-clipping', level?.clipping ?? false)
    }
    draw(this.#mix, MASTER_CHANNEL)
    for (const [id, { meter }] of this.#rows) draw(meter, id)
  }

  draw(): void {
    const { inventory, busy } = this.#studio.now
    const devices = inventory?.devices.filter(({ kind }) => kind === 'audio-input') ?? []
    // Chosen inputs that are not in the inventory still get a row, since otherwise nobody could
    // untick them.
    const gone = this.selectedIds.filter((id) => devices.every((device) => device.id !== id))
    const nameOf = (id: string) => this.#mixer?.channels.find((channel) => channel.id === id)?.name || 'Chosen sound'
    const sounds = [
      ...devices.map(({ id, label }) => ({ id, label })),
      ...gone.map((id) => ({ id, label: inventory ? `${nameOf(id)} (not connected)` : nameOf(id) })),
    ]
    // Rows of vanished sounds are dropped here, so levels no longer draws into them. A Map allows
    // deleting the current key during iteration.
    for (const id of this.#rows.keys()) if (sounds.every((sound) => sound.id !== id)) this.#rows.delete(id)
    const rows = sounds.map(({ id, label }) => {
      const row = this.#rows.get(id) ?? this.#createRow(id)
      this.#rows.set(id, row)
      setText(row.name, label)
      // The tick follows the mixer, not the click, so a choice that was refused disappears with
      // the next draw.
      row.input.checked = this.selectedIds.includes(id)
      setFlag(row.input, 'disabled', busy || !this.#mixer)
      return row.root
    })
    placeChildren(this.#list, rows)
    show(this.#silent.root, this.selectedIds.length === 0)
  }

  /** Answers whether it changed anything. */
  async fix(fix: BroadcastSoundFix): Promise<boolean> {
    // The fix picks from the connected devices, so they are looked up first if that has not
    // happened yet.
    if (!this.#studio.now.inventory) await this.#inputs.refresh(true)
    const { inventory } = this.#studio.now
    // Stays without ids when there is still no inventory or the fix does not apply; then nothing
    // is saved.
    const ids = inventory && applyBroadcastSoundFix(fix, this.selectedIds, inventory)
    if (!ids) {
      this.#say(
        fix === 'use-microphone'
          ? 'No microphone or stream mix was found. Connect one, then find devices again.'
          : 'That fix no longer applies. Check the selected sources.',
      )
      return false
    }
    await this.#save(ids, 'Sound sources updated. Changes apply to your next prepared output.')
    return true
  }

  #say(sentence: string): void {
    setText(this.#words, sentence)
  }

  #setSilent(on: boolean): void {
    // This answer lives in the page's storage and does not go through the mixer's bridge.
    this.#storage.write(silentKey(this.#studio.creator), on)
    this.#studio.changed.tellNow()
  }

  #createRow(id: string): SoundRow {
    const name = element('span')
    const meter = element('span', { class: 'broadcastMeter', role: 'presentation' })
    const input = element('input', { type: 'checkbox', onchange: () => void this.#choose(id, input.checked) })
    return { root: element('li', {}, element('label', {}, input, name), meter), input, name, meter }
  }

  async #choose(id: string, on: boolean): Promise<void> {
    // Taking the id out first keeps it from being listed twice when it is added again at the end.
    const others = this.selectedIds.filter((other) => other !== id)
    if (on && others.length >= MOST_SOUNDS) {
      this.#say('Choose no more than four audio inputs.')
      // The browser has already ticked the box, so it has to be drawn back to the mixer's
      // selection.
      this.draw()
      return
    }
    await this.#save(on ? [...others, id] : others, '')
  }

  async #save(selectedIds: string[], done: string): Promise<void> {
    const mixer = this.#mixer
    const studio = this.#studio
    if (!mixer) return
    const isCurrent = studio.scope()
    const named = (id: string) => studio.now.inventory?.devices.find((device) => device.id === id)?.label.slice(0, 80)
    // Only inputs that the mixer does not know get a new channel, at 0 dB and not muted. Channels
    // that are no longer selected stay in the state, so their level is still there when they are
    // chosen again.
    const channels = selectedIds
      .filter((id) => mixer.channels.every((channel) => channel.id !== id))
      .map((id) => ({ id, name: named(id) ?? 'Sound', db: 0, muted: false }))
    const state = { ...mixer, selectedIds, channels: [...mixer.channels, ...channels] }
    try {
      const saved = await this.#bridge.saveBroadcastMixer({ creatorId: studio.creator, state })
      if (!isCurrent()) return
      this.#mixer = saved.state
      this.#say(done)
    } catch (error) {
      if (!isCurrent()) return
      // Loading comes first because it sets the words itself, and would otherwise wipe the reason
      // for the refusal. It also brings back the selection as it is stored.
      await this.load()
      this.#say(friendlyBridgeError(error, NOT_SAVED))
    }
    studio.changed.tellNow()
  }
}
