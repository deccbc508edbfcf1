/*
 * Mounts the connections part of the window: a card of platforms, a card of diagnostics, and the
 * report to the shell of what troubles chat and how to mend it. Status snapshots drive the
 * drawing, and outside a stream's start they also feed the attention for connections. A wish to
 * set up a platform goes through one function, which picks TikTok's own setup once that has been
 * handed in, and the hosted page's control otherwise.
 */
import './connections.css'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import { setFlag } from '../../../base/page-tools/window/index.ts'
import type { Shell, TroubleMend } from '../../../base/window-shell/window/index.ts'
import { chatsHeldUp, chatsMissing } from '../../../chat/chat-readers/chats-being-read.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import { createConnectionAttention } from '../connection-attention.ts'
import { chatTrouble, lostPlatforms } from '../platform-connection.ts'
import { ConnectionControls } from './connection-control.ts'
import {
  createDiagnosticsCard,
  type DiagnosticsBridge,
  type DiagnosticsCard,
  type MicrophoneRecord,
} from './diagnostics-card.ts'
import { createPlatformsCard, type PlatformsCard } from './platforms-card.ts'

export interface ConnectionsBridge extends DiagnosticsBridge {
  refreshHealth(): Promise<BridgeStatus>
}

export interface TikTokSetup {
  open(): void
  /** The one press that helps while TikTok waits for the creator. */
  mend(): TroubleMend | undefined
}

export interface ConnectionsOptions {
  setup: MicrophoneRecord
  hosted: HostedPages
  live: Pick<LiveScreen, 'openPage'>
  attention: LiveAttention
  stream: MountedStreamSession
}

export interface Connections extends Pick<DiagnosticsCard, 'provideMicrophone'> {
  /** Leads to the control that connects this platform. */
  openConnectionControl(platform: PlatformId): void
  /** TikTok is set up in this window, and not on the control center's page. */
  provideTikTok(tiktok: TikTokSetup): void
  /** Leads the keyboard to what sets this platform up, if its page is open. */
  focusPlatform(platform: PlatformId): void
}

/** What is connected, what isn't and what to press. */
export function mountConnections(shell: Shell, bridge: ConnectionsBridge, parts: ConnectionsOptions): Connections {
  const { status, session, frame, navigation } = shell
  const { setup, hosted, live, attention, stream } = parts
  const controls = new ConnectionControls(shell, hosted, live)
  // Both stay undefined at first: this one until provideTikTok is called, the next until
  // createPlatforms runs. Their users have to allow for that.
  let tiktok: TikTokSetup | undefined
  let platforms: PlatformsCard | undefined

  function setUp(platform: PlatformId): void {
    // Before provideTikTok has been called, TikTok takes the same way as the other platforms.
    if (platform === 'tiktok' && tiktok) tiktok.open()
    else void controls.open(platform)
  }

  function chatMend(snapshot: BridgeStatus): TroubleMend | undefined {
    // With no platform lost, the trouble can still be a chat that is held up. TikTok's remedy is
    // offered only if no chat is missing and TikTok is the first one held up: with TikTok before
    // Kick it is, with Kick before TikTok there is no button.
    if (lostPlatforms(snapshot).length === 0) {
      // What is told of others isn't mended by a sign-in to TikTok.
      const isTold = chatsMissing(snapshot).length === 0 && chatsHeldUp(snapshot)[0] === 'tiktok'
      return isTold ? tiktok?.mend() : undefined
    }
    // The button would lead to the page that is already open, so the trouble is told without one.
    if (navigation.route === 'connections') return undefined
    return { action: 'Open Connection Center', mend: () => navigation.openSidebarRoute('connections') }
  }

  function createPlatforms(): HTMLElement {
    platforms = createPlatformsCard({
      setUp,
      read: stream.read,
      // The fresh status goes through the shared snapshot, not straight to the card. A failure is
      // passed on to the card, which tells it beside its button.
      refreshStatus: async () => status.applyStatusSnapshot(await bridge.refreshHealth()),
    })
    status.draw(platforms.render)
    return platforms.root
  }
  const diagnostics = createDiagnosticsCard(shell, bridge, setup)
  const syncConnectionAttention = createConnectionAttention({
    addLiveAttention: attention.addLiveAttention,
    resolveAttentionWhere: attention.resolveAttentionWhere,
    record: stream.record,
    // Passed as functions, so that the values are read when they are needed and not once at
    // mounting.
    sessionActive: () => status.sessionActive,
    requested: () => session.streamAssistantRequested,
  })

  // The frame gets a function here, while the diagnostics card below is handed over as one
  // element, because an element can stand in only one place at a time and has to be moved.
  frame.place(createPlatforms, { panel: 'controlPanel', routes: ['connections'], order: 10 })
  navigation.onRoute((route) => {
    // Two pages show this card: it moves to the one that has opened.
    if (route === 'connections') frame.place(diagnostics.root, { panel: 'controlPanel', routes: [route], order: 20 })
    if (route === 'advanced-overview') {
      frame.place(diagnostics.root, { panel: 'customizePanel', routes: [route], order: 200 })
    }
  })
  status.draw(({ directTikTok }) => setFlag(document.documentElement, 'data-direct-tiktok', directTikTok.state !== ''))
  shell.provideTrouble((snapshot) => ({ sentence: chatTrouble(snapshot), loses: 'chat', mend: chatMend(snapshot) }))
  status.draw((snapshot) => {
    // A snapshot that arrives during the start is passed over and not kept; the next one after it
    // counts again.
    if (!stream.starting) syncConnectionAttention(snapshot)
  })

  return {
    openConnectionControl: setUp,
    provideTikTok(setup) {
      // The parameter hides the outer `setup`, which is the microphone's record.
      tiktok = setup
    },
    // Does nothing as long as the platforms card hasn't been created.
    focusPlatform: (platform) => platforms?.focus(platform),
    provideMicrophone: diagnostics.provideMicrophone,
  }
}
