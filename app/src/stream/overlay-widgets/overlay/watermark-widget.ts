/*
 * Fills a placed panel once with a logo and fixed words; `create` takes nothing but the panel and
 * reads no live data.
 */
import './watermark-widget.css'
import { element } from '@qiv/events/element'
import logo from '../../../../assets/qiv-logo.svg'
import { placedWidget } from './placed-widget.ts'

export const watermarkWidget = placedWidget({
  id: 'watermark',
  module: 'credit',
  lettersAcross: 16,
  create({ panel }) {
    panel.append(element('img', { src: logo, alt: '' }), 'Powered by QIV')
    return () => true
  },
})
