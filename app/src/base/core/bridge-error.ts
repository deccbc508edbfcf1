const LONGEST_SENTENCE = 240

const technicalTypes = new Set([
  'SyntaxError',
  'TypeError',
  'ReferenceError',
  'RangeError',
  'EvalError',
  'URIError',
  'AggregateError',
  'AbortError',
  'TimeoutError',
  'NetworkError',
  'DOMException',
  'FetchError',
  'SystemError',
])

/**
 * What the bridge puts before a main-process sentence; the group holds the type of the error thrown there. Of an error
 * without words, it names the type alone.
 */
const bridgeWrapper = /^Error invoking remote method '[^']*':\s*(?:([A-Za-z]*Error)(?::\s*|$))?/

/** Signs that a text was written by a program for programmers. */
const technicalSigns: readonly RegExp[] = [
  /\bat [\w.$<>]+ \(/i,
  /\bE(?:CONN\w*|NOENT|ACCES|PERM|TIMEDOUT|PIPE|NOTFOUND|AI_AGAIN|HOSTUNREACH|NETUNREACH|ADDRINUSE|PROTO)\b/i,
  /\bE[A-Z]{2,}: /,
  /net::ERR_\w/i,
  /\bERR_[a-z_]{3,}\b/i,
  /\b(?:Type|Reference|Syntax|Range|Eval|URI|Abort|Timeout|Network|Fetch)Error\b/i,
  /Cannot read propert|\bundefined\b|\bnull is not\b|is not a function|\[object /i,
  /Unexpected (?:token|end of (?:JSON|input))|is not valid JSON|in JSON at position|JSON\.parse/i,
  /Failed to fetch|fetch failed|Load failed|signal is aborted|The (?:operation|user) (?:was|aborted)/i,
  /HTTP\s?\d{3}\b|\bstatus(?: code)? \d{3}\b/i,
  /\b[45]\d{2}\s+(?:[a-z]{2,}\s?){1,3}$/i,
  /Service Unavailable|Bad Gateway|Gateway Timeout|Internal Server Error|Too Many Requests/i,
  /<\s*(?:!doctype|html|head|body)\b/i,
]

function messageOf(error: unknown): string {
  const message = (error as { message?: unknown } | null | undefined)?.message
  if (typeof message === 'string') return message
  return typeof error === 'string' ? error : ''
}

/** Whether a request got no answer in time, so that nobody knows whether it was done. */
export function isUnanswered(error: unknown): boolean {
  const type = (error as { name?: unknown } | null | undefined)?.name
  return type === 'TimeoutError' || /\bTimeoutError:|\bfetch failed$/.test(messageOf(error))
}

/**
 * The main process's own sentence when it reads as guidance for the creator, else the caller's. Nothing is taken out of
 * a sentence, so an error message must never hold a secret.
 */
export function friendlyBridgeError(error: unknown, fallback: string): string {
  const type = (error as { name?: unknown } | null | undefined)?.name
  if (typeof type === 'string' && technicalTypes.has(type)) return fallback
  const raw = messageOf(error)
  const [wrapper = '', thrownType = 'Error'] = raw.match(bridgeWrapper) ?? []
  if (thrownType !== 'Error') return fallback
  const sentence = raw.slice(wrapper.length).trim()
  if (!sentence || sentence.length > LONGEST_SENTENCE) return fallback
  return technicalSigns.some((sign) => sign.test(sentence)) ? fallback : sentence
}
