/*
 * Puts the overlay studio together: it gathers the shared tools, places the cards on the studio's
 * routes and keeps them drawn. A card is made by the frame's call to `create`, then joins `cards`,
 * which `drawAll` goes through when the route, the switches, the stream or the creator changes.
 * Cards for other routes are skipped, and most wait until projects are open. The returned object
 * lets other features add cards and media on the same terms.
 */
import './studio-pages.css'
import { Listeners } from '../../../base/core/listeners.ts'
import type { FeatureSwitchesBridge } from '../../../base/feature-switches/bridge.ts'
import { FeatureSwitches } from '../../../base/feature-switches/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { chooseMedia, type ShownFormats } from '../../overlay-projects/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import type { OnStream, StudioWidgets } from '../../overlay-widgets/window/index.ts'
import { simpleWidgets } from '../../overlay-widgets/window/index.ts'
import { createBroadcasterLinks } from './broadcaster-links.ts'
import { createLookPage } from './look-page.ts'
import { createMediaPage } from './media-page.ts'
import { createOtherFormatNotice } from './other-format-notice.ts'
import { createOutputsPage, type OutputsPageOptions } from './outputs-page.ts'
import { createProjectActions, createProjectList } from './project-cards.ts'
import { createReplaceDesign } from './replace-design.ts'
import { createRestoreCard } from './restore-card.ts'
import { createStarterCard } from './starter-card.ts'
import { createStudioBar, undoByKeys } from './studio-bar.ts'
import { createProjectsGate, projectsOpen, type StudioCard, type StudioTools, sideBySide } from './studio-card.ts'

const PANEL = 'overlayStudioPanel'
/**
 * The studio's own pages. The gate and the bar stand on all of them, and the undo keys ask whether
 * one of them is open.
 */
const pages = ['overlay-editor', 'overlay-projects', 'overlay-widgets', 'overlay-media', 'overlay-output'] as const
/**
 * Cards can also be placed on the feature library, which isn't one of `pages` and so gets neither
 * the bar nor the undo keys.
 */
type StudioRoute = (typeof pages)[number] | 'feature-library'

export interface StudioOptions {
  editing: Editing
  widgets: StudioWidgets
  onStream: OnStream
  copy(text: string): Promise<unknown>
  /** Sends an invented follower to the stream. */
  sendTest: OutputsPageOptions['sendTest']
}

export interface Studio {
  readonly tools: StudioTools
  /** Where the studio's pages are. */
  readonly panel: typeof PANEL
  /** Names the open project. */
  headline(): string
  /** Lets the creator choose a picture or a video, and puts it on the open project. */
  chooseMedia(formats: ShownFormats): Promise<OverlayStudioAsset | undefined>
  /** Puts a card on the studio's pages. It is made when one of them is first opened, and shown once there are projects. */
  place(make: () => StudioCard, routes: readonly StudioRoute[], order: number): void
}

/** The pages on which the creator's overlay projects are made. */
export function mountStudio(
  shell: Shell,
  bridge: OverlayProjectsBridge & FeatureSwitchesBridge,
  { editing, widgets, onStream, copy, sendTest }: StudioOptions,
): Studio {
  const { frame, navigation, status } = shell
  // The creator is passed as a function, so the switches can ask for the current one after an
  // account change.
  const switches = new FeatureSwitches(bridge, () => status.creator)
  const replaceDesign = createReplaceDesign(shell, editing, bridge)
  const tools: StudioTools = {
    shell,
    editing,
    widgets,
    switches,
    onStream,
    libraryAsked: new Listeners(),
    replaceDesign,
  }
  // Holds the cards that have been made so far. One that the frame hasn't asked for yet isn't here
  // and is never drawn.
  const cards: { card: StudioCard; routes: readonly StudioRoute[]; always: boolean }[] = []

  // Done before the first card is placed, so the cards find these widgets when they look them up.
  for (const [id, widget] of Object.entries(simpleWidgets)) widgets.provide(id as OverlayStudioWidgetId, widget)

  function draw({ card, routes, always }: (typeof cards)[number]): void {
    // A skipped card may be out of date, which doesn't show: `onRoute` draws it again when its
    // page opens.
    if (!routes.includes(navigation.route as StudioRoute)) return
    // Cards marked `always` are updated even without open projects; the others are flagged as
    // hidden and not updated, so their `update` can count on a project.
    const open = always || projectsOpen(tools)
    card.root.dataset.featureHidden = String(!open)
    if (open) card.update()
  }
  const drawAll = () => cards.forEach(draw)

  /** Its card is up to date whenever it is on screen, and costs nothing while it isn't. */
  function place(make: () => StudioCard, routes: readonly StudioRoute[], order: number, always = false): void {
    function create(): HTMLElement {
      const entry = { card: make(), routes, always }
      cards.push(entry)
      // Drawn as soon as it is made, because the event that opened its page may already have gone
      // by.
      draw(entry)
      return entry.card.root
    }
    frame.place(create, { panel: PANEL, routes, order })
  }

  // The gate and the bar come first on every page and are drawn even while projects aren't open.
  place(() => createProjectsGate(tools), pages, 0, true)
  // Made at once and not inside a `place`, because the bar takes its button and the editor page
  // takes the card itself.
  const links = createBroadcasterLinks(tools, copy)
  place(() => createStudioBar(tools, links.button), pages, 1, true)
  place(() => links, ['overlay-editor'], 2)
  place(() => createOtherFormatNotice(tools), ['overlay-projects'], 2, true)
  place(() => createProjectList(tools), ['overlay-projects'], 3)
  place(() => sideBySide(createProjectActions(tools), createRestoreCard(tools, bridge)), ['overlay-projects'], 4)
  place(() => createStarterCard(tools), ['overlay-projects'], 5)
  place(() => createLookPage(tools, bridge), ['overlay-widgets'], 3)
  place(() => createMediaPage(tools, bridge), ['overlay-media'], 3)
  place(() => createOutputsPage(tools, { copy, sendTest }), ['overlay-output'], 3)

  const headline = () => {
    // Without an open project there is nothing to name, so the headline is the label of the
    // navigation entry.
    if (!projectsOpen(tools)) return navigation.label
    return `${editing.project.name} · ${formatNames[editing.project.canvasFormat]}`
  }
  function outputsHeadline(): string {
    if (!projectsOpen(tools)) return navigation.label
    // Tested before the connected pages, because their number says nothing while the broadcast
    // runs from here.
    if (onStream.onAir) return 'Broadcast Studio needs no browser sources'
    const connected = onStream.pages()
    if (connected.length === 0) return 'Add your project to your streaming software'
    // The background only matters to projects that have something there.
    if (connected.includes('foreground') && connected.includes('alerts-giveaways'))
      return 'Your stream shows this project'
    // Reached when one of the two needed sources is missing: 'foreground' with one other page that
    // isn't 'alerts-giveaways' gives '2 of 3 browser sources connected'.
    return `${connected.length} of 3 browser sources connected`
  }
  navigation.provide('overlay-projects', { panel: PANEL })
  navigation.provide('overlay-widgets', { panel: PANEL, headline })
  navigation.provide('overlay-media', { panel: PANEL })
  navigation.provide('overlay-output', { panel: PANEL, headline: outputsHeadline })

  const isShown = () => pages.some((route) => route === navigation.route)
  undoByKeys(isShown, editing)
  // The headline is refreshed along with the cards because `outputsHeadline` is worked out from
  // `onStream`.
  onStream.onChange(() => {
    drawAll()
    frame.refreshHeadline()
  })
  switches.onChange(drawAll)
  navigation.onRoute(drawAll)
  // The switches take the snapshot first, so that cards drawn for a new creator don't read the
  // switches of the previous one.
  status.draw((snapshot, { creatorChanged }) => {
    switches.takeSnapshot(snapshot)
    if (creatorChanged) drawAll()
  })

  // `place` goes out with its `always` left out of the `Studio` type, so cards from elsewhere wait
  // for open projects.
  return { tools, panel: PANEL, headline, place, chooseMedia: (formats) => chooseMedia(editing, bridge, formats) }
}
