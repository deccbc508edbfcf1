/*
 * Decides whether a typed change to a selected frame can be carried out exactly, needs a question,
 * or should go to a model. The prompt is lowercased and split at "and", and each clause is matched
 * against the command form of every setting. The setting's `read` then turns the words after "to"
 * into a patch or a fault. If an earlier question is still open, a text that is no clear command
 * is read as its answer.
 */
import { overlayBorderStyles } from '../overlay-projects/overlay-item-style.ts'
import { widgetLimits } from '../overlay-projects/widget-limits.ts'
import { colourNames, namedColour } from './colour-names.ts'
import type { ClarificationCode } from './design-clarification.ts'

function range(of: keyof typeof widgetLimits): { minimum: number; maximum: number } {
  const { least, most } = widgetLimits[of]
  return { minimum: least, maximum: most }
}

/** What a typed command can set of a selected frame. */
export const creatorAiDesignCapabilities = [
  { id: 'position', fields: ['xPercent', 'yPercent'], ...range('position'), unit: 'percent' },
  { id: 'width', fields: ['widthPercent'], ...range('width'), unit: 'percent' },
  { id: 'opacity', fields: ['opacity'], ...range('opacity'), unit: 'percent' },
  { id: 'border-style', fields: ['border.style'], choices: overlayBorderStyles },
  { id: 'border-width', fields: ['border.width'], ...range('border'), unit: 'whole pixels' },
  { id: 'border-color', fields: ['border.color'], unit: 'hex color' },
] as const

/** Only the settings that a request names. */
export interface FramePatch {
  xPercent?: number
  yPercent?: number
  widthPercent?: number
  /** A fraction: 0.5 is 50 %. */
  opacity?: number
  border?: { style?: (typeof overlayBorderStyles)[number]; width?: number; color?: string }
}

export type DesignFrame = 'camera' | 'gameplay'

export type CreatorDesignField =
  'width' | 'opacity' | 'horizontal position' | 'vertical position' | 'border style' | 'border width' | 'border color'

export type DesignResolution =
  /** `followUp` is the setting whose value the question asks for. */
  | { kind: 'clarify'; code: ClarificationCode; followUp?: CreatorDesignField }
  | { kind: 'exact'; patch: FramePatch }
  | { kind: 'model' }

/**
 * A fault is a value that was given but can't be used. Undefined means no value was recognised,
 * which leads to a question instead.
 */
type Value = { patch: FramePatch } | { fault: ClarificationCode } | undefined

interface Setting {
  /** How a creator may call it. */
  names: string
  question: ClarificationCode
  /** Nothing for words that give no value at all. */
  read(value: string): Value
}

const PERCENT = /^(\d+(?:\.\d+)?) ?(?:%|percent)$/
const hasNumber = (value: string) => /\d/.test(value)

/**
 * Taken by place: these three must stay first and in this order in the list, or settings would get
 * each other's ranges.
 */
const [position, width, opacity] = creatorAiDesignCapabilities

function percentage(
  { minimum, maximum }: { minimum: number; maximum: number },
  patch: (percent: number) => FramePatch,
) {
  return (value: string): Value => {
    // "bigger" has no digit, so the creator is asked for a value. "300 pixels" has one but isn't a
    // percentage, so it becomes a fault.
    if (!hasNumber(value)) return undefined
    const percent = Number(PERCENT.exec(value)?.[1] ?? Number.NaN)
    if (Number.isNaN(percent)) return { fault: 'percentage' }
    return percent >= minimum && percent <= maximum ? { patch: patch(percent) } : { fault: 'range' }
  }
}

function borderWidth(value: string): Value {
  if (!hasNumber(value)) return undefined
  // Unreadable numbers become 0, which is rejected as long as the least width is above 0. "3.5
  // pixels" ends up there, since only whole numbers match.
  const width = Number(/^(\d+)(?: ?(?:px|pixels?))?$/.exec(value)?.[1] ?? 0)
  const { least, most } = widgetLimits.border
  return width >= least && width <= most ? { patch: { border: { width } } } : { fault: 'borderWidth' }
}

function borderStyle(value: string): Value {
  const style = overlayBorderStyles.find((known) => known === value)
  return style && { patch: { border: { style } } }
}

function borderColor(value: string): Value {
  const color = namedColour(value)
  return color ? { patch: { border: { color } } } : undefined
}

/**
 * `names` is a piece of a regular expression, with its alternatives split by bars. The record type
 * demands an entry for each field, and the command forms are built from these entries.
 */
const settings: Readonly<Record<CreatorDesignField, Setting>> = {
  width: {
    names: 'width|size',
    question: 'widthPercentage',
    read: percentage(width, (widthPercent) => ({ widthPercent })),
  },
  opacity: {
    names: 'opacity',
    question: 'opacityPercentage',
    read: percentage(opacity, (percent) => ({ opacity: percent / 100 })),
  },
  'horizontal position': {
    names: 'horizontal position|x position|position from the left',
    question: 'horizontalPercentage',
    read: percentage(position, (xPercent) => ({ xPercent })),
  },
  'vertical position': {
    names: 'vertical position|y position|position from the top',
    question: 'verticalPercentage',
    read: percentage(position, (yPercent) => ({ yPercent })),
  },
  'border style': { names: 'border style', question: 'borderStyle', read: borderStyle },
  'border width': { names: 'border width|border thickness', question: 'borderWidth', read: borderWidth },
  'border color': { names: 'border colou?r', question: 'borderColor', read: borderColor },
}
const fields = Object.keys(settings) as CreatorDesignField[]

const frames = { camera: /\b(?:camera|webcam)\b/, gameplay: /\b(?:gameplay|game)\b/ } as const
/**
 * The frame may be left out or named with an owner, as in "my webcam's width". The space after it
 * belongs to the optional part.
 */
const FRAME = "(?:(?:the |my )?(?:camera|webcam|gameplay|game|frame)(?:['’]s)? )?"

/**
 * The forms are anchored at the start, so "set border width to 5" can't pass for the plain width.
 * Everything after "to" is left to the setting's `read`.
 */
const commands = fields.map((field) => ({
  field,
  form: new RegExp(`^(?:please )?(?:(?:set|change|make) )?(?:the |its )?${FRAME}(?:${settings[field].names}) to (.+)$`),
}))

const VAGUE =
  /^(?:please )?(?:make|change|improve|fix|do) (?:it|this|that|something)(?: (?:better|nicer|good|great|cool|different|up))?$/

export function fieldQuestion(field: CreatorDesignField): ClarificationCode {
  return settings[field].question
}

const ask = (field: CreatorDesignField): DesignResolution => ({
  kind: 'clarify',
  code: fieldQuestion(field),
  followUp: field,
})
const clarify = (code: ClarificationCode): DesignResolution => ({ kind: 'clarify', code })

/**
 * Undefined means the clause names no setting. A result whose `value` is undefined means it names
 * one but gives nothing usable.
 */
function namedSetting(clause: string): { field: CreatorDesignField; value: Value } | undefined {
  for (const { field, form } of commands) {
    const given = form.exec(clause)?.[1]
    if (given !== undefined) return { field, value: settings[field].read(given) }
  }
  return undefined
}

function merged(patches: readonly FramePatch[]): FramePatch {
  // Borders are merged separately because `Object.assign` replaces nested objects whole. A style
  // of neon and a width of 5 from two clauses would otherwise leave only the width.
  const border = Object.assign({}, ...patches.map((patch) => patch.border))
  const whole: FramePatch = Object.assign({}, ...patches)
  return Object.keys(border).length > 0 ? { ...whole, border } : whole
}

/**
 * Tells a bare value, which lacks only its setting, from free wording. Hex digits are matched in
 * lowercase, as the text has been lowered before.
 */
function isValue(text: string): boolean {
  return (
    /^\d+(?:\.\d+)? ?(?:%|percent|px|pixels?)?$/.test(text) ||
    Object.hasOwn(colourNames, text) ||
    /^#[0-9a-f]{6}$/.test(text)
  )
}

function resolveCommand(text: string): DesignResolution {
  const clauses = text.split(/ and /).map((clause) => namedSetting(clause.trim()))
  const named = clauses.filter((clause) => clause !== undefined)
  const [first] = named
  // Without any named setting, a bare value or a vague phrase gets a question, while wording such
  // as "gold frame" is left to the model.
  if (!first) return isValue(text) || VAGUE.test(text) ? clarify('ambiguous') : { kind: 'model' }
  if (clauses.length === 1 && !first.value) return ask(first.field)
  // The first fault wins over the checks below, so a bad number is reported before a missing or
  // doubled part.
  for (const { value } of named) if (value && 'fault' in value) return clarify(value.fault)
  const patches = named.flatMap(({ value }) => (value && 'patch' in value ? [value.patch] : []))
  // "Set width to 30% and invent an effect" has two clauses but one patch, so none of it is
  // carried out.
  if (patches.length < clauses.length) return clarify('partial')
  // Two widths make one distinct field against two named ones. Merging them would silently let the
  // last one win.
  if (new Set(named.map(({ field }) => field)).size < named.length) return clarify('conflict')
  return { kind: 'exact', patch: merged(patches) }
}

/**
 * What a typed change to one selected frame comes to, before any model is asked. `pending` is the setting whose value was
 * asked for last.
 */
export function resolveCreatorDesignRequest(
  prompt: string,
  target: DesignFrame,
  pending?: CreatorDesignField,
): DesignResolution {
  const text = prompt
    .trim()
    .toLowerCase()
    .replace(/[.!?]+$/, '')
  // Means something only while a question is open; otherwise the word goes on like any other text.
  if (pending && text === 'cancel') return clarify('cancelled')
  const other = target === 'camera' ? 'gameplay' : 'camera'
  // Naming the other frame anywhere stops the request, so a change meant for it can't land on the
  // selected one.
  if (frames[other].test(text)) return clarify('target')
  const command = resolveCommand(text)
  // 'ambiguous' isn't counted as a command because a bare "27%" gets that code, yet is just what
  // an open question about width waits for. A full command such as "set opacity to 50%" wins over
  // the open question.
  const isCommand = command.kind === 'exact' || (command.kind === 'clarify' && command.code !== 'ambiguous')
  if (!pending || isCommand) return command
  const value = settings[pending].read(text)
  // An answer with no value in it, such as "a bit", brings the same question again.
  if (!value) return ask(pending)
  return 'patch' in value
    ? { kind: 'exact', patch: value.patch }
    : { kind: 'clarify', code: value.fault, followUp: pending }
}
