import type { AddressInfo } from 'node:net'
import { type WebSocket, WebSocketServer } from 'ws'
import { obsDigest } from './obs-request.ts'

type Message = { op: number; d: Record<string, unknown> }

export interface FakeObsOptions {
  /** Without one, OBS asks for none. */
  password?: string
  /** Answers a request: its data, a refusal's comment or only its number, or nothing at all. */
  answer?(
    requestType: string,
    requestData: Record<string, unknown>,
    socket: WebSocket,
  ): object | string | number | undefined
}

export interface FakeObs {
  readonly port: number
  /** All that it was told, in order. */
  readonly heard: Message[]
  close(): Promise<void>
}

const salt = 'salt'
const challenge = 'challenge'

/** The WebSocket server of OBS Studio, as far as the link speaks with it. */
export async function openFakeObs({ password, answer = () => ({}) }: FakeObsOptions = {}): Promise<FakeObs> {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await new Promise((resolve) => server.once('listening', resolve))
  const heard: Message[] = []
  const asked = password === undefined ? {} : { authentication: { salt, challenge } }

  server.on('connection', (socket) => {
    const say = (op: number, d: object) => socket.send(JSON.stringify({ op, d }))
    say(0, { obsWebSocketVersion: '5.1.0', rpcVersion: 1, ...asked })
    socket.on('message', (raw) => {
      const message: Message = JSON.parse(String(raw))
      heard.push(message)
      const { op, d } = message
      if (op === 1) {
        const proof = password === undefined ? undefined : obsDigest(obsDigest(password + salt) + challenge)
        if (d.authentication === proof) say(2, { negotiatedRpcVersion: 1 })
        else socket.close(4009, 'Authentication failed.')
        return
      }
      const { requestType, requestId, requestData } = d
      say(5, { eventType: 'CurrentProgramSceneChanged', eventIntent: 4, eventData: {} })
      say(7, { requestType, requestId: 'another', requestStatus: { result: true, code: 100 }, responseData: {} })
      const said = answer(String(requestType), requestData as Record<string, unknown>, socket)
      if (said === undefined) return
      const refused = typeof said !== 'object'
      const code = typeof said === 'number' ? said : refused ? 600 : 100
      const requestStatus = { result: !refused, code, ...(typeof said === 'string' && said && { comment: said }) }
      say(7, { requestType, requestId, requestStatus, ...(!refused && { responseData: said }) })
    })
  })
  return {
    port: (server.address() as AddressInfo).port,
    heard,
    async close() {
      for (const client of server.clients) client.terminate()
      await new Promise((resolve) => server.close(resolve))
    },
  }
}
