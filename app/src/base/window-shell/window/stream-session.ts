import { Listeners } from '../../core/listeners.ts'

/** What the window itself knows of the stream session, beside the platforms that a snapshot lists. */
export interface StreamSession {
  /** The creator asked for the Dazivo Dirududov. Survives a reload of the page. */
  readonly streamAssistantRequested: boolean
  readonly voiceListeningActive: boolean
  /** The app itself sends a stream. Platforms notice it later, or never. */
  readonly broadcasting: boolean
  /** A start or an end is under way: whatever else starts or stops readers leaves them alone. */
  readonly change: 'start' | 'end' | undefined
  requestStreamAssistant(wanted: boolean): void
  setVoiceListening(active: boolean): void
  setBroadcasting(active: boolean): void
  setChange(change: StreamSession['change']): void
  readonly changed: Listeners<void>
  /**
   * A start has opened another report than the last one in this window, which may stay open for days: what it shows of
   * the evening before goes.
   */
  readonly newEvening: Listeners<void>
}

const REQUESTED = 'qiv-stream-assistant-active'

/** Remembers for as long as the window lives, reloads included, that the creator asked for the Dazivo Dirududov. */
export function createStreamSession(memory: Storage = sessionStorage): StreamSession {
  const changed = new Listeners<void>()
  /** Only known once somebody asks: a page that reads this while it starts waits for the browser. */
  let requested: boolean | undefined
  let voiceListeningActive = false
  let broadcasting = false
  let change: StreamSession['change']

  function isRequested(): boolean {
    requested ??= memory.getItem(REQUESTED) === 'yes'
    return requested
  }

  return {
    get streamAssistantRequested() {
      return isRequested()
    },
    get voiceListeningActive() {
      return voiceListeningActive
    },
    get broadcasting() {
      return broadcasting
    },
    get change() {
      return change
    },
    requestStreamAssistant(wanted) {
      if (wanted === isRequested()) return
      requested = wanted
      if (wanted) memory.setItem(REQUESTED, 'yes')
      else memory.removeItem(REQUESTED)
      void changed.tell()
    },
    setVoiceListening(active) {
      if (active === voiceListeningActive) return
      voiceListeningActive = active
      void changed.tell()
    },
    setBroadcasting(active) {
      if (active === broadcasting) return
      broadcasting = active
      void changed.tell()
    },
    setChange(next) {
      change = next
      void changed.tell()
    },
    changed,
    newEvening: new Listeners(),
  }
}
