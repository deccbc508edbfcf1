/*
 * Draws the activity of a stream as an SVG bar chart with a sentence below it. The caller keeps
 * one picture and calls `draw` with new figures; each call computes the bins anew and replaces the
 * content of the same container, so the root can stay in the page. Without chart data a help text
 * takes the place of the chart and the sentence is emptied.
 */
import { element, setText } from '../../../base/page-tools/window/index.ts'
import { activityChart, type ChartPlatform } from '../activity-chart.ts'
import type { StreamAnalytics } from '../stream-recap.ts'

const SVG = 'http://www.w3.org/2000/svg'
const LEFT = 35
const WIDTH = 850
/**
 * Bars stand on this y and grow upwards, since y counts down the page in SVG. With a height of 130
 * the tallest bar begins at 25, just below the top grid line at 20.
 */
const GROUND = 155
const HEIGHT = 130
const MESSAGES = '#b184f7'
const SUPPORT = '#51dfc8'

function shape(name: string, attributes: Record<string, string | number>, text?: string): SVGElement {
  // SVG elements need their namespace; made with `createElement` they would be unknown HTML
  // elements and draw nothing.
  const made = document.createElementNS(SVG, name)
  for (const [key, value] of Object.entries(attributes)) made.setAttribute(key, String(value))
  if (text !== undefined) made.textContent = text
  return made
}

export interface ActivityPicture {
  readonly root: HTMLElement
  draw(minutes: StreamAnalytics['minutes'] | undefined, elapsedSeconds: number, platform: ChartPlatform): void
}

/** When it was lively, and when somebody gave. */
export function createActivityPicture(): ActivityPicture {
  const container = element('div', { class: 'activityChart' })
  const insight = element('p', { class: 'caption' })

  return {
    root: element('div', { class: 'activityPicture' }, container, insight),
    draw(minutes, elapsedSeconds, platform) {
      const chart = activityChart(minutes, elapsedSeconds, platform)
      if (!chart) {
        const words =
          'No timeline activity recorded. New messages and support events will appear here during future streams.'
        container.replaceChildren(element('p', { class: 'help', text: words }))
        setText(insight, '')
        return
      }
      const { bins, lastMinute, busiest } = chart
      // At least 1, so that a timeline with support events but no messages doesn't divide by zero.
      const most = Math.max(1, ...bins.map(({ messages }) => messages))
      const slot = WIDTH / bins.length
      const picture = shape('svg', {
        viewBox: '0 0 900 200',
        role: 'img',
        'aria-label': 'Messages and support activity over elapsed Tavrin collection time',
      })
      for (const y of [20, 65, 110, GROUND]) {
        picture.append(shape('line', { x1: LEFT, x2: 890, y1: y, y2: y, class: 'chartLine' }))
      }
      for (const [index, { from, to, messages, support }] of bins.entries()) {
        // With a maximum of 40, a bin of 10 messages is 32.5 high and begins at y 122.5. An empty
        // bin keeps a height of 1, so its place and tooltip remain.
        const height = Math.max(1, (HEIGHT * messages) / most)
        const bar = shape('rect', {
          x: LEFT + index * slot,
          y: GROUND - height,
          width: Math.max(1, slot - 3),
          height,
          rx: 3,
          fill: MESSAGES,
        })
        // A `title` child is what browsers show as the tooltip of an SVG shape.
        bar.append(shape('title', {}, `${from}–${to} min: ${messages} messages · ${support} support/raid events`))
        picture.append(bar)
        if (support > 0) {
          // The dot sits in the middle of its slot, between the ground line and the labels. With
          // ten bins a slot is 85 wide, so the first dot is at x 77.5.
          picture.append(shape('circle', { cx: LEFT + (index + 0.5) * slot, cy: 170, r: 4, fill: SUPPORT }))
        }
      }
      // Pairs of minute and x. A last minute of 90 gives 0m, 45m and 90m; a last minute of 0
      // leaves the first label alone.
      const labels = [[0, LEFT]]
      // A stream of a minute has no middle.
      if (lastMinute > 1) labels.push([Math.floor(lastMinute / 2), 450])
      if (lastMinute > 0) labels.push([lastMinute, 855])
      for (const [minute, x = 0] of labels)
        picture.append(shape('text', { x, y: 195, class: 'chartLabel' }, `${minute}m`))
      container.replaceChildren(picture)
      setText(
        insight,
        `Purple: messages per time interval · Teal: support or raids. Busiest recorded minute: +${busiest.minute}m (${busiest.messages} messages). Times start at Tavrin collection, not broadcast start.`,
      )
    },
  }
}
