/*
 * Puts together the card for all sponsors of the open project: the list, an editor in tabs for the
 * chosen one, a private preview and a sample of the banner. Everything is drawn by update(), which
 * works out the sponsors and the chosen one anew from the project and passes them to the parts.
 * Totals arrive by load() or by a press in the goal tab, and both go through take(), which drops
 * answers for another creator. When the chosen sponsor changes, update() first clears what
 * belonged to the former one.
 */
import { wantsLessMotion } from '@qiv/events/less-motion'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createStatusLine,
  createTabs,
  element,
  onceAtATime,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import {
  normalizeOverlayStudioAsset,
  type OverlayStudioAsset,
} from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import type { StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import { createPrivatePreview, createWidgetSample } from '../../../stream/overlay-widgets/window/index.ts'
import type { SponsorHomeStatus } from '../bridge.ts'
import { normalizeSponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails } from '../sponsor-details.ts'
import { projectSponsors, sponsorInBothFormats } from '../sponsor-formats.ts'
import { inTurnOrder } from '../sponsor-turn.ts'
import { STREAM_SPONSORS } from '../sponsors-on-stream.ts'
import { createCampaignForm } from './campaign-form.ts'
import { createChatTrial } from './chat-trial.ts'
import { createGoalTotal } from './goal-total.ts'
import type { Reminder } from './reminder-card.ts'
import { createResults, type SponsorsBridge } from './results.ts'
import {
  createBannerForm,
  createChatForm,
  createFormatsForm,
  createGoalForm,
  type SponsorForm,
} from './sponsor-fields.ts'
import { createSponsorList, nameOf } from './sponsor-list.ts'

export interface SponsorsCardOptions {
  shell: Pick<Shell, 'settings' | 'status'>
  editing: Editing
  bridge: SponsorsBridge
  /** Lets the creator choose a file; nothing when they chose none. */
  addArtwork(): Promise<OverlayStudioAsset | undefined>
  /** Shows the creator a reminder to read something aloud. */
  remind(reminder: Reminder): void
  /** Why viewers see no sponsors now; empty while they do. */
  unseen(): string
  /** Another sponsor is being edited. */
  edited(id: string): void
  /** Above everything: the feature's switch, and whether the project has a place for sponsors. */
  standing: readonly HTMLElement[]
}

export interface SponsorsCard extends StudioCard {
  /** Reads the goals' totals again. */
  load(): Promise<void>
  /** The creator has come back to it. */
  opened(): void
}

const texts = {
  own: 'Private preview. Not shown on stream.',
  sample: 'Sample only. Add your sponsor image to create a banner.',
} as const

const NO_FILE = '00000000-0000-0000-0000-000000000000'
const sampleSponsor = {
  ...normalizeOverlayStudioAsset({ id: NO_FILE, fileName: `${NO_FILE}.png`, mimeType: 'image/png' })!,
  sponsorBanner: {
    ...{ composed: true, name: 'Sample sponsor', offer: 'Save 20% on your order', code: 'YOURCODE' },
    ...{ website: 'Private sample · not broadcast', portraitLayout: 'compact' },
  },
}

const artworkMissing =
  'Sponsor artwork could not be loaded. Your saved offer and code are kept. Add the artwork again if needed.'
const transitionShown = 'Private transition preview only. Live rotation is unchanged.'
const transitionStill = 'Still presentation: animation is off or reduced motion is enabled.'

const sharedArtwork = 'Used in Landscape and Portrait. Each keeps its own position.'
const ownArtwork = 'To use different artwork in the other format, add another sponsor image.'

/** All sponsors of the open project, and everything about the chosen one. */
export function createSponsorsCard(options: SponsorsCardOptions): SponsorsCard {
  const { shell, editing, bridge, addArtwork, remind, unseen, edited, standing } = options
  const { overlayOrigin } = shell.settings
  const creator = () => shell.status.creator
  let chosenId = ''
  let status: SponsorHomeStatus | undefined
  // The trouble that was last reported, so that the same one isn't told at each load.
  let health = ''
  /** Whose goal and results are shown. */
  let openId: string | undefined
  const sponsors = () => inTurnOrder(projectSponsors(editing.assets, editing.project))
  // An id that is empty or no longer among the sponsors falls back to the first in the rotation.
  // The id itself is kept, so a sponsor that returns, as by an undo, is chosen again.
  const chosen = () => sponsors().find(({ id }) => id === chosenId) ?? sponsors()[0]

  const list = createSponsorList({
    editing,
    origin: overlayOrigin,
    sponsors,
    choose,
    // One status line serves the whole card, so only the chosen sponsor's artwork may report
    // there.
    artworkFailed: (id) => id === chosen()?.id && line.say(artworkMissing, 'bad'),
  })
  // The tabIndex lets choose() focus the heading without making it a stop for the Tab key.
  const heading = element('h4', { class: 'sponsorHeading', tabIndex: -1, dir: 'auto' })
  const line = createStatusLine()
  const add = createButton('Add sponsor artwork', 'primary', () => void onceAtATime(add, addSponsor))
  const empty = createEmptyState(
    'No sponsors yet. Add your first sponsor’s logo or artwork.',
    'Several take turns on stream.',
  )

  const total = createGoalTotal({
    bridge,
    creator,
    chosen,
    format: () => editing.project.canvasFormat,
    save: () => editing.save(),
    unseen,
    changed: take,
  })
  const trial = createChatTrial(shell.status, chosen, remind)
  const results = createResults(bridge, creator, chosen)
  const forms = {
    formats: [createFormatsForm(editing, chosen)],
    basics: [createBannerForm(editing, chosen), createCampaignForm(editing, chosen)],
    goal: [createGoalForm(editing, chosen)],
    chat: [createChatForm(editing, chosen)],
  }
  const rootsOf = (parts: readonly SponsorForm[]) => parts.flatMap(({ fields }) => fields.map(({ root }) => root))
  const panel = (...content: HTMLElement[]) => element('div', { class: 'sponsorFields' }, ...content)
  // Relies on the goal form giving its switch as the first field: the total is placed between that
  // and the rest. Another order there would move the total.
  const [showsGoal, ...goalFields] = rootsOf(forms.goal)
  const formatsNote = element('p', { class: 'help sponsorNote' })
  const panels = {
    basics: panel(...rootsOf(forms.formats), formatsNote, ...rootsOf(forms.basics)),
    goal: panel(showsGoal!, total.root, ...goalFields),
    chat: panel(...rootsOf(forms.chat), trial.root),
  }
  const tabs = createTabs(
    'Sponsor',
    'sponsorTab',
    [
      { id: 'basics', label: 'Basics', panel: panels.basics },
      { id: 'goal', label: 'Goal', panel: panels.goal },
      { id: 'chat', label: 'Chat', panel: panels.chat },
      { id: 'results', label: 'Results', panel: results.root },
    ],
    (id) => {
      if (id === 'results') void results.load()
    },
  )
  tabs.choose('basics')
  // The id is asked for through a function, because the chosen sponsor changes after the preview
  // is made.
  const preview = createPrivatePreview(
    { shell, editing, extra: () => ({ sponsorPreviewId: chosen()?.id ?? '' }) },
    ({ nextSponsor, tell }) => [
      createButton('Next sponsor', 'secondary', nextSponsor),
      createButton('Preview transition', 'secondary', () => {
        const { motion, composed } = normalizeSponsorBanner(chosen()?.sponsorBanner)
        // The entrance needs both the sponsor's own setting and a computer that doesn't ask for
        // less motion. If either is missing, nothing is sent and the line says why the banner
        // stands still.
        const moves = motion && !wantsLessMotion()
        if (composed && moves) tell({ type: 'qiv-sponsor-entrance' })
        if (composed) line.say(moves ? transitionShown : transitionStill)
        else line.say('Add a sponsor image first to preview its transition.')
      }),
    ],
  )
  const sample = createWidgetSample({ overlayOrigin, editing }, 'sponsor', 'Your sponsor’s banner')

  /** Its goal shows with it, in whichever format and at whatever time the sponsor has its turns. */
  function drawSample(sponsor: OverlayStudioAsset | undefined): void {
    const { goal } = normalizeSponsorDetails(sponsor?.sponsorDetails)
    // Forced to be visible in the sample alone; the saved sponsor is not touched. A sponsor that
    // rests in this format or is outside its campaign can thus still be edited by eye.
    const shown = { ...(sponsor ?? sampleSponsor), sponsor: true, plane: 'foreground', visible: true } as const
    const details = { goal: { ...goal, showLandscape: true, showPortrait: true } }
    const asset = { ...shown, showLandscape: true, showPortrait: true, sponsorDetails: details }
    const current = status?.goals[shown.id]?.[goal.unit] ?? 0
    sample.draw({
      fields: { assets: [asset] },
      live: { [STREAM_SPONSORS]: status || !creator() ? { [shown.id]: { current } } : null },
      words: sponsor ? texts.own : texts.sample,
    })
    show(sample.root, !sponsor || tabs.chosen === 'basics' || tabs.chosen === 'goal')
  }
  const editor = element('div', {}, heading, tabs.root, ...Object.values(panels), results.root)

  async function addSponsor(): Promise<void> {
    line.say('Choose sponsor artwork…')
    try {
      const sponsor = await addArtwork()
      if (!sponsor) {
        line.say('No artwork added. Existing sponsors are kept.')
        return
      }
      // Set before update(), which then draws the new sponsor. It must already be in the project
      // when addArtwork() resolves, or chosen() falls back to the first one.
      chosenId = sponsor.id
      tabs.choose('basics')
      update()
      line.say('Artwork ready. Add the sponsor name, offer and code, then review the preview.', 'good')
    } catch (error) {
      const why = friendlyBridgeError(error, 'Could not add sponsor artwork.')
      line.say(`${why} Your existing sponsors are kept.`, 'bad')
    }
  }

  function take(next: SponsorHomeStatus): void {
    // An answer can arrive after another creator has connected. Their sponsors must not get these
    // totals.
    if (next.creatorId !== creator()) return
    status = next
    // One that was shown before must not hide what went well since.
    if (next.health && next.health !== health) line.say(next.health, 'bad')
    // Also stored when empty: trouble that ends and later returns with the same words is then told
    // again.
    health = next.health
    update()
  }

  // The line is emptied because its last message was about the sponsor that is being left.
  function choose(id: string): void {
    chosenId = id
    line.say('')
    update()
    // Below a long list, the sponsor's own fields may be out of sight.
    heading.focus()
  }

  function update(): void {
    const all = sponsors()
    const sponsor = chosen()
    list.draw(sponsor?.id, status)
    show(empty, all.length === 0)
    show(editor, all.length > 0)
    for (const form of Object.values(forms).flat()) form.update()
    setText(formatsNote, sponsorInBothFormats(editing.project, sponsor?.id ?? '') ? sharedArtwork : ownArtwork)
    drawSample(sponsor)
    setText(heading, `Editing ${sponsor ? nameOf(sponsor) : 'sponsor'}`)
    const id = sponsor?.id
    // Runs when the sponsor changes, not at each draw. Every edit leads here through update(), and
    // clearing each time would wipe a total that is half typed.
    if (id !== openId) {
      openId = id
      total.clear()
      results.clear()
      preview.refresh()
      edited(id ?? '')
      if (tabs.chosen === 'results') void results.load()
    }
    // After the clearing above, so that whatever this draw writes into the goal's line remains.
    total.draw(status)
    trial.draw()
  }

  const card: SponsorsCard = {
    root: createCard(
      {
        id: 'sponsorWorkspace',
        title: 'Your sponsors',
        help: 'They take turns in the place for sponsors on your project.',
      },
      ...standing,
      list.root,
      empty,
      element('div', { class: 'actions' }, add, preview.button),
      line.root,
      preview.root,
      sample.root,
      editor,
    ),
    update,
    async load() {
      // Remembered for the time of the request. If it fails after the creator has changed, the
      // message would concern the wrong one, so it is dropped along with the failure.
      const asked = creator()
      try {
        if (asked) take(await bridge.sponsorStatus(asked))
      } catch (error) {
        if (asked !== creator()) return
        // Old totals are not shown as if they were current. For a connected creator the sample
        // then gets null and the goal tab no progress.
        status = undefined
        line.say(friendlyBridgeError(error, 'The sponsors’ totals could not be loaded. They are kept.'), 'bad')
        update()
      }
      if (tabs.chosen === 'results') await results.load()
    },
    opened() {
      // update() reports a sponsor only when it changes, so a return to the same one has to be
      // reported here.
      edited(openId ?? '')
      void card.load()
    },
  }
  return card
}
