import { listText } from '../../../base/core/counted.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { sparingly } from '../../../base/page-tools/window/index.ts'
import type { BroadcastAudioLevel } from '../audio-level.ts'
import type { AppliedMixer, CreatorMixer } from '../bridge.ts'
import type { BroadcastCaptureRole } from '../capture-kinds.ts'
import { type BroadcastDeviceInventory, findDevice } from '../device-inventory.ts'
import {
  type BroadcastMixerChannel,
  type BroadcastMixerState,
  emptyBroadcastMixer,
  GRAPHICS_CHANNEL,
  MASTER_CHANNEL,
  MEDIA_CHANNEL,
  MOST_CHANNELS,
  MOST_SOUNDS,
  reconnectBroadcastSound,
  validateBroadcastMixer,
} from '../mixer.ts'
import { applyBroadcastSoundFix, type BroadcastSoundFix } from '../sound-fix.ts'
import { type BroadcastSoundConflict, broadcastSoundConflicts } from '../sound-rules.ts'

export interface MixerDeskOptions {
  /** Whose mix it is; empty for nobody's. */
  creator(): string
  /** What can be heard, as it was listed last. */
  inventory(): BroadcastDeviceInventory | undefined
  /** Lists it anew. Nothing is opened for it. */
  discover(): Promise<unknown>
  load(): Promise<CreatorMixer>
  /** Begins with an empty mix where the saved one can't be read. */
  renew(): Promise<void>
  /** Lets the output that is open sound like it, and every later one. Nothing is saved. */
  apply(mixer: CreatorMixer): Promise<void>
  save(mixer: CreatorMixer): Promise<CreatorMixer & AppliedMixer>
  /** Of the screens and windows that the next output captures. */
  displayRoles(): readonly (BroadcastCaptureRole | undefined)[]
  /** Scene media that will be heard, by its channel in the mixer. */
  media(): readonly { id: string; name: string }[]
  /** Other sounds are selected or muted now, or it is settled in another way whether there is sound. */
  onChange(): void
}

const SAVE_AFTER = 400
const APPLY_AGAIN = 50
const MOST_LEVELS = 21
const LONGEST_ID = 128
const LONGEST_NAME = 80
const takesEffect = 'Changes apply to your next prepared output.'

const RUNS_NOW = 'What runs now'

const addedLater = `${RUNS_NOW} keeps the sounds it began with; added ones are heard from your next preview, recording or stream.`

const savedForNext = 'Saved · ready for your next prepared output.'

function savedNotice({ applied, liveError }: AppliedMixer, waits: string): string {
  if (liveError) return 'Saved for next output; live audio could not be updated. Check output status before retrying.'
  if (!applied) return savedForNext
  return waits ? `Saved. ${waits}` : 'Saved · applied to the shared live mix.'
}

/** The mix of the creator who is in force, as the window edits it. What came for an earlier one changes nothing. */
export class MixerDesk {
  /** Something that is drawn is different. */
  readonly changed = new Listeners()
  readonly options: MixerDeskOptions
  state: BroadcastMixerState = emptyBroadcastMixer()
  levels: readonly BroadcastAudioLevel[] = []
  notice = ''
  /** The creator said that no sound is wanted. It isn’t kept: next week’s stream would go out silent. */
  withoutSound = false
  listing = false
  #creator = ''
  /** Another one for each creator. */
  #visit = {}
  /** "locked": a save has failed, so the saved mix may be another one. */
  #standing: 'absent' | 'loading' | 'loaded' | 'locked' = 'absent'
  #pending = false
  #saving = false
  #timer: ReturnType<typeof setTimeout> | undefined
  /** A fader is heard while it moves. What fails here is told once it is saved. */
  readonly #apply = sparingly(() => {
    if (this.editable) this.options.apply(this.#mixer()).catch(() => {})
  }, APPLY_AGAIN)

  constructor(options: MixerDeskOptions) {
    this.options = options
  }

  /** Nothing until devices were listed for this creator. */
  get inventory(): BroadcastDeviceInventory | undefined {
    return this.options.inventory()
  }

  get editable(): boolean {
    return this.#standing === 'loaded'
  }

  /** The saved mix couldn't be loaded. */
  get lost(): boolean {
    return this.#creator !== '' && this.#standing === 'absent'
  }

  get ready(): boolean {
    return this.editable && (this.state.selectedIds.length > 0 || this.withoutSound)
  }

  get conflicts(): BroadcastSoundConflict[] {
    const { inventory } = this
    if (!inventory || !this.editable) return []
    const audio = this.state.selectedIds.map((id) => findDevice(inventory, 'audio-input', id)?.role)
    return broadcastSoundConflicts({ audio, displays: this.options.displayRoles() })
  }

  /** Everything that is heard, the whole mix last. */
  get sounds(): { id: string; name: string }[] {
    const { state, inventory, levels, options } = this
    const labelOf = (id: string) => inventory && findDevice(inventory, 'audio-input', id)?.label
    const missing = inventory ? 'Unavailable saved audio source' : 'Saved audio source · refresh devices'
    const sounds = new Map<string, string>()
    for (const id of state.selectedIds) sounds.set(id, labelOf(id) ?? missing)
    for (const { id, name } of options.media()) sounds.set(id, name)
    // A running output is heard as it was prepared, whatever has been chosen since.
    for (const { id } of levels) if (!sounds.has(id)) sounds.set(id, labelOf(id) ?? 'Active prepared source')
    sounds.set(GRAPHICS_CHANNEL, 'Graphics & alerts')
    sounds.delete(MASTER_CHANNEL)
    return [...Array.from(sounds, ([id, name]) => ({ id, name })), { id: MASTER_CHANNEL, name: 'Master' }]
  }

  /** Follows the creator in force. */
  sync(): void {
    const creator = this.options.creator()
    if (creator !== this.#creator) {
      this.#forget()
      this.#creator = creator
      if (creator) void this.#load()
    }
    this.#draw()
  }

  /** The audio inputs of what runs now; else those of the next output. */
  get inputs(): readonly string[] {
    if (this.levels.length === 0) return this.state.selectedIds
    const isInput = (id: string) => id !== GRAPHICS_CHANNEL && id !== MASTER_CHANNEL && !id.startsWith(MEDIA_CHANNEL)
    return this.levels.map(({ id }) => id).filter(isInput)
  }

  isMuted(id: string): boolean {
    return this.state.channels.some((channel) => channel.id === id && channel.muted)
  }

  /** What of the choice comes only with the next output. */
  get #waits(): string {
    const { inputs } = this
    const { selectedIds } = this.state
    const isLeft = (id: string) => inputs.includes(id) && !selectedIds.includes(id) && !this.isMuted(id)
    const left = this.sounds.filter(({ id }) => isLeft(id))
    if (left.length > 0) {
      const names = listText(left.map(({ name }) => name))
      return `${RUNS_NOW} still sends the sound of ${names}. Press Mute beside it to silence it at once.`
    }
    return selectedIds.every((id) => inputs.includes(id)) ? '' : addedLater
  }

  /** Lists devices, and first loads what a failed save has left in doubt. Answers whether they are known now. */
  async discover(): Promise<boolean> {
    this.sync()
    const visit = this.#visit
    const isCurrent = () => visit === this.#visit
    this.listing = true
    this.#draw()
    if (!this.editable) await this.#load()
    if (!isCurrent()) return false
    if (this.editable) {
      this.#say('Looking for audio sources…')
      await this.options.discover()
      if (!isCurrent()) return false
      this.notice = this.inventory
        ? 'Choose up to four sources. Source changes apply to your next prepared output.'
        : 'Audio sources could not be listed. Saved choices are preserved; check device access and refresh.'
    }
    this.listing = false
    this.#draw()
    return this.editable && this.inventory !== undefined
  }

  async renew(): Promise<void> {
    await this.options.renew().catch(() => {})
    await this.discover()
  }

  /** Answers whether these sounds are selected now. */
  select(ids: readonly string[]): boolean {
    if (!this.editable) return false
    const selectedIds = [...new Set(ids)]
    if (selectedIds.length > MOST_SOUNDS) {
      this.#say('Choose no more than four audio inputs.')
      return false
    }
    this.#edit({ ...this.state, selectedIds })
    this.setWithoutSound(false)
    return true
  }

  reconnect(oldId: string, newId: string): void {
    if (!this.editable || !this.inventory) return
    try {
      this.#edit(reconnectBroadcastSound(this.state, oldId, newId, this.inventory))
      this.setWithoutSound(false)
    } catch {
      this.#say('Choose an available audio input that is not already selected.')
    }
  }

  /** Moves a fader or mutes a sound. */
  set(id: string, name: string, change: Partial<Pick<BroadcastMixerChannel, 'db' | 'muted'>>): void {
    if (!this.editable) return
    const known = this.state.channels.find((channel) => channel.id === id)
    const channel = { id, name: name.slice(0, LONGEST_NAME), db: 0, muted: false, ...known, ...change }
    const others = this.state.channels.filter((other) => other !== known)
    // Sounds that were used long ago make room, and none that can be heard now.
    const { sounds } = this
    const spare = others.find((other) => sounds.every((sound) => sound.id !== other.id))
    const kept = others.length < MOST_CHANNELS ? others : others.filter((other) => other !== spare)
    this.#edit({ ...this.state, channels: [...kept, channel] })
    if (change.muted !== undefined) this.options.onChange()
  }

  setWithoutSound(wanted: boolean): void {
    this.withoutSound = wanted
    this.options.onChange()
    this.#draw()
  }

  async fixSound(fix: BroadcastSoundFix): Promise<boolean> {
    const visit = this.#visit
    const listed = this.inventory !== undefined || (await this.discover())
    if (!listed || !this.inventory || !this.editable || visit !== this.#visit) return false
    const ids = applyBroadcastSoundFix(fix, this.state.selectedIds, this.inventory)
    if (!ids) {
      const nothing = 'No microphone or stream mix was found. Add one with + Add audio source.'
      this.#say(fix === 'use-microphone' ? nothing : 'That fix no longer applies. Check the selected sources.')
      return false
    }
    const changed = this.select(ids)
    if (changed) this.#say(`Sound sources updated. ${takesEffect}`)
    return changed
  }

  /** Takes the sound of a captured window along, or no longer. */
  async setSourceAudio(id: string, wanted: boolean): Promise<boolean> {
    const listed = await this.discover()
    if (!listed || !this.inventory) return false
    if (!findDevice(this.inventory, 'audio-input', id)) {
      this.#say('Source audio is unavailable. Refresh inputs and check the selected window.')
      return false
    }
    const others = this.state.selectedIds.filter((known) => known !== id)
    return this.select(wanted ? [...others, id] : others)
  }

  hear(levels: readonly BroadcastAudioLevel[]): void {
    const known = ({ id, rmsDb, peakDb }: BroadcastAudioLevel) =>
      typeof id === 'string' && id.length <= LONGEST_ID && Number.isFinite(rmsDb) && Number.isFinite(peakDb)
    this.levels = levels.filter(known).slice(0, MOST_LEVELS)
    // What ran is over.
    if (this.levels.length === 0 && this.notice.includes(RUNS_NOW)) this.#say(savedForNext)
  }

  #draw(): void {
    this.changed.tellNow()
  }

  #say(notice: string): void {
    this.notice = notice
    this.#draw()
  }

  #forget(): void {
    clearTimeout(this.#timer)
    this.#visit = {}
    this.#standing = 'absent'
    this.#pending = false
    this.#saving = false
    this.state = emptyBroadcastMixer()
    this.levels = []
    this.notice = ''
    this.withoutSound = false
    this.listing = false
  }

  #edit(state: BroadcastMixerState): void {
    this.state = state
    this.#apply()
    this.#pending = true
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => void this.#save(), SAVE_AFTER)
    this.#draw()
  }

  async #load(): Promise<void> {
    if (!this.#creator || this.#standing === 'loading') return
    const visit = this.#visit
    this.#standing = 'loading'
    this.#say('Loading Audio Mixer…')
    const loaded = await this.options.load().catch(() => undefined)
    if (visit !== this.#visit) return
    const state = this.#own(loaded)
    this.#standing = state ? 'loaded' : 'absent'
    if (state) {
      this.state = state
      this.options.onChange()
    }
    const restored = state?.selectedIds.length
      ? 'Saved audio sources restored. Refresh inputs to check availability.'
      : 'Add an audio source to build your mix. Scene media appears automatically.'
    const failed = 'Audio Mixer could not load. Refresh inputs to retry. Saved settings are unchanged.'
    this.#say(state ? restored : failed)
  }

  /** Edits that come while it saves are saved next. */
  async #save(): Promise<void> {
    if (this.#saving || !this.#pending || !this.editable) return
    const visit = this.#visit
    this.#saving = true
    this.#pending = false
    this.#say('Saving Audio Mixer…')
    const answer = await this.options.save(this.#mixer()).catch(() => undefined)
    if (visit !== this.#visit) return
    this.#saving = false
    const saved = this.#own(answer)
    if (answer && saved) {
      this.state = { ...this.state, revision: saved.revision }
      this.#say(savedNotice(answer, this.#waits))
      await this.#save()
    } else {
      this.#standing = 'locked'
      this.#pending = false
      this.options.onChange()
      this.#say('Audio Mixer could not be saved. Refresh inputs to reload saved settings before editing again.')
    }
  }

  #mixer(): CreatorMixer {
    return { creatorId: this.#creator, state: structuredClone(this.state) }
  }

  /** The mix in an answer; nothing when it is none, or another creator's. */
  #own(answer: CreatorMixer | undefined): BroadcastMixerState | undefined {
    try {
      return answer?.creatorId === this.#creator ? validateBroadcastMixer(answer.state) : undefined
    } catch {
      return undefined
    }
  }
}
