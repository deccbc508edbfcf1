import './sponsor-widget.css'
import { element } from '@qiv/events/element'
import {
  normalizeOverlayBorder,
  normalizeOverlayTypography,
} from '../../../stream/overlay-projects/overlay-item-style.ts'
import type { OverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import {
  EDGE,
  neighboursOf,
  placedWidget,
  SMALLEST_LETTERS,
  type WidgetNews,
} from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { createStudioMedia, type StudioMedia } from '../../../stream/overlay-widgets/overlay/studio-media.ts'
import { bannerAspect, bannerOf } from '../sponsor-banner.ts'
import { normalizeSponsorDetails, showsGoal } from '../sponsor-details.ts'
import { sponsorPlacementShown, sponsorTurn } from '../sponsor-turn.ts'
import { goalCurrent, STREAM_SPONSORS } from '../sponsors-on-stream.ts'
import { buildSponsorCreative, buildSponsorGoal } from './sponsor-creative.ts'

/** How wide the sponsors' place is, in letters. */
const LETTERS_ACROSS = 30
/** A computer may set its clock, and a campaign begins at midnight. */
const LONGEST_REST = 2000
/** In letters: beside its words, the code needs a place as wide as that. */
const ROOM_FOR_CODE = 27
/** Less leaves three letters of the name beside the picture, and one of the code in each line. */
const ROOM_FOR_PICTURE = 9

/** What the creator has given this picture goes before the style of the place in which all take turns. */
function styleOf(sponsor: OverlayStudioAsset) {
  const border = sponsor.borderStyle === 'off' ? {} : normalizeOverlayBorder(sponsor)
  return { ...normalizeOverlayTypography(sponsor), ...border }
}

/** The project's sponsors, who take turns in one place. */
export const sponsorWidget = placedWidget({
  id: 'sponsor',
  module: 'sponsors',
  live: [STREAM_SPONSORS],
  lettersAcross: LETTERS_ACROSS,
  sampled: true,
  create({ stage, panel, redraw, keepFree, wear }) {
    // The banner inside has the panel's look; artwork has its own.
    panel.classList.add('bare')
    const portrait = stage.format === 'portrait'
    let offset = 0
    /** The sponsor that the creator is editing, beside this preview. */
    let editedId = ''
    let timer: ReturnType<typeof setTimeout> | undefined
    let media: StudioMedia | undefined
    let drawnBanner = ''
    let drawnGoal = ''
    let goalBar: HTMLElement | undefined
    if (stage.preview) {
      hearPreview('qiv-sponsor-next', () => {
        offset += 1
        redraw()
      })
      hearPreview('qiv-sponsor-entrance', () => {
        clear()
        redraw()
      })
      hearPreview('qiv-project-placements', ({ sponsorPreviewId = '' }) => {
        if (sponsorPreviewId === editedId) return
        editedId = String(sponsorPreviewId)
        offset = 0
        redraw()
      })
    }
    document.addEventListener('visibilitychange', () => media?.play())

    function wake(after: number): void {
      clearTimeout(timer)
      timer = setTimeout(redraw, Math.min(Math.max(after, 0) + 1, LONGEST_REST))
    }

    function clear(): void {
      media?.release()
      media = undefined
      drawnBanner = ''
      drawnGoal = ''
      goalBar = undefined
      panel.replaceChildren()
    }

    /** The turn of now, or that of the edited sponsor; further ones after each "Next sponsor". */
    function turnOf(assets: readonly OverlayStudioAsset[], now: number) {
      const turnAfter = (turns: number) => sponsorTurn(assets, stage.format, now, turns)
      const untilEdited = editedId ? assets.findIndex((_, turns) => turnAfter(turns)?.sponsor.id === editedId) : 0
      return turnAfter(Math.max(untilEdited, 0) + offset)
    }

    /** How many of the smallest letters the sponsors' place is wide. */
    function roomOf({ state }: WidgetNews): number {
      const { widthPercent = 100 } = state.widgets.find(({ id }) => id === 'sponsor') ?? {}
      return (stage.width * widthPercent) / 100 / SMALLEST_LETTERS[stage.format]
    }

    function drawBanner(sponsor: OverlayStudioAsset, news: WidgetNews): void {
      const banner = bannerOf(sponsor)
      const room = roomOf(news)
      const isCompact = portrait ? banner.portraitLayout === 'compact' : room < ROOM_FOR_CODE
      const isTight = isCompact && room < ROOM_FOR_PICTURE
      const look = JSON.stringify([sponsor.id, banner, isCompact, isTight])
      if (look === drawnBanner) return
      clear()
      drawnBanner = look
      media = createStudioMedia(sponsor)
      media.root.setAttribute('data-sponsor-media', '')
      const drawn = banner.composed
        ? buildSponsorCreative(banner, media.root, { portrait, isCompact })
        : element('div', { class: 'sponsorArtwork' }, media.root)
      drawn.style.aspectRatio = String(bannerAspect(banner, portrait))
      drawn.classList.toggle('tight', isTight)
      drawn.classList.add('sponsorTurn')
      panel.append(drawn)
    }

    function drawGoal(sponsor: OverlayStudioAsset, { live }: WidgetNews): void {
      const { id, sponsorDetails } = sponsor
      const { goal } = normalizeSponsorDetails(sponsorDetails)
      const { accent } = bannerOf(sponsor)
      const current = goalCurrent(live[STREAM_SPONSORS], id)
      const shown = current !== undefined && showsGoal(goal, stage.format)
      const look = shown ? JSON.stringify([goal, current, accent]) : ''
      if (look === drawnGoal) return
      drawnGoal = look
      goalBar?.remove()
      goalBar = shown ? buildSponsorGoal(goal, current, accent) : undefined
      if (goalBar) panel.append(goalBar)
    }

    return (news) => {
      const { assets } = news.state
      const now = Date.now()
      const turn = sponsorPlacementShown(news.state) ? turnOf(assets, now) : undefined
      if (!assets.some(({ sponsor }) => sponsor)) clearTimeout(timer)
      else wake((turn?.endsAt ?? Number.POSITIVE_INFINITY) - now)
      if (!turn) {
        clear()
        return false
      }
      wear(styleOf(turn.sponsor))
      drawBanner(turn.sponsor, news)
      drawGoal(turn.sponsor, news)
      keepFree(goalBar ? EDGE : 0, neighboursOf('sponsor', { ...news.state, layers: [] }, stage))
      media?.setActive(news.state.mediaActive !== false)
      return true
    }
  },
})
