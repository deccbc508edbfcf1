/*
 * Turns a prompt made of plain commands into operations such as `camera:top-left` or
 * `gameplay:hide`. The prompt loses its end marks and a closing promise to keep the rest, then is
 * split into clauses, and each must fit MOVE or SWITCH and name a widget that the request offers.
 */
import {
  type DesignWidgetId,
  designWidgetIds,
  type OverlayDesignRequest,
} from '../overlay-projects/overlay-design-proposal.ts'

/**
 * Matches at the end only; such a phrase asks for nothing and would otherwise fail as a clause.
 */
const KEPT = /(?:[.;]\s*|\s+)(?:keep|leave) (?:everything else unchanged|all other settings(?: unchanged)?)$/i
const ITEM = `(${[...designWidgetIds, 'webcam'].join('|')})`
const MOVE = new RegExp(
  `^(?:move|place|position) (?:the )?${ITEM} (?:to|in|at) (?:the )?((?:top|bottom)[ -](?:left|right)|left|right|top|bottom|center)$`,
  'i',
)
const SWITCH = new RegExp(`^(show|add|hide) (?:the )?${ITEM}$`, 'i')
const MOST_CLAUSES = 8

const itemOf = (word: string): DesignWidgetId => {
  const id = word.toLowerCase()
  return id === 'webcam' ? 'camera' : (id as DesignWidgetId)
}

function operation(clause: string, { widgets }: OverlayDesignRequest): string | undefined {
  const offered = (word: string) => widgets.find(({ id }) => id === itemOf(word))
  const [, target, area] = MOVE.exec(clause) ?? []
  // "Move the webcam to the top left" gives `camera:top-left`. An item that isn't offered gives
  // undefined.
  if (target && area) return offered(target) && `${itemOf(target)}:${area.toLowerCase().replace(' ', '-')}`
  const [, verb, switched] = SWITCH.exec(clause) ?? []
  // An item without an `enabled` value can be moved but not switched.
  if (!verb || !switched || offered(switched)?.enabled === undefined) return undefined
  return `${itemOf(switched)}:${verb.toLowerCase() === 'hide' ? 'hide' : 'show'}`
}

/** The changes that complete commands ask for; nothing unless every one of them is understood. */
export function exactCompositionOperations(prompt: string, request: OverlayDesignRequest): string[] | undefined {
  const commands = prompt
    .trim()
    .replace(/[.!?]+$/, '')
    .replace(KEPT, '')
    .trim()
  const clauses = commands.split(/\s+and\s+|[.;]/i).map((clause) => clause.trim())
  if (clauses.length > MOST_CLAUSES) return undefined
  const operations = clauses.map((clause) => operation(clause, request))
  return operations.every((known) => known !== undefined) ? operations : undefined
}
