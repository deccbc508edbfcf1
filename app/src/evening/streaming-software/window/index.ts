/*
 * Joins the stream controls, the OBS card and the clip card, and places them on the setup page and
 * the Live page. The OBS connection decides whether scenes are shown at all; after that, a change
 * of page, a return to the window or news from OBS leads to a fresh read of connection and scenes.
 * The clip command is handed back, so that other parts can start a clip through the same status
 * line.
 */
import './streaming-software.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../live-screen/window/index.ts'
import type { ObsConnection, streamingSoftwareBridge } from '../bridge.ts'
import { createClipCard } from './clip-card.ts'
import { createObsCard } from './obs-card.ts'
import { createStreamControls, type StreamControls } from './stream-controls.ts'

const PANEL = 'localPanel'
const SETUP = 'studio-controls'
/**
 * The routes on which scenes can be seen; on others `refreshShown` asks OBS nothing.
 */
const pages = ['live', SETUP]

export interface StreamingSoftwareOptions {
  live: Pick<LiveScreen, 'borrow' | 'openTools' | 'openPage'>
}

/** Scenes and clips, on the Live page and on the page where they are set up. */
export function mountStreamingSoftware(
  shell: Shell,
  bridge: BridgeOf<typeof streamingSoftwareBridge>,
  { live }: StreamingSoftwareOptions,
): Pick<StreamControls, 'createUniversalClip'> {
  const { frame, navigation, status } = shell
  const controls = createStreamControls({ shell, bridge })
  let obsWanted = false

  // A connection without a host means that OBS isn't set up, which hides the scenes card.
  function takeConnection({ host }: ObsConnection): void {
    obsWanted = Boolean(host)
    controls.showObs(obsWanted)
  }

  const obs = createObsCard({
    bridge,
    // This also runs when OBS refused the test, so the scenes card then appears with the reason.
    // Loading handles its own errors, hence the bare `void`.
    saved(connection) {
      takeConnection(connection)
      void controls.loadObsScenes()
    },
  })

  // `takeConnection` has to come before the check, as it sets `obsWanted` from the settings just
  // read.
  async function refresh(): Promise<void> {
    const connection = await bridge.obsSettings()
    obs.show(connection)
    takeConnection(connection)
    if (obsWanted) await controls.loadObsScenes(true)
  }

  // A failed read of the settings is dropped and leaves the page as it was; a failed read of the
  // scenes is told by `loadObsScenes` itself.
  const refreshShown = () => pages.includes(navigation.route) && void refresh().catch(() => {})
  // The spread reads the `scenes` getter once and copies a list that is still empty. The card
  // takes only the button and the line; whoever needs the scenes must ask `controls` itself.
  const clips = createClipCard({ bridge, ...controls })
  const cards = element('div', { class: 'cardRow' }, obs.root, clips.root)
  frame.place(controls.scenesCard, { panel: PANEL, routes: [SETUP], order: 48 })
  frame.place(cards, { panel: PANEL, routes: [SETUP], order: 80 })
  // The Live screen gets the very elements that the cards here hold, not copies, so a handler or a
  // status text is the same in both places.
  live.borrow('clips', controls.clipButton)
  live.borrow('clip-news', controls.clipLine)
  live.borrow('scenes', controls.scenesCard)
  navigation.provide(SETUP, {
    panel: PANEL,
    headline: () => 'Connect your streaming software',
    opened: () => void bridge.clipSettings().then(clips.show),
  })
  navigation.onRoute(refreshShown)
  // Whoever comes back from OBS may have switched the scene there.
  window.addEventListener('focus', refreshShown)
  // The news itself isn't used: it only prompts a new read, which brings the list and the current
  // scene together.
  bridge.onObsScene(refreshShown)
  status.draw((_, { creatorChanged }) => creatorChanged && controls.clear())

  function openClip(): void {
    live.openTools()
    navigation.focusFoundControl('#saveClipButton')
  }

  /** The window beside the game has no scenes. */
  async function openScene(place: number): Promise<void> {
    // `place` counts from 0 and `:nth-child` from 1, so place 1 looks for the second row. The
    // current scene's button is disabled and doesn't match.
    await live.openPage('live')
    // The list is read anew just then: until it is there, the button may still stand for the scene that was on before.
    navigation.focusFoundControl(`#obsScenes > :nth-child(${place + 1}) button:enabled`)
  }

  // Given as a function, so that each call lists the scenes loaded by then.
  navigation.provideControls(() => [
    {
      id: 'save-clip',
      label: 'Save a clip',
      keywords: ['clip', 'replay', 'highlight'],
      description: 'Saves what has just happened.',
      route: 'live',
      state: 'ready',
      open: openClip,
    },
    ...controls.scenes.map((scene, place) => ({
      id: `scene-${place}`,
      label: `Scene: ${scene}`,
      keywords: [scene, 'OBS'],
      description: 'Leads to its button for OBS Studio.',
      route: 'live',
      state: 'ready' as const,
      open: () => void openScene(place),
    })),
  ])
  return { createUniversalClip: controls.createUniversalClip }
}
