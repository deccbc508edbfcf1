import { Listeners } from '../../../base/core/listeners.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { element, optionsOf, setValue } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { type OfferedVoice, resolveNaturalVoice } from '../../voices/natural-voice-catalog.ts'
import { isNaturalVoice, takeVoiceMoveNotice } from '../../voices/natural-voice-choice.ts'
import { VoiceSaving } from './voice-saving.ts'
import type { VoicesBridge } from './voices-bridge.ts'

/** The voices that can be had, and the shared one that the creator has chosen. */
export interface VoiceChoice {
  readonly voices: readonly OfferedVoice[]
  /** Makes a select show the shared voice and change it. */
  addPicker(select: HTMLSelectElement): void
  /** Chooses the voice that is shown: nobody can pick what a select shows already. */
  keep(): void
  /** The voices have loaded, or the chosen one is shown anew. */
  readonly changed: Listeners<void>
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
      .map(({ label, members }) => element('optgroup', { label }, ...optionsOf(members))),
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
  const changed = new Listeners<void>()
  const voiceMoveNoticesShown = new Set<string>()
  let voices: readonly OfferedVoice[] = []
  let voiceLoadRevision = 0
  const saving = new VoiceSaving({ save, say, changed: showEffectiveVoice })

  /** What speaks for the creator, whatever an earlier release saved, and before they choose. */
  function showEffectiveVoice(): void {
    const { current } = shell.status
    const shown = saving.wanted ?? (current ? `natural:${resolveNaturalVoice(current.desktopVoiceName)}` : '')
    for (const picker of pickers) setValue(picker, shown)
    void changed.tell()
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
  }

  /** The service tells of a creator's voice some time after they have connected. */
  function tellOfMovedVoice({ desktopVoiceName }: BridgeStatus, creator: string): void {
    if (takeVoiceMoveNotice(reachStorage(), creator, desktopVoiceName, voiceMoveNoticesShown)) moved()
  }

  /** The first natural voice on this computer needs its engine, which may have to be fetched. */
  async function installFirst(): Promise<void> {
    if (shell.status.current?.naturalVoicesInstalled) return
    say("Preparing your Tavrin's natural voice for first use…")
    shell.status.applyStatusSnapshot(await bridge.installNaturalVoices())
  }

  async function save(voiceId: string, isCurrent: () => boolean): Promise<void> {
    if (isNaturalVoice(voiceId)) await installFirst()
    if (!isCurrent()) return
    const snapshot = await bridge.setDesktopVoice(voiceId)
    if (isCurrent()) shell.status.applyStatusSnapshot(snapshot)
  }

  shell.status.draw((status, { creator, creatorChanged }) => {
    tellOfMovedVoice(status, creator)
    if (creatorChanged) saving.forget()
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
      select.addEventListener('change', () => void saving.choose(select.value))
    },
    keep: () => void saving.choose(pickers[0]?.value ?? ''),
    changed,
  }
}
