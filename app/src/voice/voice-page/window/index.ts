/*
 * Puts the voice page together and connects it with the rest of the window. One voice choice and
 * one preview are created here and shared by the bar, the cards and the picker on the Live page,
 * so a change made in one place shows in the others. Messages about saving a voice go to two
 * status lines, one in the bar and one in the Live card. What is heard and what is waiting comes
 * from the speech passed in, which hosted pages reach through three small functions.
 */
import './voices.css'
import type { BridgeStatus } from '../../../base/core/status.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import { byId, createStatusLine, element, pageStorage, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import { resolveNaturalVoice } from '../../voices/natural-voice-catalog.ts'
import { VOICE_MOVED_NOTICE } from '../../voices/natural-voice-choice.ts'
import { createPlatformVoicesCard } from './platform-voices.ts'
import { createSpeechOutputCard } from './speech-output-card.ts'
import { createVoiceBar } from './voice-bar.ts'
import { createVoiceChoice, type VoiceChoice } from './voice-choice.ts'
import { createVoicePreview, type PreviewVoice } from './voice-preview.ts'
import type { VoicesBridge } from './voices-bridge.ts'

export interface VoicePage {
  previewDesktopVoice: PreviewVoice
}

export interface VoicePageOptions {
  live: Pick<LiveScreen, 'place'>
  speech: MountedSpeech
  attention: Pick<LiveAttention, 'addLiveAttention'>
  hostedPages: Pick<HostedPages, 'provideContextBar' | 'provideSpeech'>
}

const ROUTE = 'tavrin-voice'
const PANEL = 'tavrinVoicePanel'

/**
 * Three cases: no saved voice gives the invitation, a voice found in the list gives its name, and
 * one that isn't found gives a sentence without a name. The last also covers the time before the
 * list has loaded.
 */
function headline(status: BridgeStatus | undefined, { voices }: VoiceChoice): string {
  if (!status?.desktopVoiceName) return 'Choose your Tavrin’s voice'
  // The saved name is resolved and given the prefix that ids in the list carry; compared as saved,
  // it would not match.
  const speaking = `natural:${resolveNaturalVoice(status.desktopVoiceName)}`
  const name = voices.find(({ id }) => id === speaking)?.name
  return name ? `Your Tavrin speaks as ${name}` : 'Your Tavrin has its voice'
}

/** How the assistant sounds, and where it is heard. */
export function mountVoices(
  shell: Shell,
  bridge: VoicesBridge,
  { live, speech, attention, hostedPages }: VoicePageOptions,
): VoicePage {
  const notices = createStatusLine('naturalVoiceRecoveryStatus')
  /** The Live page has a picker too. */
  const liveNotices = createStatusLine()
  const previewDesktopVoice = createVoicePreview(speech, shell.status)
  const choice = createVoiceChoice({
    shell,
    bridge,
    say(sentence, state) {
      for (const line of [notices, liveNotices]) line.say(sentence, state)
    },
    // Told in the bar and as an attention item, so it can be noticed away from this page. The key
    // marks repeated items as the same notice.
    moved() {
      notices.say(VOICE_MOVED_NOTICE)
      attention.addLiveAttention({
        dedupeKey: 'voice-moved-to-natural',
        kind: 'connection',
        priority: 'normal',
        title: 'Your Tavrin has a new natural voice',
        detail: VOICE_MOVED_NOTICE,
      })
    },
  })
  speech.voiceNotice.add((sentence) => notices.say(sentence))

  hostedPages.provideContextBar('tavrinVoiceBar', {
    controls: createVoiceBar(shell, choice, previewDesktopVoice, speech.output, notices),
  })
  hostedPages.provideSpeech({
    // Busy covers waiting speech as well as what is being spoken, so a gap between two queued
    // messages doesn't count as silence.
    busy: () => speech.activeSpeech !== undefined || speech.speechQueue.length > 0,
    read: previewDesktopVoice,
    stopAll: () => void speech.stopQueuedSpeech(),
  })
  const cards = element(
    'div',
    { class: 'voiceCards' },
    createPlatformVoicesCard(shell, bridge, choice),
    createSpeechOutputCard({ shell, speech, output: speech.output, storage: pageStorage() }),
  )
  shell.frame.place(cards, { panel: PANEL, routes: [ROUTE] })
  // Passed as a function, so the headline is worked out from the status and voices of the moment
  // it is asked for.
  shell.navigation.provide(ROUTE, { panel: PANEL, headline: () => headline(shell.status.current, choice) })

  // Comes after the bar has been built. The choice's `keep` reads the picker that was added first,
  // and its button stands beside the bar's select.
  choice.addPicker(byId<HTMLSelectElement>('desktopVoice'))
  byId('previewDesktopVoice').addEventListener('click', () => previewDesktopVoice())
  byId('tavrinCard').append(liveNotices.root)
  show(byId('tavrinCard'), true)
  live.place('desktop-voice', byId('tavrinCard'))

  return { previewDesktopVoice }
}
