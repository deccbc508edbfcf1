import { withoutAbsent } from '../../base/core/normalize.ts'
import { addOtherFormatItems, otherFormat } from './overlay-formats.ts'
import {
  builtInProjects,
  isBetweenGames,
  type OverlayStudioFormatLayout,
  type OverlayStudioScene,
} from './overlay-project.ts'
import { createBlankOverlayProject, createOverlayStarterProject, type OverlayStarter } from './overlay-starters.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { copiedFieldsOf } from './project-fields.ts'
import { withAllPlaced } from './widget-places.ts'
import { withDesignOf } from './with-design.ts'

/** A new project of this name that begins as the starter does. */
export function projectFromStarter(starter: OverlayStarter, id: string, name: string): OverlayStudioScene {
  return starter.blank
    ? createBlankOverlayProject(id, name, starter.format)
    : createOverlayStarterProject({ ...starter, name }, id)
}

/** The project begun anew from a starter. */
export function restartedFrom(starter: OverlayStarter, project: OverlayStudioScene): OverlayStudioScene {
  return withDesignOf(project, projectFromStarter(starter, project.id, project.name))
}

/** What the creator does to their list of projects. Each answers what to save. */
type ListFields = Pick<OverlayStudioConfig, 'scenes'> & Partial<Pick<OverlayStudioConfig, 'activeScene'>>

export const LONGEST_PROJECT_NAME = 60

/** A name as the creator wrote it; empty when there is none. */
export function projectName(written: string): string {
  return written.trim().slice(0, LONGEST_PROJECT_NAME).trim()
}

/** "Copy of Live", and "Copy of Live 2" for the next one, also where the copy itself was copied. */
export function nameOfCopy(name: string, { scenes }: Pick<OverlayStudioConfig, 'scenes'>): string {
  const taken = new Set(scenes.map((scene) => scene.name))
  const original = name.replace(/^(Copy of )+/, '')
  const [, unnumbered = original] = /^(.+) \d+$/.exec(original) ?? []
  const isNumbered = original !== name && taken.has(`Copy of ${unnumbered}`)
  const copied = isNumbered ? unnumbered : original
  for (let number = 1; ; number += 1) {
    const end = number > 1 ? ` ${number}` : ''
    const beginning = `Copy of ${copied}`.slice(0, LONGEST_PROJECT_NAME - end.length).trim()
    if (!taken.has(beginning + end)) return beginning + end
  }
}

export function isBuiltIn({ id }: Pick<OverlayStudioScene, 'id'>): boolean {
  return Object.hasOwn(builtInProjects, id)
}

/** Adds the project at the end and opens it. */
export function withNewProject({ scenes }: OverlayStudioConfig, project: OverlayStudioScene): ListFields {
  return { scenes: [...scenes, project], activeScene: project.id }
}

/** Takes one of the creator's own projects away. Live is open afterwards. */
export function withoutProject({ scenes }: OverlayStudioConfig, id: string): ListFields {
  const left = scenes.filter((scene) => scene.id !== id || isBuiltIn(scene))
  return { scenes: left, activeScene: (left.find((scene) => scene.id === 'live') ?? left[0]!).id }
}

/** Puts another state of a project in its place. */
export function withProject({ scenes }: OverlayStudioConfig, project: OverlayStudioScene): ListFields {
  return { scenes: scenes.map((scene) => (scene.id === project.id ? project : scene)) }
}

/** The layout with the same things to see in the other format. Boxes for a wide picture are far too small on a tall one. */
function turned(open: OverlayStudioFormatLayout): OverlayStudioFormatLayout {
  const canvasFormat = otherFormat(open.canvasFormat)
  const empty = withAllPlaced({ ...open, canvasFormat, widgets: [] })
  const formatLayouts = { landscape: empty, portrait: empty, [open.canvasFormat]: open }
  const { widgets } = addOtherFormatItems({ ...empty, formatLayouts }).scene
  return {
    ...empty,
    widgets: open.widgets.flatMap((widget) => {
      const placed = widgets.find(({ id }) => id === widget.id)
      if (!placed) return []
      const { xPercent, yPercent, widthPercent, heightPercent, locked } = placed
      const { aspectRatioLocked: _, ...look } = widget
      return [withoutAbsent({ ...look, xPercent, yPercent, widthPercent, heightPercent, locked })]
    }),
  }
}

/**
 * A new project that looks like the open format of another one, in both formats. Addresses, a running countdown and what
 * the studio draws into a project stay with that.
 */
export function copyOfProject(project: OverlayStudioScene, id: string, name: string): OverlayStudioScene {
  const open = project.formatLayouts[project.canvasFormat]
  const between = isBetweenGames(project.id, open) && { betweenGames: true }
  const copy = { ...copiedFieldsOf(open), ...between, id, name, countdownEndsAt: '' }
  const other = turned(copy)
  return {
    ...structuredClone(copy),
    formatLayouts: {
      landscape: structuredClone(open.canvasFormat === 'landscape' ? copy : other),
      portrait: structuredClone(open.canvasFormat === 'portrait' ? copy : other),
    },
  }
}
