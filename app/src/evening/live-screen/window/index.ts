import './live-screen.css'
import './compact-live.css'
import type { coreBridge } from '../../../base/core/bridge.ts'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { createButton, Loan, pageStorage } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { chatHeadline } from '../../../chat/chat-readers/chat-headline.ts'
import type { MountedStreamSession } from '../../stream-session/window/index.ts'
import type { LivePlace, LiveView } from '../live-places.ts'
import { CompactLive } from './compact-live.ts'
import { CompactPanel } from './compact-panel.ts'
import { LiveConsole, type SpeechAction } from './live-console.ts'

export type { LivePlace, LiveView } from '../live-places.ts'
export type { SpeechAction } from './live-console.ts'

const PANEL = 'localPanel'
const ROUTE = 'live'
const notResized = 'The window could not change its size. Try again.'

export interface LiveScreenOptions {
  bridge: Pick<BridgeOf<typeof coreBridge>, 'compactMode'>
  stream: Pick<MountedStreamSession, 'atStart' | 'atEnd' | 'end'>
  storage?: PageStorage
}

/** The screen that stays open while the creator streams. What stands on it belongs to other features. */
export interface LiveScreen {
  /** How it is shown now; nothing while it isn't. */
  readonly view: LiveView | undefined
  readonly viewChanged: Listeners<LiveView | undefined>
  /** Puts what belongs to this screen alone into its place. */
  place(place: LivePlace, node: HTMLElement): void
  /** Shows something of another page here, which has it back as soon as this screen is left. */
  borrow(place: LivePlace, node: HTMLElement): void
  provideSpeechAction(action: SpeechAction): void
  /** Stands in another page while that is open; nothing brings it back to its own. */
  dock(host: HTMLElement | undefined): void
  /** Brings the tools into view, wherever they stand now. */
  openTools(): void
  /** Opens a page, for which the window beside the game becomes the full app again. */
  openPage(route: string): Promise<void>
}

export function mountLiveScreen(shell: Shell, { bridge, stream, storage }: LiveScreenOptions): LiveScreen {
  const { frame, navigation, session, status } = shell
  const viewChanged = new Listeners<LiveView | undefined>()
  const toCompact = createButton('Live Mode', 'quiet', () => void setCompactLive(true), {
    title: 'A narrow window beside your game',
  })
  const console = new LiveConsole(storage ?? pageStorage(), toCompact)
  const panel = new CompactPanel({
    leave: () => void setCompactLive(false),
    openStreamDetails: () => void openPage('stream-details'),
    endSession: () => stream.end(),
  })
  const compact = new CompactLive({
    panel,
    console,
    headerLines: frame.headerLines,
    resize: bridge.compactMode,
    changed(on) {
      navigation.searchControlsOnly(on)
      setView(on ? 'compact' : undefined)
      if (!on) navigation.openSidebarRoute(ROUTE)
    },
  })
  const docked = new Loan()
  let view: LiveView | undefined
  /** Whoever goes to another page while the chats connect has something to do there. */
  let openedDuringStart = false

  function setView(next: LiveView | undefined): void {
    if (next === view) return
    view = next
    console.setShown(view === 'page' || view === 'dock')
    void viewChanged.tell(view)
  }

  async function setCompactLive(on: boolean): Promise<void> {
    try {
      await compact.set(on)
    } catch (error) {
      const sentence = friendlyBridgeError(error, notResized)
      if (on) status.say(sentence)
      else panel.say(sentence)
    }
  }

  async function openPage(route: string): Promise<void> {
    await setCompactLive(false)
    if (!compact.on) navigation.openSidebarRoute(route)
  }

  document.body.append(panel.root)
  frame.place(console.root, { panel: PANEL, routes: [ROUTE] })
  navigation.provide(ROUTE, {
    panel: PANEL,
    ownHeading: true,
    opened: () => compact.on || setView('page'),
    // Before the next page is shown, which may want its things back.
    left: () => compact.on || setView(undefined),
  })
  navigation.onRoute((route) => {
    frame.panel(PANEL).classList.toggle('liveOpen', route === ROUTE)
    if (session.change === 'start') openedDuringStart = true
    // Nobody sees a page that opens behind the narrow window.
    if (compact.on && route !== ROUTE) void openPage(navigation.asked)
  })
  status.draw((snapshot, { creator }) => {
    const headline = chatHeadline(snapshot)
    console.headline = headline
    panel.health = headline
    console.setCreator(creator)
  })
  const followAssistant = () => {
    panel.running = status.assistantRunning
  }
  status.draw(followAssistant)
  session.changed.add(followAssistant)
  stream.atStart('compact-live', async ({ compact: wanted }) => {
    const busy = openedDuringStart
    openedDuringStart = false
    if (wanted && !busy) await setCompactLive(true)
  })
  stream.atEnd('compact-live', () => setCompactLive(false))

  return {
    get view() {
      return view
    },
    viewChanged,
    place: (place, node) => console.place(place, node),
    borrow: (place, node) => console.borrow(place, node),
    provideSpeechAction(action) {
      console.addAction(console.createAction(action))
      panel.addSpeechButton(console.createAction(action, (sentence) => panel.say(sentence)))
    },
    dock(host) {
      if (host) docked.take(console.root, host)
      else docked.giveBack()
      if (!compact.on) setView(host && 'dock')
    },
    openTools() {
      if (compact.on) panel.openTools(false)
      else navigation.openSidebarRoute(ROUTE)
    },
    openPage,
  }
}
