/*
 * Checks that the style settings offered for a widget are the ones that change how it is painted.
 * Each widget is drawn in an overlay preview with its default style and then with one changed
 * setting at a time, and the computed styles are compared. What differs must match what
 * `usedSettings` allows. The drafts are sent as messages to the two preview pages, which all the
 * cases share.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { widgetSwitches } from '../app/src/stream/overlay-projects/layout-record.ts'
import { usedSettings } from '../app/src/stream/overlay-projects/used-settings.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
  overlayWidgetIds,
} from '../app/src/stream/overlay-projects/widget-placement.ts'
import { widgetsOn } from '../app/src/stream/overlay-widgets/window/preview/preview-layers.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp
let browser: Browser
let pages: Record<'foreground' | 'alerts', Page>

async function openPreview(kind: string): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 960, height: 540 } })
  await page.goto(`${app.overlayOrigin}/browser/${kind}/live?format=landscape&preview=1`)
  return page
}

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  pages = { foreground: await openPreview('foreground'), alerts: await openPreview('alerts-giveaways') }
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

/** They show their panel only for a moment, or on a page of their own. */
const played: readonly OverlayStudioWidgetId[] = ['alert', 'wheel', 'entry', 'credits', 'sponsor', 'tavrins']
/**
 * The widgets that remain have a panel standing in the preview, so there is something to measure.
 */
const standing = overlayWidgetIds.filter((id) => !played.includes(id))

/**
 * One changed style for each kind of setting. The keys are the names that the comparison reports.
 */
const choices = {
  border: { borderStyle: 'solid', borderUseAccent: false, borderColor: '#00ffff' },
  font: { fontPreset: 'playfair' },
  text: { textColor: '#00ff00' },
  panel: { panelColor: '#ffff00' },
  accent: { accentColor: '#ff0000' },
}

/** Donors are named for a campaign. */
const charityGoal = { kind: 'participant', reference: '1', display: { donorScroller: { enabled: true } } }
/**
 * Turns every switch on, so that no widget is missing because it is switched off.
 */
const everything = Object.fromEntries(Object.values(widgetSwitches).map((name) => [name, true]))
const words = { creatorLabel: 'Friday night', goalLabel: 'Cake', goalCurrent: 40, charityGoal }

/** How a widget's words, grounds and edges are painted with this style of its own, which nobody has saved. */
function paintOf(page: Page, id: OverlayStudioWidgetId, style: object): Promise<string> {
  // The style comes last and so wins over the defaults; an empty one gives the plain widget to
  // compare with.
  const widgets = [{ ...defaultOverlayWidgetPlacement(id, 'landscape'), ...style }]
  const data = { type: 'qiv-project-placements', ...everything, ...words, hiddenWidgetIds: [], widgets }
  return page.evaluate(
    ([draft, widget]) => {
      // As the window around a preview says it.
      dispatchEvent(new MessageEvent('message', { source: window, origin: 'null', data: draft }))
      // `dispatchEvent` runs its listeners before it returns, so the styles are read after they
      // have handled the draft.
      const box = document.querySelector(`[data-widget="${widget}"]`)!
      const painted = [box, ...box.querySelectorAll('*')].map((each) => {
        const { color, fontFamily, background, borderColor } = getComputedStyle(each)
        // An edge may be drawn by the pseudo-element, whose border isn't among the styles of the
        // element itself.
        const { border } = getComputedStyle(each, '::after')
        // Colour and font are inherited by elements without words too. Only those with text of
        // their own count, or a text setting would seem to work where there is nothing to read.
        const hasWords = [...each.childNodes].some((node) => node instanceof Text && node.data.trim())
        return [background, borderColor, border, ...(hasWords ? [color, fontFamily] : [])]
      })
      // As one string, two paintings can be compared with `!==`.
      return JSON.stringify(painted)
    },
    [data, id] as const,
  )
}

test.each(standing)('the editor offers for “%s” the settings that change it on stream, and no others', async (id) => {
  const page = widgetsOn('alerts').includes(id) ? pages.alerts : pages.foreground
  const { letters } = usedSettings(defaultOverlayWidgetPlacement(id, 'landscape'))
  const seen = async () => {
    // Measured anew in each round, since a page that is still loading may change the plain widget
    // as well.
    const before = await paintOf(page, id, {})
    // These calls share a page, but each sends its draft and reads the styles without a pause, so
    // they don't mix.
    const painted = await Promise.all(Object.values(choices).map((style) => paintOf(page, id, style)))
    // Keys and values come in the same order, so the place gives the name: if only the first
    // painting differs, the result is `border` alone.
    return Object.keys(choices).filter((_, place) => painted[place] !== before)
  }
  // A widget with letters must react to all five settings, one without them to its border only.
  // Polling gives the preview time to load.
  await expect.poll(seen, { timeout: 10_000 }).toEqual(letters ? Object.keys(choices) : ['border'])
})
