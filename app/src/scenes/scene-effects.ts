import type { DesignCollectionId } from '../stream-design/design-collections.ts'
import type { SeasonalEffectControl } from '../stream-design/seasonal-scene.ts'

export interface SceneEffect {
  id: string
  name: string
  /** The design collection that draws it. */
  design: DesignCollectionId
  /** How much there is of it. */
  control: SeasonalEffectControl
}

/** Everything that falls, bursts or flies through a scene, in the order in which it is offered. */
export const sceneEffects = [
  { id: 'snow', name: 'Falling snow', design: 'winter-lights', control: 'snow' },
  { id: 'snow-burst', name: 'Snow burst', design: 'winter-lights', control: 'burst' },
  { id: 'fireworks', name: 'Fireworks', design: 'new-year', control: 'fireworks' },
  { id: 'confetti', name: 'Confetti', design: 'new-year', control: 'confetti' },
] as const satisfies readonly SceneEffect[]

export type SceneEffectId = (typeof sceneEffects)[number]['id']
