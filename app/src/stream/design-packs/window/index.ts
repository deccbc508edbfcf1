import './design-packs.css'
import type { Studio } from '../../overlay-studio/window/index.ts'
import { DesignPackCard, type DesignPacksBridge } from './design-pack-card.ts'

export { createPackSample } from './design-pack-card.ts'

/** The design packs of the creator, on the page of the feature library. */
export function mountDesignPacks({ place, tools }: Studio, bridge: DesignPacksBridge): void {
  place(() => new DesignPackCard(tools, bridge), ['feature-library'], 1)
}
