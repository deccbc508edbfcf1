import type { DesignCollectionId } from '../stream-design/design-collections.ts'
import {
  isSeasonalCollection,
  type SeasonalControls,
  type SeasonalEffectControl,
  seasonalControlDefaults,
} from '../stream-design/seasonal-scene.ts'
import type { StreamDesignSettings } from '../stream-design/stream-design.ts'

export interface SceneEffect {
  id: string
  name: string
  /** The design collection that draws it. */
  design: DesignCollectionId
  /** How much there is of it. */
  control: SeasonalEffectControl
}

/** What a scene has or hasn't, without an amount. */
export interface ScenePart extends Omit<SceneEffect, 'control'> {
  control: string
}

/** Everything that falls, bursts or flies through a scene, in the order in which it is offered. */
export const sceneEffects = [
  { id: 'snow', name: 'Falling snow', design: 'winter-lights', control: 'snow' },
  { id: 'snow-burst', name: 'Snow burst', design: 'winter-lights', control: 'burst' },
  { id: 'fireworks', name: 'Fireworks', design: 'new-year', control: 'fireworks' },
  { id: 'confetti', name: 'Confetti', design: 'new-year', control: 'confetti' },
] as const satisfies readonly SceneEffect[]

/** What a scene is made of beside its effects. */
export const sceneParts = [
  { id: 'lights', name: 'Lights along the top', design: 'winter-lights', control: 'lights' },
  { id: 'ornaments', name: 'Hanging ornaments', design: 'winter-lights', control: 'ornaments' },
  { id: 'frost', name: 'Frosty corners', design: 'winter-lights', control: 'frost' },
  { id: 'drift', name: 'Snow along the bottom', design: 'winter-lights', control: 'drift' },
  { id: 'gears', name: 'Gold clockwork', design: 'new-year', control: 'gears' },
  { id: 'stars', name: 'Twinkling stars', design: 'new-year', control: 'stars' },
] as const satisfies readonly ScenePart[]

export type SceneEffectId = (typeof sceneEffects | typeof sceneParts)[number]['id']

/** All that a design's scene has: what the creator has set, over what it starts with. */
export function controlsOf({ collection, seasonalControls }: StreamDesignSettings): SeasonalControls {
  return { ...(isSeasonalCollection(collection) && seasonalControlDefaults[collection]), ...seasonalControls }
}
