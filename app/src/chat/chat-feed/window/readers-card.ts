/*
 * Shows a row with a state word and a switch for each platform that is turned on, and keeps a
 * second TikTok switch elsewhere on the page in step. Each status goes through `update`, which
 * hides or shows the rows and rewrites their words and buttons. A press doesn't change the row
 * itself: it asks for the reader to start or stop, and the row changes with the next `update`.
 * Both TikTok switches share `press`, so they decide alike.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  element,
  onceAtATime,
  type StateName,
  setAttribute,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { creatorPlatformOrder, platformsTurnedOn } from '../../chat-readers/chat-platforms.ts'
import { chatReaderReconnectFocus } from '../../chat-readers/chat-reader-reconnect.ts'
import { type ChatStanding, chatAccessOff, chatStanding } from '../../chat-readers/chats-being-read.ts'

export interface ReadersCardOptions {
  status: StatusView
  /** Starts the platform's reader, or stops it. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
  openConnectionControl(platform: PlatformId): void
}

export interface ReadersCard {
  readonly root: HTMLElement
  update(status: BridgeStatus): void
}

/**
 * The tone does more than colour the word: "bad", which stands here for "held up" alone, also
 * brings out TikTok's setup button.
 */
const words: Record<ChatStanding, [StateName, string]> = {
  off: ['quiet', 'Off'],
  connecting: ['waiting', 'Connecting'],
  read: ['good', 'Reading'],
  reconnecting: ['waiting', 'Reconnecting'],
  missing: ['waiting', 'Not being read'],
  'held up': ['bad', 'Needs a look'],
  'not live': ['quiet', 'Waiting for stream'],
  elsewhere: ['quiet', 'Read elsewhere'],
}

/** Each platform's chat reader with its switch. */
export function createReadersCard(parts: ReadersCardOptions): ReadersCard {
  const { status } = parts
  const line = createStatusLine()
  const rows = creatorPlatformOrder.map(createReaderRow)
  const list = element('ul', { class: 'rows chatReaders' }, ...rows.map(({ root }) => root))

  function createReaderRow(platform: PlatformId) {
    const name = platformNames[platform]
    const state = createStateWord('quiet', '')
    // Run through `onceAtATime` with the button itself, so that a second click doesn't send the
    // opposite wish while the first is under way.
    const button = createButton('', 'secondary', () => void onceAtATime(button, () => press(platform)))
    const badge = element('span', { class: 'badge', 'data-platform': platform, text: name })
    // TikTok is signed in to on this computer, which only its own setup can mend.
    const setUp = createButton(`Set up ${name}`, 'secondary', () => parts.openConnectionControl(platform))
    const actions = element('div', { class: 'rowActions' }, setUp, button)
    const root = element('li', { class: 'row', hidden: true }, element('div', {}, badge, state), actions)
    return {
      platform,
      root,
      update(snapshot: BridgeStatus) {
        const standing = chatStanding(platform, snapshot)
        // The standing alone would still say "read" while chat access is off, so this case
        // replaces the word. The button keeps saying "Stop", since it goes by the standing.
        const isUnheard = standing === 'read' && chatAccessOff(snapshot)
        const [tone, word] = isUnheard ? (['quiet', 'Switched off'] as const) : words[standing]
        setState(state, tone, word)
        setAttribute(state, 'title', standing === 'off' ? undefined : snapshot.readerHealth[platform]?.detail)
        const verb = standing === 'off' ? 'Start' : 'Stop'
        // This looks at the shared status, not at `snapshot`. The label matches what a press will
        // do as long as the shared status is already the new one when `update` is called.
        const lost = waitsForAccess(platform)
        setText(button, lost ? `Reconnect ${name} in Connection Center` : verb)
        // The reconnect text names the platform by itself. "Start" or "Stop" alone doesn't tell
        // which reader is meant, so those get a longer label.
        setAttribute(button, 'aria-label', lost ? undefined : `${verb} reading ${name} chat`)
        show(setUp, platform === 'tiktok' && tone === 'bad')
      },
    }
  }

  /** The Live page has a switch for TikTok beside the voice. */
  function updateLiveSwitch(snapshot: BridgeStatus, offered: boolean): void {
    // The button is looked up once when the card is made, and a page without it is fine.
    if (!liveSwitch) return
    const verb = snapshot.activePlatforms.includes('tiktok') ? 'Stop' : 'Start'
    setText(liveSwitch, `${verb} TikTok Chat Reader`)
    show(liveSwitch, offered)
  }

  /** The reader goes on by itself once the creator has reconnected the platform, so its button leads there. */
  function waitsForAccess(platform: PlatformId): boolean {
    // Before the first status arrives there is no current one: the platform counts as inactive and
    // has no health to report.
    const { current, sessionActive } = status
    const active = current !== undefined && chatStanding(platform, current) !== 'off'
    const health = current?.readerHealth[platform]
    return chatReaderReconnectFocus(platform, { active, sessionActive, health }) !== undefined
  }

  async function press(platform: PlatformId): Promise<void> {
    if (waitsForAccess(platform)) {
      parts.openConnectionControl(platform)
      return
    }
    // Worked out at the press, not when the label was written. Every standing except "off" counts
    // as active, so a press during "connecting" or "held up" asks for a stop; with no status yet
    // it asks for a start.
    const active = status.current !== undefined && chatStanding(platform, status.current) !== 'off'
    // Clears the failure of an earlier press, which all rows report on this one line.
    line.say('')
    try {
      await parts.read(platform, !active)
    } catch (error) {
      line.say(friendlyBridgeError(error, 'Chat reader failed.'), 'bad')
    }
  }

  const liveSwitch = document.getElementById('tiktokReader') as HTMLButtonElement | null
  liveSwitch?.addEventListener('click', () => void onceAtATime(liveSwitch, () => press('tiktok')))

  const root = createCard({ id: 'chatReadersCard', title: 'Chats being read' }, list, line.root)
  return {
    root,
    update(snapshot) {
      const on = platformsTurnedOn(snapshot)
      for (const row of rows) {
        show(row.root, on.includes(row.platform))
        // Hidden rows are updated too, so a row is up to date whenever it is shown.
        row.update(snapshot)
      }
      updateLiveSwitch(snapshot, on.includes('tiktok'))
      // While the computer isn't connected, no reader's button could help.
      show(root, snapshot.paired && on.length > 0)
    },
  }
}
