import './donor-scroller-widget.css'
import { element } from '@qiv/events/element'
import { record, texts } from '../../../base/core/normalize.ts'
import { readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { EndlessBand } from '../../../stream/overlay-widgets/overlay/endless-band.ts'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { isExtraLife, normalizeCharityGoal } from '../../fundraiser/charity-goal.ts'
import type { DonorScrollerSettings } from '../../fundraiser/donor-scroller.ts'
import { CHARITY_DONORS } from '../charity-progress.ts'
import { donorLine } from '../donor-lines.ts'

const EVERY = 10_000
const MOST_LINES = 5000
const LONGEST_LINE = 400
/** A band of thousands would cost more pictures than a game can spare. */
const MOST_RUNNING = 100
/** In `em` a second, as the eye follows words. */
const SPEED = 3.4

const sampleDonors = [
  { name: 'Skyler', amount: 25 },
  { name: 'Jonas Weber', amount: 100 },
  { name: 'Anonymous supporter', amount: undefined },
]

function samples({ template, showAmounts }: DonorScrollerSettings): string[] {
  return sampleDonors.map(({ name, amount }) =>
    donorLine(template, { at: 0, name, ...(showAmounts && amount && { amount }) }, 'USD'),
  )
}

/** Names those who gave to the creator's fundraiser, one after the other. */
export const donorScrollerWidget = placedWidget({
  id: 'donor-scroller',
  module: 'charity',
  lettersAcross: 30,
  create({ stage, panel, redraw, follow }) {
    const single = element('p', { class: 'donorLine', dir: 'auto' })
    const band = new EndlessBand(() => Number.parseFloat(getComputedStyle(panel).fontSize) * SPEED)
    const room = element('div', { class: 'endlessRoom' }, band.root)
    panel.append(single, room)
    new ResizeObserver(() => band.fit()).observe(panel)
    let lines: readonly string[] = []
    let version = ''
    let project = ''
    let running = ''
    let turning: ReturnType<typeof setTimeout> | undefined

    follow({
      everyMs: EVERY,
      async read() {
        if (!project) return
        const query = new URLSearchParams({ project, format: stage.format, version })
        const answer = record(JSON.parse(await readText(`${CHARITY_DONORS}?${query}`)))
        if (typeof answer.version !== 'string' || !Array.isArray(answer.lines)) return
        version = answer.version
        lines = texts(answer.lines, MOST_LINES, LONGEST_LINE)
        redraw()
      },
    })

    function showOne(said: readonly string[], seconds: number): void {
      const turn = Math.floor(performance.now() / (seconds * 1000))
      const line = said[turn % said.length]!
      if (line !== single.textContent) {
        single.textContent = line
        single.animate({ opacity: [0, 1], transform: ['translateY(0.3em)', 'none'] }, { duration: 300 })
      }
      if (said.length > 1) turning = setTimeout(redraw, (turn + 1) * seconds * 1000 - performance.now() + 10)
    }

    function showAll(said: readonly string[]): void {
      const words = JSON.stringify(said)
      if (words === running) return
      running = words
      band.show(said)
    }

    return ({ state }) => {
      clearTimeout(turning)
      const goal = normalizeCharityGoal(state.charityGoal)
      const settings = goal?.display?.donorScroller
      const wanted = goal && isExtraLife(goal) && settings?.enabled
      project = wanted ? state.activeScene : ''
      const said = wanted ? (stage.preview ? samples(settings) : lines) : []
      if (!wanted || said.length === 0) return false
      const isLine = settings.mode === 'line'
      single.hidden = isLine
      room.hidden = !isLine
      if (isLine) showAll(said.slice(0, MOST_RUNNING))
      else showOne(said, settings.seconds)
      return true
    }
  },
})
