/*
 * Makes the clip button with its status line and the card of OBS scenes, and carries out what they
 * ask for over the bridge. Scenes are loaded, drawn as rows and kept for others to read; switching
 * one asks for confirmation first. Answers can arrive late or out of order, so a scene list is
 * dropped when a newer one was requested, and words about a clip are dropped when the creator has
 * changed meanwhile.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createCard,
  createFadingLine,
  createStatusLine,
  element,
  onceAtATime,
  onFirstClick,
  replaceKeyedChildren,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { ClipAnswer, ObsScenes, streamingSoftwareBridge } from '../bridge.ts'
import { clipWords } from '../clip-words.ts'

const OBS_FAILED = 'OBS connection failed.'
/** Milliseconds in which a new clip can be opened from where it was saved. */
const CLIP_SHOWN = 60_000

export interface StreamControlsOptions {
  shell: Pick<Shell, 'status' | 'frame'>
  bridge: Pick<BridgeOf<typeof streamingSoftwareBridge>, 'obsScenes' | 'setObsScene' | 'createClip'>
}

export interface StreamControls {
  readonly clipButton: HTMLButtonElement
  /** How the last clip went. */
  readonly clipLine: HTMLElement
  readonly scenesCard: HTMLElement
  /** The scenes that are on the page now. */
  readonly scenes: readonly string[]
  /** `quietly`: without a word while it goes well. */
  loadObsScenes(quietly?: boolean): Promise<void>
  /** Nothing of OBS is shown until the creator has set it up. */
  showObs(wanted: boolean): void
  createUniversalClip(title?: string): Promise<ClipAnswer>
  clear(): void
}

const clipLink = (href: string) => element('a', { href, target: '_blank', rel: 'noopener', text: 'Open the clip' })

/** What a streamer reaches for in the middle of a game: the clip of what has just happened, and the next scene. */
export function createStreamControls({ shell, bridge }: StreamControlsOptions): StreamControls {
  const { status, frame } = shell
  const clipLine = createFadingLine('clipStatus', CLIP_SHOWN)
  const obsLine = createStatusLine('obsStatus')
  const list = element('ul', { id: 'obsScenes', class: 'rows sceneList hurriedScroll', 'aria-label': 'OBS scenes' })
  let scenes: readonly string[] = []
  // Number of the latest request for scenes; a request compares its own with it to learn whether
  // it is outdated.
  let asked = 0

  const obsFailed = (error: unknown) => obsLine.say(friendlyBridgeError(error, OBS_FAILED), 'bad')

  // The list isn't redrawn here. That follows when the bridge reports the new scene and the owner
  // loads the scenes again, so the rows show what OBS says and not what was clicked.
  async function switchTo(scene: string): Promise<void> {
    if (!(await frame.confirmInApp(`Switch OBS to “${scene}”?`))) return
    try {
      const { message } = await bridge.setObsScene(scene)
      obsLine.say(message, 'good')
    } catch (error) {
      obsFailed(error)
    }
  }

  // The live state is fixed when the row is made: the current scene's button is disabled and
  // nothing here changes it later.
  function createScene([scene, live]: [scene: string, live: boolean]): HTMLElement {
    const words = element('span', { text: live ? `${scene} · LIVE SCENE` : scene })
    const button = createButton(live ? 'Current' : 'Switch', 'secondary', () => void switchTo(scene), {
      disabled: live,
      'aria-label': live ? `${scene} is the current scene` : `Switch to ${scene}`,
    })
    button.classList.add('hurried')
    return element('li', { class: live ? 'row currentScene' : 'row' }, words, button)
  }

  function draw(answer: ObsScenes): void {
    scenes = answer.scenes
    const rows = scenes.map((scene): [string, boolean] => [scene, scene === answer.currentScene])
    // The key holds name and state. When OBS goes from Game to Pause, `["Game",true]` becomes
    // `["Game",false]`, so both rows are made anew; with the name alone, the old buttons could
    // stay.
    replaceKeyedChildren(list, rows, (row) => JSON.stringify(row), createScene)
    show(list, rows.length > 0)
  }

  // `quietly` leaves out only the loading line; the outcome is said either way. After a failure
  // the earlier scenes stay in the list.
  async function loadObsScenes(quietly = false): Promise<void> {
    asked += 1
    const mine = asked
    if (!quietly) obsLine.say('Loading OBS scenes…')
    try {
      const answer = await bridge.obsScenes()
      // If request 2 starts while 1 is open, `asked` is 2 and the answer to 1 is dropped, even
      // when it comes last. Its error is dropped likewise.
      if (mine !== asked) return
      draw(answer)
      obsLine.say(
        scenes.length > 0
          ? 'OBS connected. Choose a scene deliberately below.'
          : 'OBS connected, but no scenes were returned.',
      )
    } catch (error) {
      if (mine === asked) obsFailed(error)
    }
  }

  // Serves the button and outside callers, who get the whole answer even if the line stays silent.
  // Clips may overlap, and the one that finishes last then has the line.
  async function createUniversalClip(title = ''): Promise<ClipAnswer> {
    const { creator } = status
    // Compares the creator at the start with the present one, so that nobody reads about another
    // creator's clip.
    const say: typeof clipLine.say = (...news) => status.creator === creator && clipLine.say(...news)
    say('Requesting clips from configured destinations…')
    try {
      const answer = await (title ? bridge.createClip(title) : bridge.createClip())
      const { sentence, state } = clipWords(answer.results)
      say(sentence, state)
      // The first result with an address gives the link. It is added after `say`, which replaces
      // the line's content.
      const address = answer.results.find(({ url }) => url)?.url
      if (address && status.creator === creator) clipLine.root.append(' ', clipLink(address))
      return answer
    } catch (error) {
      say(friendlyBridgeError(error, 'The clip command failed.'), 'bad')
      // Passed on for callers who must know of the failure. The button ignores it, since the line
      // has already told it.
      throw error
    }
  }

  const clipButton = createButton(
    'Save a clip',
    'primary',
    // Twitch may not answer for a minute, and the next moment is worth a clip, too.
    onFirstClick(() => createUniversalClip().catch(() => {})),
    { id: 'saveClipButton' },
  )
  clipButton.classList.add('hurried')
  const reload = createButton('Refresh scenes', 'quiet', () => void onceAtATime(reload, loadObsScenes))
  const scenesCard = createCard(
    { id: 'obsScenesCard', title: 'Scenes', aside: reload, findBy: 'OBS, scene' },
    obsLine.root,
    list,
  )
  // Hidden until `showObs` learns that OBS is set up.
  show(scenesCard, false)

  return {
    clipButton,
    clipLine: clipLine.root,
    scenesCard,
    // A getter, because `draw` replaces the array; a plain property would keep the empty one from
    // the start.
    get scenes() {
      return scenes
    },
    loadObsScenes,
    showObs: (wanted) => show(scenesCard, wanted),
    createUniversalClip,
    clear: () => clipLine.say(''),
  }
}
