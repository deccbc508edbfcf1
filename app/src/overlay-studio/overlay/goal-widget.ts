import './goal-widget.css'
import { element } from '@qiv/events/element'
import { placedWidget } from './placed-widget.ts'

const amount = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 })

/** The community goal that the creator counts by hand. One that counts subscriptions belongs to another feature. */
export const goalWidget = placedWidget({
  id: 'goal',
  module: 'goal',
  lettersAcross: 24,
  create({ panel }) {
    const label = element('span', { class: 'goalLabel', dir: 'auto' })
    const count = element('span', { class: 'goalCount' })
    const fill = element('div', { class: 'goalFill' })
    panel.append(element('div', { class: 'goalWords' }, label, count), element('div', { class: 'goalBar' }, fill))
    return ({ state: { goalMetric, goalLabel, goalCurrent, goalTarget } }) => {
      label.textContent = goalLabel
      count.textContent = `${amount.format(goalCurrent)} / ${amount.format(goalTarget)}`
      const done = Math.min(goalCurrent / goalTarget, 1)
      // The bar is pushed to the left, so that its round end keeps its shape.
      fill.style.transform = `translateX(${(done - 1) * 100}%)`
      return goalMetric !== 'subscriptions'
    }
  },
})
