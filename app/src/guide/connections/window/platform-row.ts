/*
 * Builds the row of one platform and redraws it from a connection that the caller has worked out.
 * The elements are made once, and each render only changes their words, tones and visibility. The
 * row starts hidden, and its caller decides when to show it. Presses go out through the two deeds;
 * the row doesn't change its own state after a press but waits for the next render.
 */
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  createOptionsMenu,
  createStateWord,
  element,
  onceAtATime,
  type StateName,
  setAttribute,
  setButtonKind,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type PlatformConnection, platformFeatures } from '../platform-connection.ts'

export interface PlatformDeeds {
  /** Leads to the platform's own controls. */
  setUp(): void
  /** Starts the reader, or stops it. */
  read(wanted: boolean): Promise<void>
}

export interface PlatformRow {
  readonly root: HTMLElement
  /** `first`: its button is the filled one, since no other row of the card is more urgent. */
  render(connection: PlatformConnection, first: boolean): void
}

/**
 * The order decides: a connection that is ready counts as good even if it is also marked lost, and
 * resting matters only when it is neither.
 */
function toneOf(connection: PlatformConnection): StateName {
  if (connection.summary.ready) return 'good'
  if (connection.lost) return 'bad'
  return connection.resting ? 'info' : 'waiting'
}

/** A menu that lists which features work on the platform. */
function createFeatures(name: string) {
  const { root, button, panel } = createOptionsMenu(document, 'What works', 'platformFeatures')
  button.className = 'quiet optionsToggle'
  button.setAttribute('aria-label', `What works on ${name}`)
  // One line for each known feature, in the order of platformFeatures. The render below finds them
  // by position.
  const lines = platformFeatures.map(({ label }) => {
    const state = createStateWord('quiet', '')
    const help = element('p', { class: 'help' })
    panel.append(element('div', {}, element('p', { class: 'caption', text: label }), state, help))
    return { state, help }
  })
  return {
    root,
    render({ features }: PlatformConnection) {
      for (const [index, { ready, setup, state, help }] of features.entries()) {
        // The features of a connection must come in the same order as platformFeatures and must
        // not outnumber them, or the words would land under the wrong caption or on no line at
        // all.
        const line = lines[index]!
        setState(line.state, ready ? 'good' : setup ? 'waiting' : 'quiet', state)
        setText(line.help, help)
      }
    },
  }
}

/** One platform: whether it is connected, how its reader does, and what to press. */
export function createPlatformRow(platform: PlatformId, { setUp, read }: PlatformDeeds): PlatformRow {
  const name = platformNames[platform]
  const state = createStateWord('quiet', '')
  const help = element('p', { class: 'help' })
  const words = element('p', { class: 'caption' })
  const setup = createButton('', 'secondary', setUp)
  // Asks for the opposite of what was last drawn, so `reading` has to be current at the press and
  // not at creation. While one request runs, onceAtATime keeps a second press from starting
  // another.
  const toggle = createButton('', 'secondary', () => void onceAtATime(toggle, () => read(!reading)))
  const features = createFeatures(name)
  let reading = false

  return {
    root: element(
      'li',
      { class: 'row platformRow', hidden: true },
      element('span', { class: 'badge', 'data-platform': platform, text: name }),
      element('div', { class: 'platformWords' }, state, help, words),
      element('div', { class: 'rowActions' }, setup, toggle),
      features.root,
    ),
    render(connection, first) {
      reading = connection.reading
      setState(state, toneOf(connection), connection.summary.state)
      setText(help, connection.summary.help)
      setText(words, connection.words)
      show(words, connection.words !== '')
      setText(setup, connection.setup ?? '')
      setButtonKind(setup, first ? 'primary' : 'secondary')
      show(setup, connection.setup !== undefined)
      setText(toggle, reading ? 'Stop reading' : 'Start reading')
      setAttribute(toggle, 'aria-label', `${reading ? 'Stop reading' : 'Start reading'} ${name} chat`)
      // A reader that runs keeps its button even if it could not be started now, so that it can
      // still be stopped.
      show(toggle, reading || connection.startable)
      features.render(connection)
    },
  }
}
