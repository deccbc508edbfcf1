import {
  type OverlayDesignPlacement,
  prepareOverlayDesignRequest,
  reviewOverlayDesignProposal,
} from '../overlay-projects/overlay-design-proposal.ts'
import { selectOverlayFormat } from '../overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { completeOverlayWidgets } from '../overlay-projects/overlay-starters.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../overlay-projects/project-layout.ts'
import { widgetLimits } from '../overlay-projects/widget-limits.ts'
import {
  canvasFormats,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'
import { LONGEST_LOCAL_ANSWER, type LocalDesignVisual } from './completion-protocol.ts'

const targets = ['camera', 'gameplay'] as const
export type LocalDesignTarget = (typeof targets)[number]

/** The frame that one review is about. */
export interface LocalDesignSelector {
  projectId: string
  format: OverlayStudioCanvasFormat
  target: LocalDesignTarget
  /** Of the editor's draft when the review was opened. */
  revision: number
}

type PlainRecord = Readonly<Record<string, unknown>>

const LONGEST_PROJECT_ID = 80

const texts = {
  data: 'Unsupported local design data.',
  frame: 'Choose an unlocked camera or gameplay frame.',
  answer: 'Unsupported local design response.',
  nothing: 'This request made no changes.',
  nothingOfBorder: 'This request made no border changes.',
  narrow: 'Frame width must be between 8% and 100% so the saved design matches its preview.',
  project: 'This project is gone. Open another one.',
} as const

export function isLocalDesignTarget(value: unknown): value is LocalDesignTarget {
  return targets.includes(value as LocalDesignTarget)
}

/** The value itself, when it is a simple record with these names at most, and nothing in it is worked out on reading. */
export function localDesignObject(value: unknown, keys: readonly string[]): PlainRecord {
  const plain =
    typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value))
  const holds = (key: string | symbol) =>
    typeof key === 'string' && keys.includes(key) && 'value' in Object.getOwnPropertyDescriptor(value, key)!
  if (!plain || !Reflect.ownKeys(value).every(holds)) throw new Error(texts.data)
  return value as PlainRecord
}

export function localDesignWidget(scene: OverlayStudioScene, target: unknown): OverlayStudioWidgetPlacement {
  const frame = scene.widgets.find(({ id }) => id === target)
  if (!isLocalDesignTarget(target) || !frame || frame.locked) throw new Error(texts.frame)
  return frame
}

/** The frame as designs write it. What a design can't say, such as an opacity of 0, is left out. */
function frameEntry(scene: OverlayStudioScene, target: LocalDesignTarget): OverlayDesignPlacement {
  localDesignWidget(scene, target)
  return prepareOverlayDesignRequest(scene).request.widgets.find(({ id }) => id === target)!
}

/** A frame that follows the accent goes on doing so, unless a colour is named. */
function completedBorder(own: OverlayDesignPlacement['border'], patch: unknown) {
  const border = localDesignObject(patch, ['style', 'width', 'color'])
  if (Object.keys(border).length === 0) throw new Error(texts.nothingOfBorder)
  return { ...own, ...border }
}

function readPatch(raw: unknown): PlainRecord {
  const fits = typeof raw === 'string' && new TextEncoder().encode(raw).length <= LONGEST_LOCAL_ANSWER
  if (!fits) throw new Error(texts.answer)
  try {
    return JSON.parse(raw) as PlainRecord
  } catch {
    throw new Error(texts.answer)
  }
}

/** The project with a change of one frame, sharing nothing with the one that is given. */
export function reviewLocalDesign(
  raw: unknown,
  scene: OverlayStudioScene,
  target: LocalDesignTarget,
): OverlayStudioScene {
  const patch = localDesignObject(readPatch(raw), ['xPercent', 'yPercent', 'widthPercent', 'opacity', 'border'])
  if (Object.keys(patch).length === 0) throw new Error(texts.nothing)
  if (typeof patch.widthPercent === 'number' && patch.widthPercent < widgetLimits.width.least)
    throw new Error(texts.narrow)
  const { opacity, border, ...place } = frameEntry(scene, target)
  const looks = 'border' in patch ? { border: completedBorder(border, patch.border) } : {}
  const widget = { ...place, ...patch, ...looks }
  const proposal = { version: 1, canvasFormat: scene.canvasFormat, widgets: [widget] }
  return reviewOverlayDesignProposal(JSON.stringify(proposal), scene, JSON.stringify(scene)).scene
}

export function localDesignSelector(input: unknown): LocalDesignSelector {
  const { projectId, format, target, revision } = localDesignObject(input, [
    'projectId',
    'format',
    'target',
    'revision',
  ])
  const named = typeof projectId === 'string' && projectId !== '' && projectId.length <= LONGEST_PROJECT_ID
  const placed = canvasFormats.includes(format as OverlayStudioCanvasFormat) && isLocalDesignTarget(target)
  if (!named || !placed || !Number.isFinite(revision)) throw new Error(texts.data)
  return { projectId, format: format as OverlayStudioCanvasFormat, target, revision: revision as number }
}

/** A saved project in the format that is reviewed, with the boxes that the editor shows. It shares nothing with what is saved. */
export function localDesignScene(
  { scenes }: OverlayStudioConfig,
  { projectId, format }: LocalDesignSelector,
): OverlayStudioScene {
  const scene = scenes.find(({ id }) => id === projectId)
  if (!scene) throw new Error(texts.project)
  return completeOverlayWidgets(selectOverlayFormat(scene, format))
}

/** What is saved, with the reviewed frame in its one place and nothing else changed. */
export function localDesignConfig(
  saved: OverlayStudioConfig,
  selector: LocalDesignSelector,
  draft: OverlayStudioScene,
): OverlayStudioConfig {
  const { projectId, format, target } = selector
  const frame = localDesignWidget(draft, target)
  const { widgets } = localDesignScene(saved, selector)
  const changed = widgets.map((widget) => (widget.id === target ? frame : widget))
  return structuredClone({ ...saved, ...withLayoutFields(saved, projectId, format, { widgets: changed }) })
}

/** The frame as a proposal, by which the window makes the same change in its own copy. */
export function localDesignProposal(draft: OverlayStudioScene, target: LocalDesignTarget): string {
  const widgets = [frameEntry(draft, target)]
  return JSON.stringify({ version: 1, canvasFormat: draft.canvasFormat, widgets })
}

/** What the model may know of a frame. */
export function localDesignVisual({ borderUseAccent, borderColor }: OverlayStudioWidgetPlacement): LocalDesignVisual {
  return borderUseAccent === false && borderColor ? { borderColor } : {}
}
