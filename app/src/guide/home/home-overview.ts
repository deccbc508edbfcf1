/*
 * Turns one status snapshot into what Home says and asks for. The headline function goes down a
 * ranked list of conditions and returns at the first that holds, so the order of its checks is
 * their priority. The function for setup needs answers a broken connection with a single need, and
 * collects further needs when the computer is paired and the service online. Both work from their
 * arguments alone and keep nothing between calls, so they can run again at every redraw.
 */
import type { BridgeStatus } from '../../base/core/status.ts'
import { platformsReady, platformsSetUp } from '../../chat/chat-readers/chat-platforms.ts'
import {
  chatAccessAdvice,
  chatAccessOff,
  chatsBeingRead,
  chatsHeldUp,
  chatsInWords,
  chatsMissing,
  chatsReadElsewhere,
  chatsStarted,
  lostChatsHeadline,
  missingChatsHeadline,
  readElsewhere,
  whyMissing,
} from '../../chat/chat-readers/chats-being-read.ts'
import { accessLost, lostPlatforms, platformList } from '../connections/platform-connection.ts'

export interface HomeHeadline {
  /** How things stand, in words. */
  headline: string
  copy: string
}

/** Something that Home asks the creator to do. */
export interface SetupNeed {
  label: string
  /** The page that mends it. */
  route: string
  action: string
}

/** A section of the stream's tools that is one press away on Home, once there is a page for it. */
export interface HomeShortcut {
  section: string
  label: string
}

/**
 * The order here is the order of the buttons. A section is not a route: Home looks its route up
 * and drops the shortcut while no page offers that route.
 */
export const homeShortcuts: readonly HomeShortcut[] = [
  { section: 'chat', label: 'Open chat' },
  { section: 'alerts', label: 'Set up alerts' },
  { section: 'overlays', label: 'Edit overlays' },
  { section: 'giveaways', label: 'Run a giveaway' },
  { section: 'after-stream', label: 'Stream reports' },
]

/**
 * Moving a check changes which message wins when several conditions hold. An unpaired computer
 * that is also offline, for instance, is told to connect, since pairing is asked first.
 */
export function homeHeadline(status: BridgeStatus): HomeHeadline {
  const { livePlatforms: live } = status
  const read = chatsBeingRead(status)
  if (!status.paired) {
    return {
      headline: 'Let’s connect this computer',
      copy: 'Link it to your creator profile once. Your chats and alerts follow.',
    }
  }
  if (!status.serverOnline) {
    return {
      headline: 'QIV can’t be reached right now',
      copy: 'Your account is still connected and your platform links are kept. The app tries again by itself.',
    }
  }
  if (chatAccessOff(status)) return { headline: 'Chat is switched off', copy: chatAccessAdvice }
  const lost = lostPlatforms(status)
  if (lost.length > 0) {
    // Starts with a space because it is joined straight onto the full stop of the sentence before,
    // and is empty when no chat is read. One platform takes "is", two take "are".
    const others = read.length > 0 ? ` ${platformList(read)} ${read.length === 1 ? 'is' : 'are'} still being read.` : ''
    return { headline: lostChatsHeadline(lost), copy: `${accessLost(lost)}.${others}` }
  }
  const heldUp = chatsHeldUp(status)
  if (heldUp.length > 0) {
    // The headline covers all held-up chats, but the copy gives the detail of the first alone. The
    // assertions rest on every platform from chatsHeldUp having an entry in readerHealth; one
    // without it would throw here.
    return { headline: lostChatsHeadline(heldUp), copy: status.readerHealth[heldUp[0]!]!.detail }
  }
  const headline = missingChatsHeadline(status)
  if (headline) {
    return { headline, copy: `${platformList(chatsMissing(status))}: ${whyMissing(status)}` }
  }
  // This is false when no other computer reads anything, and the `|| ''` further down keeps the
  // word "false" out of the copy. With one chat read here and another on standby, both sentences
  // are shown, as this computer's own reading is checked before reading elsewhere.
  const others =
    status.standbyPlatforms.length > 0 && ` Another computer reads ${platformList(status.standbyPlatforms)}.`
  if (read.length > 0) {
    return {
      headline: `Reading ${chatsInWords(read)}`,
      copy: `${platformList(read)}. New messages show up as they are written.${others || ''}`,
    }
  }
  const elsewhere = chatsReadElsewhere(status)
  if (elsewhere.length > 0) {
    return {
      headline: readElsewhere,
      copy: `It reads ${platformList(elsewhere)}. This one goes on as soon as it stops.`,
    }
  }
  const started = chatsStarted(status)
  if (started.length > 0) {
    return {
      headline: 'Waiting for your chats',
      copy: `${platformList(started)} will be read as soon as it is possible.`,
    }
  }
  if (live.length > 0) {
    return { headline: `You are live on ${platformList(live)}`, copy: 'This computer reads no chat yet.' }
  }
  const connected = platformsReady(status)
  // Must stand before the next check, which also holds when nothing is ready and would hide this
  // one. The words name TikTok, so they fit as long as it is the one platform that can be set up
  // without being ready.
  if (connected.length === 0 && platformsSetUp(status).length > 0) {
    return {
      headline: 'TikTok needs your handle',
      copy: 'Save it in Connection Center: this computer reads your LIVE from its own page.',
    }
  }
  if (connected.length === 0) {
    return {
      headline: 'Where do you stream?',
      copy: 'Connect your platforms once, and their chats and events come together here.',
    }
  }
  const verb = connected.length === 1 ? 'is' : 'are'
  return { headline: 'Ready for your next stream', copy: `${platformList(connected)} ${verb} connected.` }
}

/** At most one connection matter before anything else: the rest can't be judged until it is mended. */
export function creatorSetupNeeds(status: BridgeStatus, usablePlatforms: number): SetupNeed[] {
  if (!status.paired) {
    return [
      {
        label: 'Connect this computer to your QIV account',
        route: 'connections',
        action: 'Connect this computer',
      },
    ]
  }
  if (!status.serverOnline) {
    return [
      {
        label: 'Restore the QIV service connection; your account is still connected',
        route: 'connections',
        action: 'Review connection status',
      },
    ]
  }
  const needs: SetupNeed[] = []
  // These two needs can hold together, and their order counts: Home makes the first its main
  // button and lists the rest. With no usable platform and no voice, the platforms come first.
  if (usablePlatforms === 0) {
    needs.push({
      label: 'Review readiness for the platforms you use',
      route: 'connections',
      action: 'Review platforms',
    })
  }
  if (!status.desktopVoiceName) {
    needs.push({ label: 'Choose a voice for chat reading', route: 'tavrin-voice', action: 'Choose a voice' })
  }
  return needs
}
