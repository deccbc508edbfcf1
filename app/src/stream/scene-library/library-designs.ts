import type { ProjectLayout } from '../overlay-projects/project-layout.ts'
import { controlsOf } from '../scenes/scene-effects.ts'
import { designCollection } from '../stream-design/design-collections.ts'
import type { SeasonalControls } from '../stream-design/seasonal-scene.ts'
import {
  normalizeStreamDesign,
  type StreamDesignSettings,
  streamDesignForCollection,
} from '../stream-design/stream-design.ts'
import type { LibraryEffect } from './library-effects.ts'

type Design = StreamDesignSettings
export type DesignFields = Partial<
  Pick<ProjectLayout, 'design' | 'goalDesign' | 'charityDesign' | 'charityGoal' | 'charityEnabled'>
>

/**
 * What a project wears once a theme is chosen. Another colourway of its own theme only changes the colours, so that the
 * creator's choices stay.
 */
export function designWithTheme(current: Design | undefined, collection: string, palette = 0): Design | undefined {
  const colours = designCollection(collection)?.palettes[palette]
  const same = current?.collection === collection
  const start = same ? current : streamDesignForCollection(collection, current?.parts)
  if (!start || !colours) return start
  const { primary, secondary } = colours
  return normalizeStreamDesign({ ...start, primary, secondary })
}

/** Whether an effect shows in a design. */
export function effectOn({ design: collection, control, amount }: LibraryEffect, design: Design | undefined): boolean {
  if (design?.collection !== collection || !design.seasonalScene) return false
  const value = controlsOf(design)[control]
  return amount ? Number(value) > 0 : value === true
}

const USUAL_AMOUNT = 50

/** The design with an effect in its scene. A design of another theme gives way to one that has this effect alone. */
export function designWithEffect({ design: collection, control, amount }: LibraryEffect, current?: Design) {
  const same = current?.collection === collection
  const base = same ? current : streamDesignForCollection(collection, current?.parts)
  const controls = base ? controlsOf(base) : {}
  const off = (value: number | boolean) => (typeof value === 'number' ? 0 : false)
  const kept: SeasonalControls = same
    ? controls
    : Object.fromEntries(Object.entries(controls).map(([name, value]) => [name, off(value)]))
  const value = amount ? Number(controls[control]) || USUAL_AMOUNT : true
  return normalizeStreamDesign({ ...base, seasonalScene: true, seasonalControls: { ...kept, [control]: value } })
}

/** A design that dresses all of a project takes the place of what its goal wore alone. */
export function projectDesignFields(design: Design | undefined): DesignFields {
  return {
    design,
    ...(design?.parts === 'all' && { goalDesign: undefined }),
    ...(design?.parts === 'all' && design.collection === 'midnight-halloween' && { charityDesign: undefined }),
  }
}
