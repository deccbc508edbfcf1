/*
 * Builds the card with a row and a connect button prepared for each platform in the creator's
 * order. Every render works out which platforms are in use, then shows the row of those and the
 * button of the rest, so no element is created or removed later. Reader and refresh requests go
 * out through the deeds and report failure in the card's one status line.
 */
import { creatorPlatformOrder, platformsTurnedOn } from '../../chat-readers/chat-platforms.ts'
import { type PlatformId, platformNames } from '../../core/platforms.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { friendlyBridgeError } from '../../window-shell/bridge-error.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../window-shell/window/index.ts'
import { platformConnection } from '../platform-connection.ts'
import { createPlatformRow } from './platform-row.ts'

const OTHERS = 'Connect only the platforms you use. Your other connections stay saved.'

export interface PlatformsCardDeeds {
  setUp(platform: PlatformId): void
  startChat(platform: PlatformId): Promise<void>
  stopChat(platform: PlatformId): Promise<void>
  refreshStatus(): Promise<void>
}

export interface PlatformsCard {
  readonly root: HTMLElement
  render(status: BridgeStatus): void
}

/** Every platform that the creator uses in a plain row, and the way to the others. */
export function createPlatformsCard(deeds: PlatformsCardDeeds): PlatformsCard {
  const outcome = createStatusLine('platformsStatus')
  const shared = element('p', { class: 'help' })
  const refresh = createButton('Refresh status', 'quiet', refreshStatus, { id: 'refreshConnectionStatus' })

  // The work has already begun when it arrives here. Old words are cleared first, and a rejection
  // becomes a sentence instead of travelling on, so callers can re-enable their buttons after the
  // await.
  async function attempt(work: Promise<void>, fallback: string): Promise<void> {
    outcome.say('')
    await work.catch((error) => outcome.say(friendlyBridgeError(error, fallback), 'bad'))
  }

  async function refreshStatus(): Promise<void> {
    setFlag(refresh, 'disabled', true)
    await attempt(deeds.refreshStatus(), 'The status could not be refreshed. Try again in a moment.')
    setFlag(refresh, 'disabled', false)
  }

  const rows = creatorPlatformOrder.map((platform) => ({
    platform,
    ...createPlatformRow(platform, {
      setUp: deeds.setUp,
      // The row's own platform argument is ignored because the closure holds the same one.
      read: (_, wanted) => attempt((wanted ? deeds.startChat : deeds.stopChat)(platform), 'Chat reader failed.'),
    }),
  }))
  const additions = creatorPlatformOrder.map((platform) => ({
    platform,
    button: createButton(`Connect ${platformNames[platform]}`, 'secondary', () => deeds.setUp(platform)),
  }))
  const others = element(
    'div',
    { class: 'otherPlatforms' },
    element('p', { class: 'help', text: OTHERS }),
    element('div', { class: 'actions' }, ...additions.map(({ button }) => button)),
  )
  const list = element('ul', { class: 'rows', 'aria-label': 'Your platforms' }, ...rows.map(({ root }) => root))
  const root = createCard(
    { id: 'platformsCard', title: 'Your platforms', aside: refresh },
    shared,
    outcome.root,
    list,
    others,
  )

  return {
    root,
    render(status) {
      const used = platformsTurnedOn(status)
      // Holds only the platforms in use, so a missing entry below means that the row stays hidden.
      const connections = new Map(used.map((platform) => [platform, platformConnection(platform, status)]))
      // What holds for all alike is said once.
      const sentences = new Set([...connections.values()].map(({ summary }) => summary.help))
      // Three platforms with the same sentence give a set of 1: it is said above the list and the
      // rows leave it out. Two different sentences give 2, and each row says its own. With no
      // platform in use the size is 0, so nothing is shared.
      const common = sentences.size === 1
      // Only the first lost platform gets the primary button. When none is lost this is undefined,
      // which matches no row.
      const firstLost = used.find((platform) => connections.get(platform)?.lost)
      setText(shared, common ? [...sentences].join() : '')
      show(shared, common)
      for (const row of rows) {
        const connection = connections.get(row.platform)
        show(row.root, connection !== undefined)
        if (connection) row.render(connection, { help: !common, first: row.platform === firstLost })
      }
      for (const { platform, button } of additions) show(button, !used.includes(platform))
      show(others, status.serverOnline && used.length < rows.length)
      show(list, used.length > 0)
      show(root, status.paired)
    },
  }
}
