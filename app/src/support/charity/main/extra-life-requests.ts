import { wait } from '../../../base/core/wait.ts'

export type Fetch = (address: string, options?: RequestInit) => Promise<Response>

/** Extra Life asks those who read its public pages to leave so much between two requests. */
const SPACING = 15_000
const MOST_WAITING = 16
const ANSWER_LIMIT = 8000
const LONGEST_REST_SECONDS = 86_400

/** For how many seconds an answer asks to be left alone. */
function restAsked({ status, headers }: Response): number {
  const said = headers.get('retry-after')
  if (!said || (status !== 429 && status !== 503)) return 0
  const seconds = /^\d+$/.test(said) ? Number(said) : (Date.parse(said) - Date.now()) / 1000
  return seconds > 0 ? Math.min(seconds, LONGEST_REST_SECONDS) : 0
}

/** One line for all requests of this computer to Extra Life: one at a time, in order, and with a rest between them. */
export function extraLifeRequestQueue(send: Fetch = fetch, spacing = SPACING): Fetch {
  let last: Promise<unknown> = Promise.resolve()
  let waiting = 0
  /** On the clock of `performance`. */
  let nextAt = 0

  async function request(address: string, options: RequestInit): Promise<Response> {
    const rest = nextAt - performance.now()
    if (rest > 0) await wait(rest)
    nextAt = performance.now() + spacing
    const answer = await send(address, { ...options, signal: AbortSignal.timeout(ANSWER_LIMIT) })
    nextAt = Math.max(nextAt, performance.now() + restAsked(answer) * 1000)
    return answer
  }

  return async (address, options = {}) => {
    if (waiting >= MOST_WAITING) throw new Error('Extra Life checks are busy.')
    waiting += 1
    const answered = last.then(() => request(address, options))
    last = answered.catch(() => {})
    try {
      return await answered
    } finally {
      waiting -= 1
    }
  }
}
