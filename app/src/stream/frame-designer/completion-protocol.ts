import { isRecord } from '../../base/core/normalize.ts'

/** How a prompt is written for the model. */
export const LOCAL_DESIGN_PROMPT_FORMAT = 'qwen2.5-chatml-v1'
export const LOCAL_DESIGN_COMPLETION_BUDGET_MS = 120_000
export const LONGEST_LOCAL_REQUEST = 1000
export const LONGEST_LOCAL_ANSWER = 24_576

/** What the model may know of the frame that it changes. */
export interface LocalDesignVisual {
  borderColor?: string
}

/** Tried with this model: whoever changes a word has to try them again. */
export const LOCAL_DESIGN_INSTRUCTIONS = `Translate a request for the selected frame. Answer with one JSON object and nothing else.
Choose in order:
1. "unsupported": anything affirmatively requested beyond this frame's position, width, opacity or border. Reject mixed requests as a whole.
2. "clarify": vague, relative or contradictory requests, or no exact values. Never invent improvements.
3. "edit": only explicitly requested properties. Omit all others to keep them. Border defaults are never added.
{"action":"unsupported","reason":"why"} {"action":"clarify","reason":"ask for specifics."} {"action":"edit","patch":{"property":"value"}}
xPercent, yPercent: position, 0-100. widthPercent: share of canvas width, 2-100. opacity: 0.05-1 (percent/100). border: {"style":"off|solid|neon|pulse","width":1-16 whole pixels,"color":"#RRGGBB"}. "outline" means the border. Convert spelled-out numbers and fractions to exact values.
Negated instructions exclude changes. referenceBorderColor is only a lookup for a requested matching color; by itself it never requests a border change.
`

interface Example {
  request: string
  response: unknown
}

export const LOCAL_DESIGN_EXAMPLES: readonly Example[] = []

const describeIt = 'Describe the change in 1 to 1,000 characters.'
const unsupportedAnswer = 'Unsupported local design response.'
const LONGEST_REASON = 240

/** The only sentences for answers that are no edit. What the model gives as its reason is never shown. */
const feedback: Readonly<Record<string, string>> = {
  clarify: 'Please specify an exact position, width, opacity or border style for this frame.',
  unsupported:
    'This request needs an unsupported effect or item. Try a position, width, opacity or supported border change.',
}

/** The words of a request without the space around them. Refuses one that is empty or too long. */
export function localRequestText(prompt: unknown): string {
  const words = typeof prompt === 'string' && prompt.length <= LONGEST_LOCAL_REQUEST ? prompt.trim() : ''
  if (!words) throw new Error(describeIt)
  return words
}

/** Still the same JSON, but no text in it can end a turn. */
function escapedJson(value: unknown): string {
  return JSON.stringify(value).replaceAll('<', '\\u003c').replaceAll('>', '\\u003e')
}

function turn(role: string, content: string): string {
  return `<|im_start|>${role}\n${content}<|im_end|>\n`
}

export function completionPrompt(
  prompt: string,
  { borderColor }: LocalDesignVisual,
  examples: readonly Example[] = LOCAL_DESIGN_EXAMPLES,
): string {
  localRequestText(prompt)
  const shown = examples.map(
    ({ request, response }) => turn('user', escapedJson({ request })) + turn('assistant', JSON.stringify(response)),
  )
  const reference = borderColor ? { referenceBorderColor: borderColor } : {}
  const asked = turn('user', escapedJson({ request: prompt, ...reference }))
  return `${turn('system', LOCAL_DESIGN_INSTRUCTIONS)}${shown.join('')}${asked}<|im_start|>assistant\n`
}

/** The completion program ends its output with exactly this. */
const END_OF_OUTPUT = new TextEncoder().encode(' [end of text]\r\n\r\n\r\n')

/** What the model wrote, without the program's own end of it. */
export function decodeCompletionTransport(bytes: Uint8Array): Uint8Array {
  const length = bytes.length - END_OF_OUTPUT.length
  const complete = length > 0 && END_OF_OUTPUT.every((byte, at) => bytes[length + at] === byte)
  if (bytes.length > LONGEST_LOCAL_ANSWER || !complete) throw new Error('Unsupported local design transport.')
  return bytes.subarray(0, length)
}

/** The patch that an answer holds, as JSON. Its values are judged by the frame policy. */
export function completionPatch(bytes: Uint8Array): string {
  const { action, ...said } = answerIn(bytes)
  const [name, ...others] = Object.keys(said)
  const sentence = Object.hasOwn(feedback, String(action)) ? feedback[String(action)] : undefined
  if (others.length === 0 && sentence && name === 'reason' && isReason(said.reason)) throw new Error(sentence)
  if (others.length === 0 && action === 'edit' && name === 'patch' && isRecord(said.patch))
    return JSON.stringify(said.patch)
  throw new Error(unsupportedAnswer)
}

function isReason(value: unknown): boolean {
  return typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_REASON
}

function answerIn(bytes: Uint8Array): Record<string, unknown> {
  try {
    if (bytes.length > LONGEST_LOCAL_ANSWER) throw new Error('Too long.')
    const text = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)
    const answer: unknown = JSON.parse(text)
    uniqueProperties(text)
    if (isRecord(answer)) return answer
  } catch {
    // Why it can't be read helps nobody who reads the sentence below.
  }
  throw new Error(unsupportedAnswer)
}

const TOKENS = /"(?:\\[\s\S]|[^"\\])*"|[{}[\],:]/g

/** A parser keeps the last of two equal names without a word; an answer that says two things is refused. */
function uniqueProperties(text: string): void {
  const open: { names?: Set<string>; nameIsNext: boolean }[] = []
  for (const [token] of text.matchAll(TOKENS)) {
    const container = open.at(-1)
    if (token === '{') open.push({ names: new Set(), nameIsNext: true })
    else if (token === '[') open.push({ nameIsNext: false })
    else if (token === '}' || token === ']') open.pop()
    else if (token === ':') container!.nameIsNext = false
    else if (token === ',') container!.nameIsNext = container!.names !== undefined
    else if (container?.names && container.nameIsNext) {
      const name = JSON.parse(token) as string
      if (container.names.has(name)) throw new Error('The same name twice.')
      container.names.add(name)
      container.nameIsNext = false
    }
  }
}
