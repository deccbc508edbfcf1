import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { StatusLine } from '../../../base/page-tools/window/index.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import { VOICE_SKIPPED_NOTICE } from '../../voices/natural-voice-choice.ts'
import type { SpeechQueueItem } from '../speech-queue.ts'
import type { SpeechReports } from './dispatcher/speech-dispatcher.ts'
import type { SpeechOutput } from './dispatcher/speech-output.ts'
import type { VoiceTrouble } from './voice-trouble.ts'

export interface SpeechReportsOptions {
  timing: StatusLine
  output: SpeechOutput
  trouble: Pick<VoiceTrouble, 'heard' | 'sentence'>
  /** Another engine speaks in place of the natural voice, and the Voice page says so. */
  testEngine(): boolean
  attention: Pick<LiveAttention, 'addLiveAttention' | 'resolveAttentionWhere'>
  sayInHeader(sentence: string): void
  /** Writes how the natural voice does. */
  sayOfVoice(sentence: string): void
  changed(): void
}

export interface ToldReports extends SpeechReports {
  /** Says what was left out to keep up with chat. */
  leftOut(sentence: string): void
}

const failed = 'Voice playback failed.'
const SKIPPED_SHOWN = 15_000
const skippedWords = 'Older chat was skipped to keep up.'
const attentionKey = 'natural-voice-fallback'

/** Tells the creator what becomes of speech. */
export function createSpeechReports(parts: SpeechReportsOptions): ToldReports {
  const { timing, output, trouble, attention, sayInHeader, sayOfVoice, changed } = parts
  /** What was left out last; empty once that is old. */
  let note = ''
  let noteEnds: ReturnType<typeof setTimeout> | undefined

  const noteStands = () => timing.root.textContent === note

  function endNote(): void {
    if (noteStands()) timing.say('')
    note = ''
  }

  /** In a busy chat this happens all the time: the first note stays, and none takes the place of other news. */
  function leftOut(sentence: string): void {
    if (!timing.root.textContent) {
      note = sentence
      timing.say(note)
    }
    if (!noteStands()) return
    clearTimeout(noteEnds)
    noteEnds = setTimeout(endNote, SKIPPED_SHOWN)
  }

  /** The card repeats the sentence until the voice works again, or the header tells of it for as long as it lasts. */
  function sayOfSilence(sentence: string): void {
    if (!trouble.sentence) sayInHeader(sentence)
    timing.say(trouble.sentence ? '' : sentence, 'bad')
  }

  function tellOfSkipped({ kind }: SpeechQueueItem, error: unknown): void {
    console.error('QIV Tavrin voice could not play a message:', friendlyBridgeError(error, failed))
    sayOfVoice(VOICE_SKIPPED_NOTICE)
    sayOfSilence(VOICE_SKIPPED_NOTICE)
    if (kind === 'preview') return
    attention.addLiveAttention({
      dedupeKey: attentionKey,
      kind: 'connection',
      priority: 'normal',
      title: "Voice couldn't play a message",
      detail: VOICE_SKIPPED_NOTICE,
    })
  }

  function tellOfSpoken(): void {
    sayOfVoice(parts.testEngine() ? 'The test voice is playing normally.' : 'Natural voice is playing normally.')
    if (!noteStands()) timing.say('')
    attention.resolveAttentionWhere(({ dedupeKey }) => dedupeKey === attentionKey)
  }

  return {
    leftOut,
    skipped: () => leftOut(skippedWords),
    preparingAgain() {
      const sentence = 'Voice preparation failed. Trying your voice once more…'
      sayOfVoice(sentence)
      timing.say(sentence, 'waiting')
    },
    changed(active) {
      if (active?.kind === 'preview') timing.say('Voice preview: this is how your Tavrin sounds.')
      changed()
    },
    ended(item, ending) {
      if (ending.how === 'spoken' || ending.how === 'unprepared') trouble.heard(ending.how === 'spoken')
      if (ending.how === 'spoken') tellOfSpoken()
      if (ending.how === 'unprepared') tellOfSkipped(item, ending.error)
      if (ending.how === 'interrupted') sayOfSilence(friendlyBridgeError(ending.error, failed))
      if (ending.how === 'unheard') output.blockTtsOutput((ending.error as Error).message)
    },
  }
}
