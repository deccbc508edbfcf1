/*
 * Decides for the dispatcher whether an item may be said, in which words and with which voice.
 * Each answer reads the status view, the storage and the pause at the moment it is asked for, so
 * an item that has waited is judged by what holds when its turn comes.
 */
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { blockedWordsOf } from '../../../chat/chat-rules/blocked-words.ts'
import { type PhraseTest, phraseTest } from '../../../chat/chat-rules/chat-classifier.ts'
import { chatSpeechTextForDispatch } from '../chat-sender-continuity.ts'
import { readSenderNames } from '../chat-speech-preferences.ts'
import { isChatSpeech, leaveOut, pausesWithChat } from '../speech-queue.ts'
import { readableSpeechText, wordsForVoice } from '../speech-text.ts'
import { speechVoiceFor } from '../speech-voice.ts'
import type { SpeechRules } from './dispatcher/speech-dispatcher.ts'

export interface SpeechRulesOptions {
  status: StatusView
  storage: PageStorage
  /** The creator paused the reading of chat. */
  speechPaused(): boolean
}

export interface CreatorSpeechRules extends SpeechRules {
  /** Whether a text holds one of the phrases that the creator muted. */
  muted: PhraseTest
}

/** The rules of the creator who is connected, as the latest snapshot has them. */
export function createSpeechRules({ status, storage, speechPaused }: SpeechRulesOptions): CreatorSpeechRules {
  const phrasesOf = remembered((moderation: unknown) => phraseTest(blockedWordsOf(moderation)))
  const muted: PhraseTest = (text) => phrasesOf(status.current?.tavrinProfile.moderation)(text)
  const teamPaused = () => (status.current?.teamSpeechPausedUntil ?? 0) > Date.now()

  return {
    muted,
    maySpeak(item) {
      if (isChatSpeech(item) && teamPaused()) return false
      if (speechPaused() && pausesWithChat(item)) return false
      // leaveOut can change the item: sources that isFor no longer accepts are taken out, and the
      // item is refused only when nothing of it stands. The muted phrases are checked after this,
      // so that they meet the text as it was reworded.
      if (item.isFor && !leaveOut(item, (source) => !item.isFor!(source))) return false
      return (item.canSpeak?.() ?? true) && !muted(item.text)
    },
    words({ text, chatSpeechInput }, continuesSender) {
      const names = readSenderNames(storage, status.creator)
      const words = chatSpeechInput ? chatSpeechTextForDispatch(chatSpeechInput, names, continuesSender) : text
      return wordsForVoice(readableSpeechText(words))
    },
    voice(item) {
      const { tavrinProfile, desktopVoiceName = '' } = status.current ?? {}
      // An empty voiceName also gives way to desktopVoiceName, which ?? would not do.
      const sharedVoice = tavrinProfile?.voiceName || desktopVoiceName
      return speechVoiceFor(item, { sharedVoice, platformVoices: tavrinProfile?.platformVoices })
    },
  }
}
