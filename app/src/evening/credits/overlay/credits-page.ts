import './credits-page.css'
import { listed } from '../../../base/core/normalize.ts'
import { isPlatform } from '../../../base/core/platforms.ts'
import { pollFeeds, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { readPageData } from '../../../base/overlay-server/overlay/read-page-data.ts'
import { canvasFormats, defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { normalizeOutputPageData } from '../../../stream/overlay-widgets/output-page-data.ts'
import { drawBorder, wearOwnStyle } from '../../../stream/overlay-widgets/overlay/project-look.ts'
import { createStudioStateFeed } from '../../../stream/overlay-widgets/overlay/studio-state-feed.ts'
import { normalizeStudioState, type StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { designReach } from '../../../stream/stream-design/apply-stream-design.ts'
import { applyProjectTypography } from '../../../stream/stream-design/overlay/project-typography.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { creditRows } from '../../stream-reports/credit-rows.ts'
import { CREDITS_ROLL, nextOfRoll, normalizeCreditsRoll, SOURCE_VISIBLE } from '../credits-roll.ts'
import { type CreditsSettings, normalizeCredits, sampleCredits, sampleCreditsFrom } from '../credits-settings.ts'
import { createCreditsRoll } from './roll.ts'

const EVERY = 2000
/** For what a panel throws of light and shadow: at the top, right, bottom and left. A tall picture has less room. */
const GLOW = { landscape: [32, 40, 64, 40], portrait: [16, 20, 34, 20] } as const
/** How large a frame as wide as the picture shows the page. */
const ACROSS = { landscape: 1, portrait: (2 * 1080) / 1920 } as const

const address = new URLSearchParams(location.search)
const preview = address.get('preview') === '1'
const format = listed(address.get('format'), canvasFormats, 'landscape')
const { project } = normalizeOutputPageData(readPageData())
const roll = createCreditsRoll(document.body, format, { preview, still: address.get('still') === '1' })
let settings: CreditsSettings = normalizeCredits(undefined)
/** The roll that has begun, and whose names it shows. */
let known = ''
let creator = ''
let hidden = false

function playSample(): void {
  const platform = address.get('sample')
  const rows = isPlatform(platform) ? sampleCreditsFrom(platform) : sampleCredits
  roll.play(creditRows(rows, settings), settings)
}

function follow(state: StudioState): void {
  const before = JSON.stringify(settings)
  settings = normalizeCredits(state.credits)
  const placement = state.widgets.find(({ id }) => id === 'credits') ?? defaultOverlayWidgetPlacement('credits', format)
  wearOwnStyle(document.body, placement, state)
  // The frame shows the page smaller or larger, and the line has its width in the picture.
  const scale = (placement.widthPercent / 100) * ACROSS[format]
  drawBorder(roll.plate, { ...placement, borderWidth: placement.borderWidth / scale }, state.accentColor)
  const reach = designReach(widgetDesign(state)).map((pixels, side) => `${Math.max(pixels, GLOW[format][side]!)}px`)
  document.body.style.setProperty('--reach', reach.join(' '))
  applyProjectTypography(widgetDesign(state), document)
  if (preview && (!roll.rolls || JSON.stringify(settings) !== before)) playSample()
}

const look = createStudioStateFeed(project, { format, preview }, [], {
  changed: follow,
  heard() {},
  lost() {},
})

const presses = {
  everyMs: EVERY,
  async read(): Promise<void> {
    if (hidden) return
    const query = new URLSearchParams({ project, format, known })
    const heard = normalizeCreditsRoll(JSON.parse(await readText(`${CREDITS_ROLL}?${query}`)))
    if (hidden) return
    const next = nextOfRoll(heard, { revision: known, creator, rolls: roll.rolls })
    known = next === 'stop' ? '' : heard.revision
    if (next === 'stop') roll.stop()
    if (next === 'go on') roll.revise(heard.revised ?? [])
    if (next !== 'play') return
    creator = heard.creator
    roll.play(heard.rows ?? [], heard)
  },
}

// The streaming software says when the scene with the credits opens: they begin anew, with everybody until then.
addEventListener(SOURCE_VISIBLE, (event) => {
  hidden = (event as CustomEvent<{ visible?: boolean }>).detail?.visible === false
  known = ''
  roll.stop()
  if (preview && !hidden) playSample()
})

// The private sample brings all that it shows, and asks for nothing.
if (address.has('sample')) follow(normalizeStudioState(JSON.parse(decodeURIComponent(location.hash.slice(1)))))
else pollFeeds(preview ? [look] : [look, presses])
