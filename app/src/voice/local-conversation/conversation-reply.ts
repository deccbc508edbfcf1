/*
 * Defines what the local model may answer and turns its raw text into a reply with at most one
 * proposed action. The same lists feed the JSON schema and the parser, so both accept the same
 * names. Each refusal throws a sentence that can be shown to the creator, and nothing here carries
 * an action out.
 */
import { isRecord } from '../../base/core/normalize.ts'

const actions = ['none', 'test_alert', 'pause_chat', 'resume_chat'] as const
const platforms = ['kick', 'tiktok', 'twitch', 'youtube'] as const
const events = ['follow', 'gift', 'subscription', 'raid'] as const

/** What the model may propose. The window decides, and does it. */
export type ConversationProposal =
  | { type: 'test_alert'; platform: (typeof platforms)[number]; eventType: (typeof events)[number] }
  | { type: 'pause_chat' }
  | { type: 'resume_chat' }

export interface LocalConversationReply {
  response: string
  action?: ConversationProposal
}

const LONGEST_RESPONSE = 1600

const UNCLEAR = 'The local model returned an unclear answer. Please rephrase; no action was taken.'
const UNSUPPORTED = 'The local model requested an unsupported action. Nothing was changed.'
const UNSPECIFIED = 'Please specify the platform and alert type. Nothing was sent.'

/** The form that the model must follow, as a JSON schema. */
export const replyForm = {
  type: 'object',
  additionalProperties: false,
  required: ['response', 'action', 'platform', 'eventType'],
  properties: {
    response: { type: 'string' },
    action: { type: 'string', enum: [...actions] },
    platform: { type: 'string', enum: ['', ...platforms] },
    eventType: { type: 'string', enum: ['', ...events] },
  },
}

function parsed(raw: string): unknown {
  try {
    return JSON.parse(raw)
  } catch {
    throw new Error(UNCLEAR)
  }
}

/** Takes the model's answer exactly as it was agreed; anything else is a failure, and nothing happens. */
export function parseConversationReply(raw: string): LocalConversationReply {
  const reply = parsed(raw)
  // The length is measured before trimming, so surrounding spaces count towards the 1600.
  if (!isRecord(reply) || typeof reply.response !== 'string' || reply.response.length > LONGEST_RESPONSE) {
    throw new Error(UNCLEAR)
  }
  const response = reply.response.trim()
  if (!response) throw new Error(UNCLEAR)
  // Searching the list yields a value of the narrow type, and anything that isn't exactly one of
  // the names gives undefined.
  const type = actions.find((action) => action === reply.action)
  if (!type) throw new Error(UNSUPPORTED)
  if (type === 'none') return { response }
  // Pausing and resuming take no details, so whatever platform or event the model filled in is
  // left out of the proposal.
  if (type !== 'test_alert') return { response, action: { type } }
  const platform = platforms.find((known) => known === reply.platform)
  const eventType = events.find((known) => known === reply.eventType)
  // The form allows an empty string for both, since each field is required even for "none". For a
  // test alert, an empty or unknown value ends here.
  if (!platform || !eventType) throw new Error(UNSPECIFIED)
  return { response, action: { type, platform, eventType } }
}
