import { askedChoice, askedText, askedWords } from '../asked.ts'
import { isRecord, type OwnerChatAnswer, record, type UnknownRecord } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'
import { helpWith } from './help-topics.ts'

const UNKNOWN = "I don't know that yet."

/** What was set for a question, told apart by its words alone. */
function knownAnswer(creator: Creator, kind: 'help' | 'respond', question: string): UnknownRecord | undefined {
  const words = (text: string) =>
    text
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, ' ')
      .trim()
  // Both sides are reduced to lower-case words, so a stored "Who are you?" also answers "who are
  // you". Where several stored questions reduce to the same words, the first one counts.
  const found = Object.entries(creator.knows[kind] ?? {}).find(([known]) => words(known) === words(question))?.[1]
  return typeof found === 'string' ? { response: found } : isRecord(found) ? found : undefined
}

/** The smallest value that follows a JSON schema. */
function exampleOf(schema: UnknownRecord): unknown {
  // The order matters: `enum` and `const` allow only certain values, so they are looked at before
  // the type. What no type below catches is treated as an object and filled field by field. A
  // boolean `ok` and an integer `count` with a minimum of 1 become `{ ok: false, count: 1 }`.
  if (Array.isArray(schema.enum)) return schema.enum[0]
  if ('const' in schema) return schema.const
  const kind = Array.isArray(schema.type) ? schema.type[0] : schema.type
  if (kind === 'string') return 'A local preview has no model to ask.'
  if (kind === 'array') return []
  if (kind === 'boolean') return false
  if (kind === 'null') return null
  if (kind === 'number' || kind === 'integer') return typeof schema.minimum === 'number' ? schema.minimum : 0
  const fields = Object.entries(record(schema.properties))
  return Object.fromEntries(fields.map(([name, field]) => [name, exampleOf(record(field))]))
}

const MODEL_SERVER = 'http://127.0.0.1:11434/api/chat'

/** What a language model on this computer answers; nothing where none runs. */
async function askLocalModel(asked: UnknownRecord): Promise<OwnerChatAnswer | undefined> {
  try {
    const response = await fetch(MODEL_SERVER, { method: 'POST', redirect: 'error', body: JSON.stringify(asked) })
    // The `await` has to stay inside the `try`: a reply that isn't JSON then ends in `undefined`
    // like a refused connection or a redirect, instead of failing the whole request.
    return response.ok ? ((await response.json()) as OwnerChatAnswer) : undefined
  } catch {
    return undefined
  }
}

export function assistantAnswers({
  fundraisers,
}: Pick<Service, 'fundraisers'>): Answers<
  | 'help'
  | 'respond'
  | 'owner-ai/status'
  | 'owner-ai/chat'
  | 'charity/tiltify'
  | 'automation/claim'
  | 'automation/acknowledge'
> {
  return {
    help(asked, { creator }) {
      const audience = askedChoice(asked, 'audience', ['public', 'private'])
      const question = askedWords(asked, 'question', 900)
      const known = knownAnswer(creator, 'help', question)
      // The stored answer is spread last, so its own `response` replaces the blank one, and a
      // stored record without that field still yields a complete answer.
      if (known) return { answered: true, response: '', ...known }
      // Viewers ask about the creator, not about the app.
      const help = audience === 'private' ? helpWith(question) : undefined
      return help ?? { answered: false, response: UNKNOWN }
    },

    respond(asked, { creator }) {
      const known = knownAnswer(creator, 'respond', askedWords(asked, 'transcript', 500))
      // A stored record may replace the name and the profile too, since it is spread over them.
      return { response: UNKNOWN, tavrinName: creator.tavrinName, profile: creator.profile, ...known }
    },

    'owner-ai/status': (_asked, { creator }) => ({ available: creator.role === 'owner' }),

    async 'owner-ai/chat'(asked, { creator }) {
      if (creator.role !== 'owner') throw new Refusal(403, 'Only the owner of the service may ask that.')
      // A function, so that the example is built only when the model gave no answer.
      const content = () => JSON.stringify(exampleOf(record(asked.format)))
      return (await askLocalModel(asked)) ?? { done: true, done_reason: 'stop', message: { content: content() } }
    },

    'charity/tiltify'(asked) {
      return fundraisers.tiltify(askedWords(asked, 'reference', 500, 'Enter the campaign that you raise money for.'))
    },

    'automation/claim': () => ({ output: null }),

    'automation/acknowledge'(asked) {
      // The report is checked and then dropped; nothing is stored.
      askedText(asked, 'id', 64)
      askedChoice(asked, 'result', ['played', 'failed', 'skipped'])
      return {}
    },
  }
}
