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
/** What wears a design: the whole project, or one widget that has its own. */
export type DesignScope = 'project' | 'goal' | 'charity'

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

const ownDesigns = { goal: 'Goal design', charity: 'Charity design' } as const

/** What a widget wears that can have a design of its own. */
export function ownDesignWords(layout: ProjectLayout, scope: keyof typeof ownDesigns): string {
  const name = designCollection(normalizeStreamDesign(layout[`${scope}Design`])?.collection)?.name
  return name ? `${ownDesigns[scope]}: ${name}` : 'Uses your project design.'
}

/**
 * The open layout's fields with a design; without one, it wears its theme again, and a widget what the project wears. What
 * dresses all of a project takes the place of what its widgets wore alone.
 */
export function designFields(
  scope: DesignScope,
  design: Design | undefined,
): Partial<Pick<ProjectLayout, 'design' | 'goalDesign' | 'charityDesign'>> {
  if (scope !== 'project') return { [`${scope}Design`]: design }
  const { collection, parts } = design ?? {}
  const dressesCharity =
    (collection === 'midnight-halloween' && parts === 'all') || (collection === 'extra-life' && parts !== 'frames')
  return {
    design,
    ...(parts === 'all' && { goalDesign: undefined }),
    ...(dressesCharity && { charityDesign: undefined }),
  }
}
