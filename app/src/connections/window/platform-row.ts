/*
 * Builds a platform's list row once, hidden and mostly without words, and refills the same
 * elements on every render. Data comes in through render as a connection; presses go out through
 * the deeds that the caller hands over. The row keeps one fact between renders, whether the reader
 * runs, so that its toggle knows which way to ask. A press doesn't change the row's words by
 * itself: they wait for the next render.
 */
import { type PlatformId, platformNames } from '../../core/platforms.ts'
import {
  createButton,
  createOptionsMenu,
  createStateWord,
  element,
  type StateName,
  setAttribute,
  setClass,
  setFlag,
  setState,
  setText,
  show,
} from '../../window-shell/window/index.ts'
import { type PlatformConnection, platformFeatures } from '../platform-connection.ts'

export interface PlatformDeeds {
  /** Leads to the platform's own controls. */
  setUp(platform: PlatformId): void
  /** Starts the reader, or stops it. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
}

export interface PlatformRowLook {
  /** The row says its own sentence; else the card says it for all. */
  help: boolean
  /** Nothing in the card is more urgent. */
  first: boolean
}

export interface PlatformRow {
  readonly root: HTMLElement
  render(connection: PlatformConnection, look: PlatformRowLook): void
}

/**
 * The order decides: ready wins over lost, so a connection that is both is 'good'. The last case
 * compares the exact wording of the state, so rewording it where it is made would turn 'info' into
 * 'waiting' here.
 */
export function toneOf({ summary, lost }: PlatformConnection): StateName {
  if (summary.ready) return 'good'
  if (lost) return 'bad'
  return summary.state === 'Waiting for stream' ? 'info' : 'waiting'
}

/** What works on the platform, for whoever asks. */
function createFeatures(platform: PlatformId) {
  const menu = createOptionsMenu(document, '', 'platformFeatures')
  // These lines are made once and later filled by position, so a connection's features must come
  // in the order of platformFeatures and be no fewer.
  const lines = platformFeatures.map(({ label }) => {
    const state = createStateWord('quiet', '')
    const help = element('p', { class: 'help' })
    menu.panel.append(element('div', {}, element('p', { class: 'caption', text: label }), state, help))
    return { state, help }
  })
  menu.button.className = 'quiet optionsToggle'
  return {
    menu,
    render({ features }: PlatformConnection) {
      const ready = features.filter((feature) => feature.ready).length
      const words = `${ready} of ${features.length} features work`
      setText(menu.button, words)
      setAttribute(menu.button, 'aria-label', `${platformNames[platform]}: ${words}`)
      for (const [index, { state, help }] of lines.entries()) {
        const feature = features[index]!
        setState(state, feature.ready ? 'good' : feature.setup ? 'waiting' : 'quiet', feature.state)
        setText(help, feature.help)
      }
    },
  }
}

/** One platform: whether it is connected, how its reader does, and what to press. */
export function createPlatformRow(platform: PlatformId, { setUp, read }: PlatformDeeds): PlatformRow {
  const name = platformNames[platform]
  const state = createStateWord('quiet', '')
  const help = element('p', { class: 'help' })
  const reader = element('p', { class: 'platformReader' })
  const setup = createButton('', 'secondary', () => setUp(platform))
  const toggle = createButton('', 'secondary', toggleReader)
  const features = createFeatures(platform)
  let reading = false

  // Asks for the opposite of what the last render showed. The button is disabled while the deed
  // runs, so a second press can't send the same wish again.
  async function toggleReader(): Promise<void> {
    setFlag(toggle, 'disabled', true)
    await read(platform, !reading)
    setFlag(toggle, 'disabled', false)
  }

  // The root starts hidden and render doesn't reveal it; whoever owns the row does that.
  return {
    root: element(
      'li',
      { class: 'platformRow', 'data-platform-row': platform, hidden: true },
      element('span', { class: 'badge', 'data-platform': platform, text: name }),
      element('div', { class: 'platformWords' }, state, help, reader),
      element('div', { class: 'rowActions' }, setup, toggle),
      features.menu.root,
    ),
    render(connection, { help: ownHelp, first }) {
      reading = connection.reading
      setState(state, toneOf(connection), connection.summary.state)
      setText(help, connection.summary.help)
      show(help, ownHelp)
      setText(reader, connection.reader)
      show(reader, connection.reader !== '')
      setText(setup, connection.setup ?? '')
      setClass(setup, 'primary', first)
      setClass(setup, 'secondary', !first)
      show(setup, connection.setup !== undefined)
      setText(toggle, reading ? 'Stop reading' : 'Start reading')
      setAttribute(toggle, 'aria-label', `${reading ? 'Stop' : 'Start'} reading ${name} chat`)
      // A running reader keeps its button even when it could not be started now, or nobody could
      // stop it from here.
      show(toggle, reading || connection.startable)
      features.render(connection)
    },
  }
}
