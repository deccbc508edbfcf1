/*
 * Puts a DonorLine into a widget's panel and draws it with each state, passing on its answer
 * whether there is anybody to name.
 */
import './donor-scroller-widget.css'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { DonorLine } from './donor-line.ts'

/** Names those who gave to the creator's fundraiser. */
export const donorScrollerWidget = placedWidget({
  id: 'donor-scroller',
  module: 'charity',
  lettersAcross: 30,
  create(drawing) {
    const donors = new DonorLine(drawing)
    drawing.panel.append(donors.root)
    return ({ state }) => donors.draw(state)
  },
})
