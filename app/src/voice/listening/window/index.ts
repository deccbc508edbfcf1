/*
 * Mounts listening in the window: it creates one Microphone and hangs the card, the header notice,
 * the trouble line and the Live screen toggle on it. A sentence heard for clips is checked, cut
 * down to a title, saved and answered in chat. The views keep no mode of their own: each time the
 * microphone reports a change, they read its mode and deafness again. The end of the stream
 * session closes the microphone, and the caller gets it back together with the means to write the
 * status line.
 */
import './listening.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { createButton, createStatusLine, element, setState, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat } from '../../../chat/chat-feed/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { Connections } from '../../../guide/connections/window/index.ts'
import type { SetupRecord } from '../../../guide/first-setup/setup-record.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import type { listeningBridge } from '../bridge.ts'
import { isClipRequest, voiceClipTitle } from '../clip-voice.ts'
import { isWakeOnlyPhrase, spokenCalls } from '../wake-phrases.ts'
import { createLiveToggle } from './live-toggle.ts'
import { Microphone } from './microphone.ts'
import { createMicrophoneCard, DEAF, modeLines } from './microphone-card.ts'
import { type CreateClip, saveSpokenClip } from './save-spoken-clip.ts'

export type { Hearer, Microphone } from './microphone.ts'
export { type CreateClip, saveSpokenClip } from './save-spoken-clip.ts'

export interface ListeningOptions {
  setup: Pick<SetupRecord, 'setDone'>
  live: Pick<LiveScreen, 'place'>
  speech: MountedSpeech
  chat: Pick<MountedChat, 'tavrinReply'>
  stream: Pick<MountedStreamSession, 'atEnd'>
  connections: Pick<Connections, 'provideMicrophone'>
  createUniversalClip: CreateClip
}

export const listeningPage = { panel: 'microphonePanel', route: 'microphone-commands' } as const

export interface MountedListening {
  readonly microphone: Microphone
  /** Says what the microphone does, under its switch. */
  say(sentence: string): void
}

/** Listens to the creator, as long as the window says so, and saves a clip when they ask for one. */
export function mountListening(
  shell: Shell,
  bridge: BridgeOf<typeof listeningBridge>,
  { setup, live, speech, chat, stream, connections, createUniversalClip }: ListeningOptions,
): MountedListening {
  const { status, session, frame, navigation, provideTrouble } = shell
  const { panel, route } = listeningPage
  const line = createStatusLine('nativeCommandStatus')
  // The status line has to exist before this, because the microphone reports through its `say`.
  // The card, the toggle and the header below all take the finished microphone.
  const microphone = new Microphone({ shell, bridge, speech, setup, say: line.say })
  const signedIn = () => status.connected
  const card = createMicrophoneCard({ microphone, signedIn, broadcasting: () => session.broadcasting })
  card.root.append(line.root)

  microphone.provideHearer('clip', {
    async hear(sentence) {
      // Read anew for each sentence, so a changed name or dialect rule counts from the next one.
      // Without a status no name is known, and the sentence is judged without one.
      const identity = status.current ?? {}
      if (!isClipRequest(sentence, spokenCalls(identity))) return
      // Taken before the save is awaited. If the scope ends meanwhile, the answer is dropped,
      // while a clip already asked for is still saved.
      const isCurrent = microphone.scope()
      const title = voiceClipTitle(sentence)
      // "Clip that, Wisto!" names nobody but the assistant.
      const said = await saveSpokenClip(isWakeOnlyPhrase(title, identity) ? '' : title, createUniversalClip)
      if (isCurrent()) chat.tavrinReply(said)
    },
  })
  stream.atEnd('microphone', () => microphone.close())
  connections.provideMicrophone((tell) => microphone.test(tell))

  /** On every page, for as long as the microphone is open. */
  const standing = element('span', { class: 'state' })
  const header = element(
    'p',
    { id: 'microphoneOpen', class: 'headerNotice', role: 'status', hidden: true },
    standing,
    ' ',
    createButton('Turn off', 'quiet', () => microphone.close()),
  )
  frame.headerLines.prepend(header)
  // An empty sentence means that there is no trouble. The returned function has to be called
  // whenever `deaf` or the route changes, since nothing here watches them.
  const tellHeader = provideTrouble(() => ({
    sentence: microphone.deaf ? DEAF : '',
    loses: 'voice',
    mend: { action: 'Open Microphone & Commands', mend: () => navigation.openSidebarRoute(route) },
    onPage: navigation.route === route,
  }))
  navigation.onRoute(tellHeader)
  const toggle = createLiveToggle(microphone, signedIn)
  live.place('speech-pause', toggle.root)
  microphone.changed.add(() => {
    card.update()
    toggle.update()
    setState(standing, 'good', modeLines[microphone.mode])
    // A microphone that is open but deaf hides this notice, because the trouble line speaks for it
    // instead and the two would contradict each other.
    show(header, microphone.mode !== 'off' && !microphone.deaf)
    tellHeader()
    if (navigation.route === route) frame.refreshHeadline()
  })

  // Only the card depends on whether the app is broadcasting, so the toggle and the header needn't
  // be updated here.
  session.changed.add(card.update)

  frame.place(card.root, { panel, routes: [route] })
  navigation.provide(
    {
      key: route,
      label: 'Microphone & Commands',
      title: 'VOICE & RESPONSES',
      area: 'tavrin',
      parent: 'tavrin',
      description: 'Save clips by voice, and talk with your Tavrin.',
    },
    {
      panel,
      headline() {
        if (microphone.deaf) return 'Your Tavrin can’t hear you'
        return microphone.mode === 'off' ? 'Your Tavrin isn’t listening' : 'Your Tavrin is listening'
      },
    },
  )
  return { microphone, say: line.say }
}
