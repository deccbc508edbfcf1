/*
 * Shows the platforms that are turned on as rows, and offers the others as buttons below. Both
 * sets are built once for the whole list of platforms, and a render only shows or hides their
 * members, so elements and listeners last as long as the card. Starting or stopping a reader and
 * refreshing the status share one outcome line, where a failure is told.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  onceAtATime,
  show,
} from '../../../base/page-tools/window/index.ts'
import { creatorPlatformOrder, platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import { platformConnection } from '../platform-connection.ts'
import { createPlatformRow } from './platform-row.ts'

const OTHERS = 'Connect only the platforms you use. Your other connections stay saved.'

export interface PlatformsCardActions {
  /** Leads to the platform's own controls. */
  setUp(platform: PlatformId): void
  /** Starts the platform's reader, or stops it. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
  refreshStatus(): Promise<void>
}

export interface PlatformsCard {
  readonly root: HTMLElement
  render(status: BridgeStatus): void
  /** On the control that sets this platform up, or connects it. */
  focus(platform: PlatformId): void
}

/** Every platform that the creator uses in a plain row, and the way to the others. */
export function createPlatformsCard(actions: PlatformsCardActions): PlatformsCard {
  const outcome = createStatusLine('platformsStatus')
  const refresh = createButton('Refresh status', 'quiet', refreshStatus, { id: 'refreshConnectionStatus' })

  // The work has already begun when it gets here. Its failure becomes a sentence on the outcome
  // line and the promise still resolves, so callers need no handling of their own. The line is
  // cleared first, lest an old failure seem to belong to the new attempt.
  async function attempt(work: Promise<void>, fallback: string): Promise<void> {
    outcome.say('')
    await work.catch((error) => outcome.say(friendlyBridgeError(error, fallback), 'bad'))
  }

  function refreshStatus(): void {
    const fallback = 'The status could not be refreshed. Try again in a moment.'
    void onceAtATime(refresh, () => attempt(actions.refreshStatus(), fallback))
  }

  const rows = creatorPlatformOrder.map((platform) => ({
    platform,
    ...createPlatformRow(platform, {
      setUp: () => actions.setUp(platform),
      read: (wanted) => attempt(actions.read(platform, wanted), 'Chat reader failed.'),
    }),
  }))
  const additions = creatorPlatformOrder.map((platform) => ({
    platform,
    button: createButton(`Connect ${platformNames[platform]}`, 'secondary', () => actions.setUp(platform)),
  }))
  const list = element('ul', { class: 'rows', 'aria-label': 'Your platforms' }, ...rows.map(({ root }) => root))
  const others = element(
    'div',
    { class: 'otherPlatforms' },
    element('p', { class: 'help', text: OTHERS }),
    element('div', { class: 'actions' }, ...additions.map(({ button }) => button)),
  )

  function renderRows(used: readonly PlatformId[], status: BridgeStatus): void {
    // Only the first lost platform gets the filled button: if the second and fourth rows are lost,
    // the second is drawn with true and the fourth with false.
    let urgent = false
    for (const { platform, root, render } of rows) {
      show(root, used.includes(platform))
      // The connection is worked out only for platforms in use; a hidden row keeps its old words
      // until it is shown again.
      if (!used.includes(platform)) continue
      const connection = platformConnection(platform, status)
      render(connection, connection.lost && !urgent)
      urgent ||= connection.lost
    }
  }

  return {
    focus(platform) {
      // Finds two entries, the platform's row and its button among the others.
      const controls = [...rows, ...additions].filter((entry) => entry.platform === platform)
      // Both are tried, since focus() does nothing on an element that isn't displayed. In a row
      // the first button is the one for setting up, as it stands before the reader's button and
      // the features menu.
      for (const entry of controls) ('root' in entry ? entry.root.querySelector('button') : entry.button)?.focus()
    },
    root: createCard({ id: 'platformsCard', title: 'Your platforms', aside: refresh }, outcome.root, list, others),
    render(status) {
      const used = platformsTurnedOn(status)
      const addable = (platform: PlatformId) =>
        !used.includes(platform) && (platform !== 'tiktok' || status.directTikTok.state !== '')
      renderRows(used, status)
      for (const { platform, button } of additions) show(button, addable(platform))
      show(list, used.length > 0)
      // The whole block goes when there is nothing left to add, so its sentence never stands
      // without a button.
      show(others, status.serverOnline && creatorPlatformOrder.some(addable))
      // Hides what createCard has put the list into, so the list must already be in the card when
      // this runs.
      show(list.parentElement!, status.paired)
    },
  }
}
