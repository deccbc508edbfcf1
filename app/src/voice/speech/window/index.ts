/*
 * Builds the window's side of speech and connects it to the rest of the app. Chat lines,
 * moderation and alerts arrive through callbacks and go to the spoken events, which were given the
 * speech object; its sounds come from the bridge's voice and leave through the one shared output.
 * The cards are created after the speech they control, so earlier parts reach them only through
 * functions that run later. What is returned is the speech object itself with a few more members.
 */
import './speech.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createStatusLine, element, pageStorage } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { chatReadersBridge } from '../../../chat/chat-readers/bridge.ts'
import { platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import type { voicesBridge } from '../../voices/bridge.ts'
import type { speechBridge } from '../bridge.ts'
import { createChatAudienceCard } from './cards/chat-audience-card.ts'
import { createChatVoiceCard } from './cards/chat-voice-card.ts'
import { createSpokenNamesCard } from './cards/spoken-names-card.ts'
import { createCreatorAudience } from './creator-audience.ts'
import { createLoudspeaker } from './dispatcher/loudspeaker.ts'
import { createSpeechOutput, type SpeechOutput } from './dispatcher/speech-output.ts'
import { tellVoiceTrouble } from './output-trouble.ts'
import { createSpeech, type Speech } from './speech.ts'
import { createSpeechReports } from './speech-reports.ts'
import { SpokenEvents } from './spoken-events.ts'
import { createSpokenNames, type SpokenNames } from './spoken-names.ts'
import { VoiceTrouble } from './voice-trouble.ts'

export type { SpeechOutput } from './dispatcher/speech-output.ts'
export { createOutputTrouble } from './output-trouble.ts'
export type { Speech } from './speech.ts'
export type { SpokenNames } from './spoken-names.ts'

/**
 * The whole bridge is also handed to `createSpeech` as its voice, so the picked calls for
 * speaking, stopping and followers have to stay in this type.
 */
export type SpeechBridge = BridgeOf<typeof speechBridge> &
  Pick<BridgeOf<typeof voicesBridge>, 'speakNatural' | 'stopSpeaking'> &
  Pick<BridgeOf<typeof chatReadersBridge>, 'chatFollower' | 'onChatMessage' | 'onChatModeration'>

export interface MountedSpeech extends Speech {
  readonly names: SpokenNames
  /** The voice settings choose the output, and say why it can't be used. */
  readonly output: SpeechOutput
  /**
   * Whether the creator wants viewers told things now. Announcements that end with it ask so in their `canSpeak`.
   */
  mayAnnounce(): boolean
  /** Writes the speech status line. */
  say(sentence: string): void
  /** Says there what was left out to keep up with chat. */
  leftOut(sentence: string): void
  /** How the natural voice does, for the line beside its settings. */
  readonly voiceNotice: Listeners<string>
}

export interface MountSpeechOptions {
  live: Pick<LiveScreen, 'view' | 'viewChanged' | 'borrow' | 'provideSpeechAction'>
  alerts: MountedAlerts
  stream: MountedStreamSession
  attention: LiveAttention
  interactions: Interactions
}

const ROUTE = 'community'
const PANEL = 'localPanel'

/** Lets the assistant speak, and gives the creator the cards that decide what it says. */
export function mountSpeech(
  shell: Shell,
  bridge: SpeechBridge,
  { live, alerts, stream, attention, interactions }: MountSpeechOptions,
): MountedSpeech {
  const { status, frame, session } = shell
  const storage = pageStorage()
  const voiceNotice = new Listeners<string>()
  const timing = createStatusLine('ttsTiming')
  const names = createSpokenNames(status, storage)
  const audience = createCreatorAudience(status)
  // Loudspeaker, reports, trouble and voice card all get this one output, so a block set through
  // one of them holds for the others.
  const output = createSpeechOutput()
  const trouble = new VoiceTrouble(output, status)

  const reports = createSpeechReports({
    timing,
    output,
    trouble,
    // Read at each call, since the status may not have arrived yet; until then the answer is
    // false.
    testEngine: () => Boolean(status.current?.naturalVoiceTestEngine),
    attention,
    sayInHeader: status.say,
    sayOfVoice: (sentence) => void voiceNotice.tell(sentence),
    // `voiceCard` is declared further down, so this must stay a function and must not be called
    // before the card exists. Passing `voiceCard.update` directly would throw here.
    changed: () => voiceCard.update(),
  })
  const speech = createSpeech({
    status,
    storage,
    voice: bridge,
    names,
    audience,
    output,
    play: createLoudspeaker(output),
    reports,
    say: timing.say,
    // Wrapped for the same reason: `audienceCard` doesn't exist yet at this point.
    sayOfAudience: (sentence) => audienceCard.say(sentence),
  })
  const events = new SpokenEvents({ speech, names, status, storage, attention, interactions })
  alerts.answered.add((answer) => events.take(answer))
  alerts.lost.add(() => events.lost())

  const voiceCard = createChatVoiceCard({
    shell,
    speech,
    output,
    trouble,
    timing,
    // A function, because the view can change while the card stands. The listener on `viewChanged`
    // below makes the card ask again.
    isNarrow: () => live.view === 'compact',
  })
  const audienceCard = createChatAudienceCard(audience, () => platformsTurnedOn(status.current))
  const namesCard = createSpokenNamesCard(names)
  // Both cards share one row and are placed as a single node, so one order number moves them
  // together.
  const choices = element('div', { class: 'cardRow' }, audienceCard.root, namesCard.root)
  // Creators need its pause button quickly, so it is the first card beside the chat.
  frame.place(voiceCard.root, { panel: PANEL, routes: [ROUTE], order: 45 })
  for (const node of voiceCard.standing) live.borrow('chat-voice', node)
  for (const node of voiceCard.choices) live.borrow('sender-names', node)
  live.borrow('speech-pause', voiceCard.pause)
  // Handed over without its object, here and for trouble and session below, so `update` must not
  // depend on `this`.
  live.viewChanged.add(voiceCard.update)
  live.provideSpeechAction({
    label: 'Skip speech',
    title: 'Skip the current speech and continue the queue',
    done: 'Speech skipped.',
    run: speech.skipSpeech,
  })
  frame.place(choices, { panel: PANEL, routes: [ROUTE], order: 201 })

  tellVoiceTrouble(shell, trouble, output)
  trouble.changed.add(voiceCard.update)
  session.changed.add(voiceCard.update)
  // Both cards are brought up to date for the creator whom this status names.
  status.draw((_, { creator }) => {
    audienceCard.update(creator)
    namesCard.update(creator)
  })
  // Speech learns of the pause first, so that the card is updated from the new state and not from
  // the one before.
  status.draw(({ teamSpeechPausedUntil }) => {
    speech.syncTeamSpeechPause(teamSpeechPausedUntil)
    voiceCard.update()
  })
  // The status line is emptied last, which also removes what the two calls before it wrote there
  // directly. Nobody waits for the engine to confirm the stop.
  stream.atEnd('speech', () => {
    events.ended()
    void speech.stopQueuedSpeech()
    timing.say('')
  })
  bridge.onTeamSkipSpeech(() => void speech.skipCurrentSpeechForTeam())
  bridge.onChatMessage((line) => events.hear(line))
  // A removal has to reach both: speech for chat that was handed to it already, and the spoken
  // events for what they keep themselves.
  bridge.onChatModeration((removal) => {
    speech.removeModeratedChat(removal)
    events.moderate(removal)
  })

  // `Object.assign` widens the existing object, so callers hold the same speech as the cards and
  // events do.
  return Object.assign(speech, {
    names,
    output,
    // Wrapped so that the method keeps its `events` object when a caller uses it from here.
    mayAnnounce: () => events.mayAnnounce(),
    say: timing.say,
    leftOut: reports.leftOut,
    voiceNotice,
  })
}
