import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { element, setValue } from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { type OfferedVoice, resolveNaturalVoice } from '../natural-voice-catalog.ts'
import { isNaturalVoice, takeVoiceMoveNotice } from '../natural-voice-choice.ts'
import type { VoicesBridge } from './voices-bridge.ts'

/** The voices that can be had, and the shared one that the creator has chosen. */
export interface VoiceChoice {
  readonly voices: readonly OfferedVoice[]
  /** Makes a select show the shared voice and change it. */
  addPicker(select: HTMLSelectElement): void
  onLoad(listener: () => void): void
}

interface VoiceGroup {
  label: string
  holds(voice: OfferedVoice): boolean
}

const groups: readonly VoiceGroup[] = [
  {
    label: 'QIV Recommended Natural Voices — private and offline',
    holds: ({ fun, recommended }) => !fun && recommended,
  },
  { label: 'More Natural Voices — private and offline', holds: ({ fun, recommended }) => !fun && !recommended },
  { label: 'QIV Fun Effects', holds: ({ fun }) => fun },
]

/** The entries of a select: one for no choice, then the voices in their groups. */
export function voiceEntries(voices: readonly OfferedVoice[], none: string): HTMLElement[] {
  const filled = groups.map(({ label, holds }) => ({ label, members: voices.filter(holds) }))
  return [
    element('option', { value: '', text: none }),
    ...filled
      .filter(({ members }) => members.length > 0)
      .map(({ label, members }) =>
        element('optgroup', { label }, ...members.map(({ id, name }) => element('option', { value: id, text: name }))),
      ),
  ]
}

function reachStorage(): Storage | undefined {
  try {
    return localStorage
  } catch {
    return undefined
  }
}

export interface VoiceChoiceOptions {
  shell: Shell
  bridge: VoicesBridge
  /** Says how the last choice went. */
  say(sentence: string, state?: 'bad'): void
  /** An older voice of this creator's was replaced by the default one. */
  moved(): void
}

export function createVoiceChoice({ shell, bridge, say, moved }: VoiceChoiceOptions): VoiceChoice {
  const pickers: HTMLSelectElement[] = []
  const listeners: (() => void)[] = []
  const voiceMoveNoticesShown = new Set<string>()
  let voices: readonly OfferedVoice[] = []
  let voiceLoadRevision = 0
  let saving = false

  /** What speaks for the creator, whatever an earlier release saved. */
  function showEffectiveVoice(): void {
    const saved = shell.status.current?.desktopVoiceName
    if (saving) return
    for (const picker of pickers) setValue(picker, saved ? `natural:${resolveNaturalVoice(saved)}` : '')
  }

  function fill(picker: HTMLSelectElement): void {
    picker.replaceChildren(...voiceEntries(voices, 'Choose a Tavrin voice'))
  }

  async function loadVoices(): Promise<void> {
    voiceLoadRevision += 1
    const revision = voiceLoadRevision
    // Without a list there is nothing to choose from, and the saved voice speaks all the same.
    const loaded = await bridge.naturalVoices().catch(() => [])
    if (revision !== voiceLoadRevision) return
    voices = loaded
    for (const picker of pickers) fill(picker)
    showEffectiveVoice()
    for (const listener of listeners) listener()
    const { creator, current } = shell.status
    if (takeVoiceMoveNotice(reachStorage(), creator, current?.desktopVoiceName, voiceMoveNoticesShown)) moved()
  }

  /** The first natural voice on this computer needs its engine, which may have to be fetched. */
  async function installFirst(): Promise<void> {
    if (shell.status.current?.naturalVoicesInstalled) return
    say("Preparing your Tavrin's natural voice for first use…")
    shell.status.applyStatusSnapshot(await bridge.installNaturalVoices())
  }

  async function choose(voiceId: string): Promise<void> {
    const { creator } = shell.status
    saving = true
    for (const picker of pickers) Object.assign(picker, { value: voiceId, disabled: true })
    try {
      if (isNaturalVoice(voiceId)) await installFirst()
      if (creator !== shell.status.creator) return
      shell.status.applyStatusSnapshot(await bridge.setDesktopVoice(voiceId))
      say('')
    } catch (error) {
      say(friendlyBridgeError(error, 'The selected voice could not be prepared.'), 'bad')
    } finally {
      saving = false
      for (const picker of pickers) picker.disabled = false
      showEffectiveVoice()
    }
  }

  shell.status.draw((_, { creatorChanged }) => {
    if (creatorChanged || voiceLoadRevision === 0) void loadVoices()
    else showEffectiveVoice()
  })

  return {
    get voices() {
      return voices
    },
    addPicker(select) {
      pickers.push(select)
      fill(select)
      select.addEventListener('change', () => void choose(select.value))
    },
    onLoad: (listener) => void listeners.push(listener),
  }
}
