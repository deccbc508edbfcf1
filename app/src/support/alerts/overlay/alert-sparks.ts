import { element } from '@qiv/events/element'
import { drawIcon } from '../../../base/overlay-server/overlay/draw-icon.ts'

const SPARKS = 16

/** What flies off when a card comes in. The style sheet moves each spark by its own numbers. */
export function createSparks(icon: string): HTMLElement {
  const sparks = element('span', { class: 'sparks' })
  for (let place = 0; place < SPARKS; place += 1) {
    const spark = drawIcon(icon)
    // Every other one flies less far, so that they don't form a ring.
    const far = 1 + (place % 2) * 0.55 + Math.random() * 0.25
    const angle = ((place + Math.random() * 0.6) / SPARKS) * 2 * Math.PI
    spark.style.setProperty('--x', (Math.cos(angle) * far).toFixed(3))
    spark.style.setProperty('--y', (Math.sin(angle) * far).toFixed(3))
    spark.style.setProperty('--turn', `${Math.round(Math.random() * 300 - 150)}deg`)
    sparks.append(spark)
  }
  return sparks
}
