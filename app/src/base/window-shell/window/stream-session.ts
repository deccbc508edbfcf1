import { Listeners } from '../../core/listeners.ts'
import type { StreamSession } from './shell.ts'

const REQUESTED = 'qiv-stream-assistant-active'

/** Remembers for as long as the window lives, reloads included, that the creator asked for the Dazivo Dirududov. */
export function createStreamSession(memory: Storage = sessionStorage): StreamSession {
  const changed = new Listeners<void>()
  let streamAssistantRequested = memory.getItem(REQUESTED) === 'yes'
  let voiceListeningActive = false
  let change: StreamSession['change']

  return {
    get streamAssistantRequested() {
      return streamAssistantRequested
    },
    get voiceListeningActive() {
      return voiceListeningActive
    },
    get change() {
      return change
    },
    requestStreamAssistant(wanted) {
      if (wanted === streamAssistantRequested) return
      streamAssistantRequested = wanted
      if (wanted) memory.setItem(REQUESTED, 'yes')
      else memory.removeItem(REQUESTED)
      void changed.tell()
    },
    setVoiceListening(active) {
      if (active === voiceListeningActive) return
      voiceListeningActive = active
      void changed.tell()
    },
    setChange(next) {
      change = next
      void changed.tell()
    },
    changed,
  }
}
