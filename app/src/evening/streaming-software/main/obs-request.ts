import { createHash, randomUUID } from 'node:crypto'
import { record, type UnknownRecord } from '../../../base/core/normalize.ts'

export interface ObsAddress {
  host: string
  port: number
  password: string
}

const LONGEST_WAIT = 7000

/** The kinds of messages of OBS Studio's WebSocket protocol, version 5. */
const HELLO = 0
const IDENTIFY = 1
const IDENTIFIED = 2
const REQUEST = 6
const RESPONSE = 7

/** OBS sends only this number when the output that is asked for is off. */
const OUTPUT_OFF = 501
const REPLAY_OFF = 'The replay buffer is off. Press “Start Replay Buffer” in OBS, then try again.'

export const obsDigest = (words: string) => createHash('sha256').update(words).digest('base64')

/** What proves that we know the password, when OBS asks for one. */
function proof(asked: unknown, password: string): { authentication?: string } {
  if (!asked) return {}
  const { salt = '', challenge = '' } = record(asked)
  return { authentication: obsDigest(obsDigest(`${password}${salt}`) + challenge) }
}

/** Asks OBS for one thing, over a connection that is closed again afterwards. */
export function askObs(
  { host, port, password }: ObsAddress,
  requestType: string,
  requestData: UnknownRecord = {},
): Promise<UnknownRecord> {
  const { promise, resolve, reject } = Promise.withResolvers<UnknownRecord>()
  const socket = new WebSocket(`ws://${host}:${port}`)
  const requestId = randomUUID()
  let identified = false

  const fail = (sentence: string) => reject(new Error(sentence))
  const send = (op: number, d: UnknownRecord) => socket.send(JSON.stringify({ op, d }))

  function hear({ op, d }: UnknownRecord): void {
    const said = record(d)
    if (op === HELLO) send(IDENTIFY, { rpcVersion: 1, ...proof(said.authentication, password) })
    if (op === IDENTIFIED) {
      identified = true
      send(REQUEST, { requestType, requestId, requestData })
    }
    if (op !== RESPONSE || said.requestId !== requestId) return
    const { result, code, comment } = record(said.requestStatus)
    if (result === true) resolve(record(said.responseData))
    else {
      const replayOff = code === OUTPUT_OFF && requestType === 'SaveReplayBuffer'
      fail(String(comment || (replayOff ? REPLAY_OFF : 'OBS rejected the request.')))
    }
  }

  socket.onmessage = ({ data }) => {
    try {
      hear(record(JSON.parse(String(data))))
    } catch {
      fail('OBS returned an unreadable response.')
    }
  }
  socket.onerror = () => fail('Could not connect to OBS. Open OBS and check the WebSocket host, port, and password.')
  socket.onclose = () =>
    fail(identified ? 'OBS closed the request early.' : 'OBS authentication failed. Check the WebSocket password.')
  const timer = setTimeout(
    () => fail('OBS did not respond. Confirm OBS is open and WebSocket Server is enabled.'),
    LONGEST_WAIT,
  )
  return promise.finally(() => {
    clearTimeout(timer)
    socket.close()
  })
}
