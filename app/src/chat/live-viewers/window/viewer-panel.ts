/*
 * Draws a tile with the viewer count of each platform in use, and keeps the counts fresh while the
 * panel is open. The context, the open state and pushed readings all change the same few
 * variables, and render draws the page from them. A refresh asks once, merges the answer into the
 * readings, draws, and plans the next one. Whatever changes the creator or the open state starts
 * over, so that answers still on their way are dropped.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import {
  clockTime,
  createButton,
  createCard,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type CreatorPlatform, creatorPlatformOrder } from '../../chat-readers/chat-platforms.ts'
import {
  LAST_KNOWN,
  type LiveViewerSnapshot,
  mergeViewerReadings,
  UNKNOWN,
  type ViewerReading,
  viewerAccessibleName,
  viewerLabel,
} from '../viewer-readings.ts'
import { createPlatformMark } from './platform-marks.ts'

const EVERY = 15_000

const help = 'Checks automatically every 15 seconds while Live is open. Provider updates may take longer.'
const unpaired = 'Connect this computer to view your platform readings.'
const halfAnswered = 'QIV viewer refresh is temporarily unavailable. Recent counts may be last known; retrying.'
const delayed = 'Some platform viewer readings are delayed; retrying.'
const failed =
  'Could not refresh viewer counts. Last-known readings keep their original check time and expire automatically. Retrying shortly.'

export interface LiveViewerPanel {
  readonly root: HTMLElement
  /** Whose viewers are shown, on the platforms that they use; nobody's for an empty id. */
  setContext(creatorId: string, platforms: readonly CreatorPlatform[]): void
  /** Asks only while somebody can see the answer. */
  setActive(active: boolean): void
  /** TikTok's page told a new count. */
  pushReading(creatorId: string, reading: ViewerReading): void
}

function outcomeOf({ readings, refresh }: LiveViewerSnapshot): string {
  // A snapshot without refresh flags is judged by the statuses of its readings alone.
  if (refresh && !(refresh.observations && refresh.rumble)) return halfAnswered
  return readings.some(({ status }) => status === 'error') ? delayed : ''
}

function timeLine(reading: ViewerReading | undefined, known: boolean): string {
  // A source means that TikTok's page was read but gave no count that can be shown, which is not
  // the same as no reading at all.
  if (!known && reading?.source) return 'Direct TikTok has no readable viewer count.'
  if (reading?.checkedAt) return `Checked ${clockTime(reading.checkedAt)}`
  return known ? '' : 'No count reported yet. It appears once the platform reports a live stream.'
}

function createTile(platform: CreatorPlatform) {
  const name = platformNames[platform]
  const count = element('strong', { class: 'viewerCount' })
  const compact = element('strong', { class: 'viewerCompact', 'aria-hidden': 'true' })
  const note = element('span', { class: 'caption' })
  const badge = element('span', { class: 'badge', 'data-platform': platform, text: name })
  const root = element(
    'div',
    { class: 'viewerTile', role: 'group', 'data-platform': platform, hidden: true },
    createPlatformMark(platform),
    badge,
    count,
    compact,
    note,
  )
  return {
    platform,
    root,
    draw(reading: ViewerReading | undefined) {
      // The age is judged at the moment of drawing, so an expired count disappears with the next
      // render and not by itself.
      const label = reading ? viewerLabel(reading) : UNKNOWN
      const known = label !== UNKNOWN
      const checked = timeLine(reading, known)
      const source = reading?.source && 'Source: Direct TikTok page display; approximate and unverified'
      setText(count, label)
      // “120 (last known)” is shortened to “120” here; the full label stays in the count, and the
      // spoken one in aria-label.
      setText(compact, known ? label.replace(LAST_KNOWN, '') : '—')
      setText(note, checked)
      setAttribute(root, 'data-known', String(known))
      setAttribute(root, 'aria-label', viewerAccessibleName(platform, label))
      setAttribute(root, 'title', [name, label, checked, source].filter(Boolean).join(' · '))
    },
  }
}

/** How many watch on each platform that the creator uses. */
export function createLiveViewerPanel(
  read: (creatorId: string) => Promise<LiveViewerSnapshot>,
  { connections }: { connections(): void },
): LiveViewerPanel {
  const refreshButton = createButton('↻', 'quiet', () => void refresh(), {
    'aria-label': 'Refresh viewer counts',
    title: 'Refresh viewer counts',
  })
  const tiles = creatorPlatformOrder.map(createTile)
  const grid = element('div', { class: 'viewerTiles' }, ...tiles.map(({ root }) => root))
  const empty = element(
    'div',
    { class: 'actions', hidden: true },
    element('p', { text: 'Connect a platform to see viewers.' }),
    createButton('Open Connections', 'secondary', connections),
  )
  const line = createStatusLine()
  line.root.classList.add('toldByHeader')
  const root = createCard(
    { id: 'liveViewersCard', title: 'Viewers by platform', aside: refreshButton },
    element('p', { class: 'srOnly', text: help }),
    grid,
    empty,
    line.root,
  )
  // Its platforms say what it shows.
  root.querySelector('h3')!.classList.add('srOnly')

  let creator = ''
  let platforms: readonly CreatorPlatform[] = []
  let active = false
  let busy = false
  /** Rises with every change of creator, and when the panel is opened or left: what was asked before is dropped. */
  let generation = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let readings: ViewerReading[] = []

  function render(): void {
    for (const tile of tiles) {
      show(tile.root, platforms.includes(tile.platform))
      tile.draw(readings.find(({ platform }) => platform === tile.platform))
    }
    // Without platforms the grid goes. The invitation to connect one appears only for a known
    // creator; with none, the status line asks to connect the computer first.
    const unused = platforms.length === 0
    show(grid, !unused)
    show(empty, unused && creator !== '')
    show(refreshButton, !(unused && creator !== ''))
    setFlag(refreshButton, 'disabled', !creator || busy || unused)
  }

  function startOver(): void {
    generation += 1
    // A dropped question returns before it clears busy itself, so without this the panel would not
    // ask again.
    busy = false
    clearTimeout(timer)
    timer = undefined
  }

  /** Every fresh count stays as the last known one. */
  function keepLastKnown(): void {
    // These readings carry no time and no count, so the merge decides what survives: a Twitch
    // count of 120 checked 30 seconds ago stays as last known, one from 130 seconds ago becomes
    // unavailable.
    const lost = creatorPlatformOrder.map((platform): ViewerReading => ({ platform, status: 'error' }))
    readings = mergeViewerReadings(readings, lost)
  }

  async function refresh(): Promise<void> {
    // The timer, the button and changes of context all come through here, so this one check keeps
    // questions from overlapping or being asked for nobody.
    if (!active || !creator || busy || platforms.length === 0) return
    // Both are noted before the wait, since creator and generation may have changed by the time
    // the answer comes.
    const [asker, asked] = [creator, generation]
    busy = true
    clearTimeout(timer)
    timer = undefined
    render()
    // A failure becomes undefined and so shares the branch below with an answer for the wrong
    // creator.
    const answer = await read(asker).catch(() => undefined)
    // Must come before any change of state: busy, timer and readings may by now belong to a newer
    // question.
    if (asked !== generation) return
    if (answer?.creatorId === asker) {
      readings = mergeViewerReadings(readings, answer.readings)
      line.say(outcomeOf(answer), 'waiting')
    } else {
      keepLastKnown()
      line.say(failed, 'waiting')
    }
    busy = false
    render()
    // Counted from the answer and not from the question, so a slow service isn't asked again while
    // it is still answering.
    timer = setTimeout(refresh, EVERY)
  }

  // No creator is set yet, so this text holds until the first context arrives.
  line.say(unpaired)
  render()
  return {
    root,
    setContext(next, turnedOn) {
      if (next !== creator) {
        creator = next
        startOver()
        // Emptied before the render below, so the former creator's counts are never drawn for the
        // new one.
        readings = []
        line.say(creator ? '' : unpaired)
      }
      // The status may repeat the same context often; it is drawn again only if the platforms
      // differ or there are no readings, which includes every change of creator.
      if (platforms.join() !== turnedOn.join() || readings.length === 0) {
        platforms = turnedOn
        render()
      }
      // A timer means that the next question is already planned; while one is still open, busy
      // stops this call.
      if (!timer) void refresh()
    },
    setActive(next) {
      // Without this, a repeated call would start over and throw away a question that is still
      // open.
      if (next === active) return
      active = next
      startOver()
      // Asks at once when the panel opens; when it closes, refresh returns without doing anything.
      void refresh()
    },
    pushReading(owner, reading) {
      if (!active || owner !== creator) return
      const others = readings.filter(({ platform }) => platform !== reading.platform)
      // The merge returns only the platforms it is given as incoming, here one, so the others have
      // to be added back. It also gets the old readings, to decide whether the pushed one really
      // is newer.
      readings = [...others, ...mergeViewerReadings(readings, [reading])]
      render()
    },
  }
}
