import type { TestCenter } from '@qiv/control-center/testing'
import { type Features, startFeatures } from '../../../features.ts'
import { createFakeCore, type FakeCore, type MemoryFiles } from '../../core/main/fake-core.ts'
import { ApiRequestError, type OverlayRequest, type OverlayRouter } from '../../core/main/index.ts'
import { accountBridge } from '../bridge.ts'

export interface Evening {
  readonly core: FakeCore
  readonly features: Features
  /** Connects this computer with a code that the control center gave. */
  pair(code: string): Promise<unknown>
}

/** How the service answers for a test: `carryOut` makes the call and gives its answer. */
type Between = (path: string, key: string, carryOut: () => Promise<unknown>) => unknown

export interface EveningOptions {
  between?: Between
  /** What an earlier run has left. */
  files?: MemoryFiles
}

/** Everything of the main process, with a control center of the test's own. */
export async function openEvening(center: TestCenter, { between, files }: EveningOptions = {}): Promise<Evening> {
  const core = await createFakeCore({
    files,
    service(path, asked, { key = core.settings.token() }) {
      async function carryOut(): Promise<unknown> {
        const { status, ...answer } = await center.call(key, path, asked as never)
        if (status >= 400) throw new ApiRequestError(status, answer)
        return answer
      }
      return between ? between(path, key, carryOut) : carryOut()
    },
  })
  Object.assign(core.desktop.app, { on() {}, isPackaged: false })
  const cookies = { set: async () => {}, remove: async () => {} }
  Object.assign(core.desktop, { session: { fromPartition: () => ({ cookies }) }, clipboard: { async writeText() {} } })
  const features = startFeatures(core)
  await features.load()
  return { core, features, pair: (code) => core.ask(accountBridge.pairComputer, code, 'Desk') }
}

/** What a browser source on the stream is answered. */
export async function fetchOverlay(server: OverlayRouter, address: string): Promise<unknown> {
  const { pathname, searchParams: query } = new URL(address, 'http://127.0.0.1')
  const found = server.find('GET', pathname)
  if (!found || 'allow' in found) throw new Error(`There is no route "${pathname}".`)
  return found.route.handler({ query, rest: found.rest, headers: {}, source: server.live } as unknown as OverlayRequest)
}
