/*
 * Gathers donations in feeds, one of which a layout's alert page asks for, and makes each donation
 * into an event that the page can play. For Extra Life the feed is filled from the donation watch
 * whenever a page asks; for other fundraisers it is filled by what the creator confirms. The
 * gate's revision decides whether anything is gathered, and work that waits on a project checks
 * afterwards that the gate still holds. What pages have already had is remembered by layout, so
 * that it can be revised later. The same feeds also supply the stream's report.
 */
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { json, type OverlayAnswer, type OverlayRequest } from '../../../base/core/main/index.ts'
import { label, listed, record } from '../../../base/core/normalize.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { studioConfig } from '../../../stream/overlay-widgets/main/index.ts'
import { hostRecapEvent } from '../../alerts/host-recap-event.ts'
import { type AlertGraphics, alertGraphics, availableMedia, GivenAlerts } from '../../alerts/main/index.ts'
import { normalizeCharityAutomation } from '../../fundraiser/charity-automation.ts'
import { type CharityGoal, isExtraLife } from '../../fundraiser/charity-goal.ts'
import { campaignOf } from '../../fundraiser/extra-life-campaign.ts'
import { CHARITY_LOGO, type CharityAlertEvent, type CharityEventFeed } from '../charity-alert-event.ts'
import { type CharityLayout, type Fundraiser, shownFundraiser } from '../charity-state.ts'
import { type CharityFeed, CharityFeeds, type QueuedDonation } from './charity-feeds.ts'
import type { CharityGate } from './charity-gate.ts'
import type { CharityTotals } from './charity-totals.ts'
import type { DonationReading, DonationWatch } from './donation-watch.ts'
import { donorName, donorNamed } from './donations.ts'

const LARGEST_DONATION = 1_000_000_000
/**
 * `answer` hands it to `air` and `confirm` to `add`, so both must build it alike. As JSON, the
 * pair stays distinct whatever characters a project's id has.
 */
const layoutKey = (project: string, format: OverlayStudioCanvasFormat) => JSON.stringify([project, format])
const nothingCollected = { feed: '', cursor: 0, events: [] }
const VOLUME = 0.8
/** The layouts whose pages are open, beside those of prepared broadcasts. */
const MOST_LAYOUTS = 100

/**
 * Those up to `noCurrency` are thrown by `confirm`; those from `queued` on are told through
 * `gate.say`.
 */
const texts = {
  notConnected: 'Connect this computer before sending a donation alert.',
  noFormat: 'Choose a project orientation.',
  off: 'Enable Charity in Feature Library before sending a donation alert.',
  noProject: 'Choose an existing project.',
  notSaved: 'Save this project with Charity and donation alerts enabled. Extra Life uses automatic donation alerts.',
  noAmount: 'Enter a confirmed donation amount greater than zero.',
  changed: 'Your connection changed or Charity changed. Reopen Charity.',
  noCurrency: 'Check the Tiltify campaign before announcing a donation; its currency is unavailable.',
  queued: 'Confirmed donation alert queued. Automatic detection is not available for this fundraiser.',
  byHand: 'Nobody else sees donations to this fundraiser: confirm each one, and it is celebrated on stream.',
  watching: 'New donations are being watched. Those from before don’t play again.',
  silent: 'Extra Life doesn’t answer now. Donations are watched again as soon as it does.',
} as const

export interface CharityAlertsOptions {
  gate: CharityGate
  projects: Pick<OverlayProjectStore, 'load'>
  watch: DonationWatch
  totals: Pick<CharityTotals, 'check'>
  modules: Pick<WidgetModules, 'moduleOutputAllowed'>
  reports: Pick<StreamReportsHost, 'record'>
  words: StreamWords
}

/** Turns donations into alerts: those that Extra Life lists, and those that the creator confirms. */
export class CharityAlerts {
  readonly #parts: CharityAlertsOptions
  /**
   * The gate's revision when an Extra Life campaign was last collected. `#collect` has the watch
   * forget its list once it differs.
   */
  #watchedRevision = ''
  /**
   * A donation enters the report only if it makes a recap event and charity's output is allowed at
   * that moment. `#parts` is read inside the callback because this field is set up before the
   * constructor has assigned it.
   */
  readonly #feeds = new CharityFeeds((donation) => {
    const { modules, reports } = this.#parts
    const event = hostRecapEvent(donation)
    if (event && modules.moduleOutputAllowed('charity', donation)) reports.record(event)
  })

  /** By the layout that their pages show, and the run of a prepared broadcast. */
  readonly #given = new Map<string, GivenAlerts<QueuedDonation, CharityAlertEvent>>()

  constructor(parts: CharityAlertsOptions) {
    this.#parts = parts
  }

  /** A report has begun, or goes on. It knows by itself what belongs in it. */
  tellReport(): void {
    this.#feeds.repeat()
  }

  /** The pages that ask for donations may close with the stream, or with the app: its last donors are read without them. */
  async readLast(): Promise<void> {
    const { gate, projects, watch } = this.#parts
    // Taken before the first wait, so that a change of connection or of charity during the loading
    // ends the work.
    const isHeld = gate.hold()
    // Noted before the projects are loaded: the reading has to be later than the call, however
    // long loading takes.
    const ended = performance.now()
    const config = await projects.load()
    if (!isHeld()) return
    // After a restart, no page may have asked yet.
    this.#collect(projectOf(config, config.activeScene))
    // Feeds of other fundraisers have no campaign and are passed over. The readings aren't waited
    // for, so this method ends before they arrive.
    for (const feed of this.#feeds.all) {
      const campaign = campaignOf(feed.fundraiser.goal)
      if (campaign) void watch.after(ended, campaign, isHeld).then((reading) => reading && feed.note(reading))
    }
  }

  /** Donors who were read for their line on stream belong in the report, whether an alert celebrates them or not. */
  noteDonors(goal: CharityGoal, reading: DonationReading): void {
    const { revision } = this.#parts.gate
    // No layout is at hand here, only a goal, so the usual automation completes the fundraiser
    // that `of` asks for.
    const uncelebrated = { goal, automation: normalizeCharityAutomation(undefined), label: '' }
    if (revision !== undefined) this.#feeds.of(uncelebrated, revision).note(reading)
  }

  /** Another creator's donations are none of this one's. */
  forget(): void {
    this.#feeds.clear()
    this.#given.clear()
  }

  /** What the "Alerts & Giveaways" page of a project hasn't had yet. It never waits for the fundraiser's page. */
  async answer({ query, source }: Pick<OverlayRequest, 'query' | 'source'>): Promise<OverlayAnswer> {
    const format = listed(query.get('format'), canvasFormats, 'landscape')
    const config = await source.read(studioConfig)
    const { id: project, formatLayouts } = projectOf(config, query.get('project') ?? '')
    const feed = this.#collect(formatLayouts[format])
    if (source.run) this.#feeds.air(layoutKey(project, format), feed)
    // A prepared broadcast has its own memory for each run: run "r1" gives `r1
    // ["live","landscape"]`, which ordinary pages of the same layout don't share.
    const given = this.#givenTo(`${source.run ?? ''} ${layoutKey(project, format)}`)
    const graphics = await source.read(alertGraphics)
    // The list names what an alert depends on beside its donation: words, graphics and feed. This
    // comes before `add` below, so alerts that are new in this answer aren't revised in it as
    // well.
    const revised = await given.revised(
      [this.#parts.words.state, graphics.config, feed?.id],
      async (donation) => feed && this.#playable(feed.fundraiser, donation, graphics),
    )
    const at = Date.now()
    if (!feed) return json({ ...nothingCollected, revised, at } satisfies CharityEventFeed)
    // The cursor is copied here and `after` is asked without a wait between them, so they belong
    // together. A donation that arrives while the events are being made lies behind this cursor
    // and comes with the next answer.
    const { id, cursor } = feed
    if (query.get('feed') !== id) {
      // It begins with what came after the page's last question: a donation may be confirmed before any page knows the feed.
      const asked = Number(query.get('at')) || at
      // No events yet, only the place to go on from. If the page last asked at 1000 and a donation
      // came at 1500, `cursorAt(1000)` lies before it and the next question brings it. A page
      // without a usable `at` starts from now, so earlier donations aren't played to it.
      return json({ feed: id, cursor: feed.cursorAt(asked), events: [], revised, at } satisfies CharityEventFeed)
    }
    const waiting = feed.after(Number(query.get('after')) || 0)
    // `Promise.all` keeps the order, so the event at a place belongs to the donation at that
    // place; `add` below relies on it.
    const events = await Promise.all(waiting.map((donation) => this.#playable(feed.fundraiser, donation, graphics)))
    given.add(waiting.map((event, place) => ({ event, alert: events[place]! })))
    return json({ feed: id, cursor, events, revised, at } satisfies CharityEventFeed)
  }

  #givenTo(pages: string): GivenAlerts<QueuedDonation, CharityAlertEvent> {
    const given = this.#given.get(pages) ?? new GivenAlerts()
    // Stored again on each question, not only when it is new, so that layouts still being asked
    // for count among the newest.
    keepNewest(this.#given, pages, given, MOST_LAYOUTS)
    return given
  }

  /** Plays a donation that only the creator can know of. It changes no total. */
  async confirm(input: unknown): Promise<void> {
    const { gate, projects } = this.#parts
    const { projectId, format: asked, id, name, amount } = record(input)
    if (!gate.connected) throw new Error(texts.notConnected)
    // Unlike `answer`, this has no usual format: anything unknown becomes `undefined` and is
    // refused, rather than celebrated on a layout nobody chose.
    const format = listed(asked, [...canvasFormats, undefined], undefined)
    if (!format) throw new Error(texts.noFormat)
    if (gate.revision === undefined) throw new Error(texts.off)
    const isHeld = gate.hold()
    const config = await projects.load()
    if (!isHeld()) throw new Error(texts.changed)
    const project = config.scenes.find((scene) => scene.id === projectId)
    if (!project) throw new Error(texts.noProject)
    const fundraiser = shownFundraiser(project.formatLayouts[format])
    // Extra Life's donations arrive by themselves through the watch; one confirmed by hand could
    // be celebrated twice.
    if (!fundraiser?.automation.alert.enabled || isExtraLife(fundraiser.goal)) throw new Error(texts.notSaved)
    // A number above 0 and up to the limit itself. `NaN`, `Infinity` and the text "5" all fail.
    const isAmount = typeof amount === 'number' && amount > 0 && amount <= LARGEST_DONATION
    if (typeof id !== 'string' || !/^[\w-]{1,100}$/.test(id) || !isAmount) throw new Error(texts.noAmount)
    const currency = await this.#currencyOf(fundraiser)
    // Finding the currency may have taken a while, so the gate is asked a second time before
    // anything is queued.
    if (!isHeld()) throw new Error(texts.changed)
    const platform = fundraiser.goal.kind === 'tiltify' ? 'Tiltify' : 'Charity'
    const donation = { id, name: donorName(label(name, 80)), amount, currency, platform } as const
    // Nothing is waited for since the last `isHeld`, so the revision read here is the one it
    // answered for.
    this.#feeds.add(fundraiser, gate.revision, layoutKey(project.id, format), donation)
    gate.say({ donations: texts.queued })
  }

  /**
   * A Tiltify campaign has its own currency, so an unknown one is an error; falling back on the
   * goal's could announce the right number in the wrong money.
   */
  async #currencyOf({ goal }: Fundraiser): Promise<string> {
    if (goal.kind !== 'tiltify') return goal.currency
    const { currency } = await this.#parts.totals.check(goal)
    if (!currency) throw new Error(texts.noCurrency)
    return currency
  }

  /**
   * Finds the feed of the layout's fundraiser and brings it up to date with what is known already,
   * without waiting. Gives nothing while the gate has no revision, the fundraiser isn't shown, its
   * alerts are off, or an Extra Life goal has no campaign.
   */
  #collect(layout: CharityLayout): CharityFeed | undefined {
    const { gate, watch } = this.#parts
    const { revision } = gate
    const fundraiser = shownFundraiser(layout)
    if (revision === undefined || !fundraiser?.automation.alert.enabled) return undefined
    if (!isExtraLife(fundraiser.goal)) {
      const feed = this.#feeds.of(fundraiser, revision)
      // A cursor above 0 means that something was confirmed already; until then the creator is
      // told to confirm by hand.
      gate.say({ donations: feed.cursor > 0 ? texts.queued : texts.byHand })
      return feed
    }
    const campaign = campaignOf(fundraiser.goal)
    if (!campaign) return undefined
    // The feed exists before the watch has any reading, so a page can learn its id and cursor at
    // once.
    const feed = this.#feeds.of(fundraiser, revision)
    // A list from before charity was off would make news of what was given meanwhile.
    if (revision !== this.#watchedRevision) watch.forget()
    this.#watchedRevision = revision
    // Has to follow the forgetting above, else the old list would be read once more. A failure may
    // come with an earlier reading: that one is still used, but the creator hears of the failure.
    // With neither, nothing is said yet.
    const { reading, failed } = watch.newest(campaign)
    if (reading) feed.read(reading)
    if (reading || failed) gate.say({ donations: failed ? texts.silent : texts.watching })
    return feed
  }

  /** The donation as its fundraiser celebrates it now. */
  async #playable(
    { goal, automation }: Fundraiser,
    donation: QueuedDonation,
    { config, assetFolder }: AlertGraphics,
  ): Promise<CharityAlertEvent> {
    const { soundAssetId, imageAssetId, durationSeconds, videoSoundEnabled = false } = automation.alert
    const chosen = { sound: soundAssetId, visual: imageAssetId }
    const { sound, visual } = await availableMedia(config.assets, assetFolder, chosen)
    const logo = isExtraLife(goal) ? { visualUrl: CHARITY_LOGO, visualMimeType: 'image/svg+xml' } : undefined
    // The creator's picture goes first, then the logo for Extra Life, then none. A chosen picture
    // that isn't available falls through in the same way.
    const picture = visual
      ? {
          visualUrl: `/asset/${visual.id}`,
          visualMimeType: visual.mimeType,
          ...(visual.extraLifeMediaId && { extraLifeMediaId: visual.extraLifeMediaId }),
        }
      : (logo ?? { visualUrl: '', visualMimeType: '' })
    const { words } = this.#parts
    // The donation is spread first so that the title and name made by `words` replace its own;
    // spread later, it would bring the unaltered ones back.
    return {
      ...donation,
      alertAuditId: donation.id,
      title: words.sentence(donation.title, donorNamed(donation.senderName)),
      senderName: words.name(donorNamed(donation.senderName)),
      soundUrl: sound ? `/asset/${sound.id}` : '',
      ...picture,
      videoSoundEnabled,
      durationSeconds,
      audioDurationSeconds: durationSeconds,
      volume: VOLUME,
    }
  }
}
