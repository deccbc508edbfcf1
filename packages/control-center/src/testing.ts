/*
 * Runs a real control center on a temporary folder for one test. Requests go over https to the
 * center's current origin, through one agent that trusts the certificate of the first start, while
 * hand skips the network and calls the running center directly. A restart swaps the center but
 * keeps the folder, so what was stored there is found again. Close it last: that deletes the
 * folder.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { Agent } from 'node:https'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Answered, askCenter } from './ask-center.ts'
import {
  DEVICE_API,
  type ServiceAnswer,
  type ServicePath,
  type ServiceRequest,
  type UnknownRecord,
} from './contract.ts'
import { startControlCenter } from './server.ts'

type Headers = Record<string, string>

/** A control center of one test, spoken to over https as the assistant does. */
export interface TestCenter {
  readonly folder: string
  /**
   * Read it anew after a restart: port 0 lets the system pick a free port, so the address can
   * change.
   */
  readonly origin: string
  hand(action: UnknownRecord): Promise<UnknownRecord>
  ask(method: string, path: string, headers?: Headers, body?: string): Promise<Answered>
  /** Makes a call of the contract and answers with what came, refusals included. */
  call<Path extends ServicePath>(
    key: string,
    path: Path,
    asked: ServiceRequest<Path>,
  ): Promise<ServiceAnswer<Path> & { status: number; error?: string; code?: string }>
  restart(): Promise<void>
  close(): Promise<void>
}

export async function openTestCenter(): Promise<TestCenter> {
  const folder = await mkdtemp(join(tmpdir(), 'control-center-'))
  let center = await startControlCenter({ port: 0, data: folder })
  const agent = new Agent({ ca: center.certificatePem })

  const ask: TestCenter['ask'] = (method, path, headers, body) =>
    askCenter(center.origin + path, { method, agent, headers }, body)

  return {
    folder,
    get origin() {
      return center.origin
    },
    hand: (action) => center.hand(action),
    ask,
    // A path may carry its method before a space, and without one it is a POST. A name without a
    // leading slash goes under DEVICE_API. GET and DELETE put what is asked into the query and
    // send an empty body. An empty key sends no authorization header.
    async call(key, path, asked) {
      const [method, named] = path.includes(' ') ? (path.split(' ') as [string, string]) : ['POST', path]
      const inQuery = method === 'GET' || method === 'DELETE'
      const query = inQuery ? `?${new URLSearchParams(asked as Headers)}` : ''
      const address = (named.startsWith('/') ? named : DEVICE_API + named) + query
      const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) }
      const { status, text } = await ask(method, address, headers, inQuery ? '' : JSON.stringify(asked))
      return { status, ...JSON.parse(text) }
    },
    async restart() {
      // The old center has to be closed before another one opens the same folder.
      await center.close()
      center = await startControlCenter({ port: 0, data: folder })
    },
    async close() {
      await center.close()
      await rm(folder, { recursive: true })
    },
  }
}
