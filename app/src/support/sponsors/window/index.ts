/*
 * Wires the sponsors page into the studio: it registers the sponsor widget, places the page's
 * cards on one route and shows the read-aloud reminders. Mounting builds the lasting parts, and
 * later edits, switches, bridge events and the stream's end come back through `draw`, `home.load`
 * or the reminder card. The settings card is made only when `create` runs, so `home` stays
 * undefined until then and its users allow for that. Page redraws are skipped while the page is
 * closed, but reminders go on, because their card hangs on the document body.
 */
import './sponsors.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { listText } from '../../../base/core/counted.ts'
import { createPageSwitch } from '../../../base/feature-switches/window/index.ts'
import { sponsorsReply } from '../../../chat/chat-feed/chat-command-fill.ts'
import { createChatFillControl } from '../../../chat/chat-feed/window/index.ts'
import type { chatReadersBridge } from '../../../chat/chat-readers/bridge.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { OverlayProjectsBridge } from '../../../stream/overlay-projects/bridge.ts'
import type { OverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { chooseMedia } from '../../../stream/overlay-projects/window/index.ts'
import {
  createProjectsGate,
  createStudioBar,
  projectsOpen,
  type Studio,
} from '../../../stream/overlay-studio/window/index.ts'
import { formatNames } from '../../../stream/overlay-widgets/browser-source.ts'
import { createWidgetPage, type StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { normalizeSponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails, type SponsorDetails, sponsorInCampaign } from '../sponsor-details.ts'
import { withSharedSponsor, withSponsor } from '../sponsor-edits.ts'
import { projectSponsors, projectsWithSponsors, widgetsBeforeSponsors } from '../sponsor-formats.ts'
import { createSponsorsCard, type SponsorsCard } from './home-card.ts'
import { type Reminder, ReminderCard } from './reminder-card.ts'
import type { SponsorsBridge } from './results.ts'

export type SponsorsPageBridge = SponsorsBridge &
  Pick<OverlayProjectsBridge, 'chooseOverlayStudioAsset'> &
  Pick<BridgeOf<typeof chatReadersBridge>, 'fillChatCommand'>

export interface SponsorsOptions {
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'createPlace'>
  widgets: StudioWidgets
  stream: Pick<MountedStreamSession, 'atEnd'>
}

/**
 * Gate, bar and settings card are all placed with this panel and route, so they form one page and
 * follow their `order`.
 */
const PANEL = 'sponsorsPanel'
const ROUTE = 'widget-sponsors'

/** The page of a creator's sponsors, and the card that asks them to read something aloud. */
export function mountSponsors(bridge: SponsorsPageBridge, { studio, editor, widgets, stream }: SponsorsOptions): void {
  const { shell, editing, switches } = studio.tools
  const { frame, navigation, status } = shell
  const reminders = new ReminderCard(readNow)
  const gate = createProjectsGate(studio.tools)
  const bar = createStudioBar(studio.tools)
  let home: SponsorsCard | undefined
  const page = createWidgetPage(shell, { route: ROUTE, opened })

  widgets.provide('sponsor', {
    label: 'Sponsors',
    help: 'Your sponsors take turns here.',
    modules: ['sponsors'],
    inspector: page.inspector('Manage your sponsors'),
    page,
    addMedia: addArtwork,
  })

  const saving = 'Saving sponsor banner…'
  // Makes the chosen media a sponsor and returns it; without a choice nothing is changed. The
  // starting name is the file's name without its last ending: `tea.shop.png` becomes `tea.shop`.
  async function addArtwork(): Promise<OverlayStudioAsset | undefined> {
    const asset = await chooseMedia(editing, bridge, { showLandscape: true, showPortrait: true })
    if (!asset) return undefined
    const banner = {
      composed: true,
      name: asset.name.replace(/\.[a-z0-9]+$/i, ''),
      accent: asset.suggestedAccentColor,
      portraitLayout: 'compact',
    } as const
    // Both results are worked out from the same `config`, and where they share a key the second
    // one wins.
    editing.changeAll(
      (config) => ({ ...withSponsor(config, asset.id, { banner }), ...withSharedSponsor(config, asset) }),
      saving,
      asset,
    )
    // Not awaited: the caller gets the asset while the save may still be running.
    void editing.save(saving)
    return asset
  }

  /** A reminder may wait for long, and the sponsor may want other words by then. */
  function readNow(reminder: Reminder): Reminder | undefined {
    // A preview shows what it was given, and until editing is ready there is nothing to check
    // against, so both pass unchanged. After that a missing asset, one that is no sponsor any
    // more, a switched-off reminder or an empty script gives undefined. The card then passes over
    // the reminder but keeps it waiting, so it can return when reading is switched on again.
    if (reminder.sample || !editing.ready) return reminder
    const asset = editing.assets.find(({ id }) => id === reminder.sponsorId)
    const { readReminder, script } = normalizeSponsorDetails(asset?.sponsorDetails).chat
    if (!asset?.sponsor || !readReminder || !script) return undefined
    return { ...reminder, name: normalizeSponsorBanner(asset.sponsorBanner).name || reminder.name, script }
  }

  // Builds the answer from the sponsors of the open project that pass the test, so the same path
  // serves both today's answer and the hint below, which lets all of them through.
  function replyOf(isNamed: (details: SponsorDetails) => boolean): string | undefined {
    const named = projectSponsors(editing.assets, editing.project).filter(({ sponsorDetails }) =>
      isNamed(normalizeSponsorDetails(sponsorDetails)),
    )
    return sponsorsReply(named.map(({ sponsorBanner }) => normalizeSponsorBanner(sponsorBanner)))
  }
  const reply = createChatFillControl({
    command: 'sponsors',
    creator: () => (projectsOpen(studio.tools) ? status.creator : ''),
    build: () => replyOf((details) => sponsorInCampaign(details)),
    // Reached with sponsors that could give an answer, the cause is their campaign dates; if even
    // all of them together give none, a name is what is asked for.
    emptyHint: () =>
      replyOf(() => true)
        ? 'No sponsor’s campaign runs today. Change its dates above, or your !sponsors answer in Chat commands.'
        : 'Name a sponsor above to use it for !sponsors.',
    fill: bridge.fillChatCommand,
    confirm: frame.confirmInApp,
  })

  /** Each project has its own sponsors, and whoever switches scenes has several projects on stream. */
  function placeWords(): string {
    const names = projectsWithSponsors(editing.config)
    if (names.length === 0) return 'Your open project has a place for them.'
    const shown = `Shown in: ${names.join(', ')}. To show them in another project, choose it above.`
    // A format with nothing in the way gives an empty list, which `flatMap` drops, so no stray
    // spaces get between the sentences.
    return [shown, ...canvasFormats.flatMap(hiddenWords)].join(' ')
  }

  /** A widget that was there before the first sponsor may stand on their place, and stays until the creator moves it. */
  function hiddenWords(format: OverlayStudioCanvasFormat): string[] {
    // Widgets that the present switches don't offer are left out, so the sentence names only ones
    // the creator can find.
    const offered = widgets.offered(switches.list)
    const names = widgetsBeforeSponsors(editing.project, format)
      .filter((id) => offered.includes(id))
      .map((id) => widgets.nameOf(id, switches.list))
    return names.length > 0 ? [`In ${formatNames[format]}, a part of them is behind ${listText(names)}.`] : []
  }

  // `home` has to be set before `draw` runs, or the new card would miss its first update.
  function createHome(): HTMLElement {
    const availability = createPageSwitch(shell, switches, 'sponsors')
    const place = editor.createPlace('sponsor', { shown: placeWords })
    home = createSponsorsCard({
      unseen: () => studio.tools.onStream.unseen('sponsor'),
      shell,
      editing,
      bridge,
      addArtwork,
      remind: (reminder) => reminders.show(reminder),
      edited: (sponsorPreviewId) => page.preview({ sponsorPreviewId }),
      standing: [availability.root, place],
    })
    home.root.append(reply.root)
    draw()
    return home.root
  }

  function opened(): void {
    draw()
    home?.opened()
  }

  // Skipping a closed page loses nothing, since `opened` draws again. Without open projects the
  // bar and the card are hidden and left as they were; the gate and the reply control are
  // refreshed either way.
  function draw(): void {
    if (!page.isOpen) return
    gate.update()
    const open = projectsOpen(studio.tools)
    for (const card of [bar, home]) {
      if (!card) continue
      card.root.dataset.featureHidden = String(!open)
      if (open) card.update()
    }
    reply.refresh()
  }

  // From here on callbacks are handed out that end in `draw`, which reads `page`, `bar` and
  // `reply`. Those are constants, so registering has to stay below them: reading one too early
  // throws.
  frame.place(gate.root, { panel: PANEL, routes: [ROUTE], order: 0 })
  frame.place(bar.root, { panel: PANEL, routes: [ROUTE], order: 1 })
  const create = () => {
    page.settings.append(createHome())
    return page.home
  }
  frame.place(create, { panel: PANEL, routes: [ROUTE], order: 2 })
  navigation.provide(ROUTE, { panel: PANEL, feature: 'sponsors', opened })
  studio.tools.onStream.onChange(draw)
  // Runs with the page closed too, so that a waiting reminder follows an edited script. The card
  // redraws only when its content has changed.
  editing.onChange(() => reminders.update())
  switches.onChange(draw)
  bridge.onSponsorsChanged((creatorId) => {
    // Whoever comes to the page later gets all of it anew.
    if (creatorId === status.creator && page.isOpen) void home?.load()
  })
  bridge.onSponsorReminder((reminder) => reminders.show(reminder))
  stream.atEnd('sponsors', () => reminders.streamEnded())
  // The figures belong to one creator, so a change of creator loads them again; other status
  // changes don't.
  status.draw((_, { creatorChanged }) => creatorChanged && void home?.load())
}
