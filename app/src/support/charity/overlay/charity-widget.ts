/*
 * Draws the fundraiser's card on a stream's page. The elements are built once, and the function
 * that `create` returns then runs for each new state: `charityCard` turns the state and the live
 * total into finished texts, `draw` writes them, and `fitSum` divides the width between sum and
 * code. The same figures go to a milestone tracker, which decides when a celebration is due. The
 * function's result says whether the card has anything to show.
 */
import './charity-widget.css'
import { element } from '@qiv/events/element'
import { showGoalCelebration } from '@qiv/events/goal-celebration'
import { studioAssetAddress } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import { EDGE, lettersIn, placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { raiseStreamMoment } from '../../../stream/stream-design/overlay/stream-moments.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { DONORS_IN_CHARITY } from '../../../stream/stream-panels/overlay/panel-groups.ts'
import { createGoalMilestoneTracker } from '../../goals/milestone-tracker.ts'
import { createProgressBar } from '../../goals/overlay/progress-bar.ts'
import { type CharityCard, charityCard } from '../charity-card.ts'
import { CHARITY_QR, type CharityProgress, STREAM_CHARITY } from '../charity-progress.ts'
import { DonorLine } from './donor-line.ts'

/**
 * `placedWidget` and `fitSum` must both use this number, or the sum would be measured in letters
 * of another size than those it is drawn in.
 */
const LETTERS_ACROSS = 24
/** In letters; points and commas of a sum make up for those of the widest designs. */
const WIDEST_FIGURE = 0.68
/** In letters: how wide the code is, and what else the panel takes beside the sum. */
const CODE = { least: 4.2, most: 5.6 }
const EDGES = 2.2

/** A picture that goes away while it can't be loaded. */
function createPicture(className: string): { root: HTMLImageElement; show(address: string): void } {
  const root = element('img', { class: className, alt: '', hidden: true })
  let shown = ''
  root.addEventListener('load', () => {
    root.hidden = false
  })
  root.addEventListener('error', () => {
    root.hidden = true
  })
  return {
    root,
    show(address) {
      // `draw` calls this for each state. Setting the same address again would hide the picture
      // and load it anew.
      if (address === shown) return
      shown = address
      root.hidden = true
      // Browsers treat an empty `src` as a failed load, so without an address the attribute is
      // removed.
      if (address) root.src = address
      else root.removeAttribute('src')
    },
  }
}

function write(line: HTMLElement, words: string): void {
  line.textContent = words
  line.hidden = words === ''
}

/** An address breaks only where it has a slash: behind its hyphen, “extra-” would pass for half a word. */
function writeAddress(line: HTMLElement, address: string): void {
  // The parts together read as the whole address, so this comparison spares an unchanged line its
  // rebuilding. The lookbehind leaves each slash at the end of its part: `give-here/team/5`
  // becomes `give-here/`, `team/` and `5`.
  if (line.textContent !== address) {
    line.replaceChildren(...address.split(/(?<=\/)/).map((part) => element('span', { text: part })))
  }
  line.hidden = address === ''
}

/** How much the creator's fundraiser has brought together, and where viewers can give. */
export const charityWidget = placedWidget({
  id: 'charity',
  module: 'charity',
  live: [STREAM_CHARITY],
  lettersAcross: LETTERS_ACROSS,
  create(drawing) {
    const { stage, panel, keepFree } = drawing
    keepFree(EDGE)
    const artwork = createPicture('charityArtwork')
    const code = createPicture('charityCode')
    const logo = createPicture('charityLogo')
    const title = element('p', { class: 'charityTitle', dir: 'auto' })
    const words = element('p', { class: 'charityWords', dir: 'auto' })
    const raised = element('strong', { class: 'charityRaised' })
    const target = element('span', { class: 'charityTarget' })
    const age = element('span', { class: 'charityAge' })
    const money = element('p', { class: 'charityMoney' }, raised, target, age)
    const bar = createProgressBar()
    const stats = element('p', { class: 'charityStats', dir: 'auto' })
    const link = element('p', { class: 'charityLink' })
    const head = element('div', { class: 'charityHead' }, title, words)
    const said = element('div', { class: 'charitySaid' }, money, bar.root, stats)
    const donors = new DonorLine(drawing)
    panel.append(artwork.root, head, said, code.root, link, donors.root)

    // Lives as long as the widget, since it has to compare each draw with earlier ones.
    const track = createGoalMilestoneTracker()
    if (stage.preview) {
      // The preview's test shows a celebration without any donation. Other goals use the same
      // event, so `asked` tells whether this card is meant.
      hearPreview('qiv-goal-celebration-test', ({ target: asked, milestone }) => {
        if (asked === 'charity') showGoalCelebration(said, milestone)
      })
    }

    // An empty result makes `code.show` hide the picture. The fields of `asked` are part of the
    // address, so a change in them loads a new code.
    function codeAddress(project: string, asked: CharityCard['code']): string {
      if (!asked) return ''
      const query = new URLSearchParams({ project, format: stage.format, ...asked })
      if (stage.preview) query.set('preview', '1')
      return `${CHARITY_QR}?${query}`
    }

    function draw(card: CharityCard, project: string): void {
      panel.dataset.layout = card.layout
      logo.show(card.logo)
      // Replacing the children also removes the logo, so it is put back in front each time. The
      // title goes in as plain text, never as markup.
      title.replaceChildren(logo.root, card.title)
      write(words, card.words.join(' · '))
      write(raised, card.raised)
      write(target, card.target)
      write(age, card.age)
      write(stats, card.stats)
      writeAddress(link, card.link)
      money.hidden = card.raised === ''
      // `done` is undefined when no share can be told. The bar is then hidden, and the 0 drawn
      // below isn't seen.
      bar.root.hidden = card.done === undefined
      bar.draw(card.done ?? 0)
      artwork.show(card.artworkId && studioAssetAddress(card.artworkId))
      code.show(codeAddress(project, card.code))
    }

    /** All figures of a sum stand beside the code, which gives a long one a part of its room. */
    function fitSum({ raised: sum, code: hasCode }: CharityCard, { widgets }: StudioState): void {
      // A widget without an entry or a width of its own counts as full width.
      const { widthPercent = 100 } = widgets.find(({ id }) => id === 'charity') ?? {}
      // The widget's width expressed in its own letters, less what the edges take.
      const across = (stage.width * widthPercent) / 100 / lettersIn(stage, { widthPercent }, LETTERS_ACROSS) - EDGES
      const figures = sum.length * WIDEST_FIGURE
      // The code gets what the sum leaves over, within its limits. With 20 letters across,
      // `$12,345` needs 7 × 0.68 = 4.76, so the code gets its most, 5.6, and the sum grows to (20
      // − 5.6) / 4.76, about 3em. With 10 across, `$1,234,567` needs 6.8 and leaves 3.2: the code
      // keeps its least, 4.2, and the sum shrinks to 5.8 / 6.8, about 0.85em.
      const wide = Math.min(CODE.most, Math.max(CODE.least, across - figures))
      panel.style.setProperty('--code', `${wide}em`)
      panel.style.setProperty('--sum', `${(across - (hasCode ? wide : 0)) / figures}em`)
    }

    return ({ state, live }) => {
      // `shownTotal` answers null when there is nothing to show; `charityCard` gets undefined for
      // it.
      const progress = (live[STREAM_CHARITY] ?? undefined) as CharityProgress | undefined
      const card = charityCard(state, progress)
      draw(card, state.activeScene)
      fitSum(card, state)
      donors.draw(state, state[DONORS_IN_CHARITY] === true)
      // Counts in percent: a `done` of 0.5 is 50 of 100, and an unknown share is NaN rather than
      // 0, which would look like a real total. Another scene, title or target changes the key, so
      // its figures aren't taken for progress of the previous goal.
      const milestone = track({
        key: `${state.activeScene} ${card.title} ${card.target}`,
        current: (card.done ?? Number.NaN) * 100,
        target: 100,
        seen: !panel.parentElement!.hidden,
        fresh: progress?.status !== 'stale',
      })
      // Checked only after `track` has run, so the tracker hears of each draw, even in a preview
      // or with celebrations switched off.
      if (milestone && !stage.preview && widgetDesign(state, 'charity')?.celebrations) {
        showGoalCelebration(said, milestone)
        // Reaching the whole goal is passed on with 3, a milestone on the way with 1.
        raiseStreamMoment('goal', document, milestone === 100 ? 3 : 1)
      }
      // Until its total is known, a fundraiser has something to say only with a way to give.
      return card.raised !== '' || card.link !== '' || stage.preview
    }
  },
})
