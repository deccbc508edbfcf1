import type { CookiesSetDetails } from 'electron'
import { createFakeCore, type FakeCore, fakeKey } from '../../core/main/fake-core.ts'
import { ApiRequestError } from '../../core/main/index.ts'
import type { SavedSettings } from '../../core/saved-settings.ts'
import type { CheckIn, ServicePath } from '../../core/service-contract.ts'
import { type AccountSession, startAccount } from './index.ts'

/** Answers by path; a function that throws refuses, and a path without one answers 404. */
export type Service = { [Path in ServicePath]?: (request: object, key: string) => unknown }

export interface FakeAccount {
  core: FakeCore
  account: AccountSession
  service: Service
  /** The keys with which a path was asked, in order. */
  asked(path: ServicePath): string[]
  desktop: {
    secureStorage: boolean
    /** The embedded pages' cookies by name. */
    cookies: Map<string, CookiesSetDetails>
    clipboard: string
    /** The file that the creator chooses; the dialog is cancelled while there is none. */
    saveTo?: string
  }
}

export const checkIn: Partial<CheckIn> = {
  connectedPlatforms: ['twitch'],
  livePlatforms: [],
  serviceMessages: [],
  tavrinName: 'Robin',
}

export const accountAnswer = {
  serviceAdministrator: false,
  serviceAdministratorRole: '',
  desktop: { minimumSupportedVersion: '', upgradeRequired: false },
}

export function refuse(status: number, error?: string): () => never {
  return () => {
    throw new ApiRequestError(status, error ? { error } : {})
  }
}

/** What a request without an answer throws. */
export function silence(): never {
  throw new DOMException('The operation was aborted due to timeout', 'TimeoutError')
}

/** The tests' encryption: it changes every byte, so a secret that is found in the clear was never protected. */
const turned = (bytes: Uint8Array) => Buffer.from(bytes.map((byte) => byte ^ 0x5a))

/** The account on a fake core; with `saved`, a computer that is paired already with the key `fakeKey`. */
export async function createFakeAccount(saved?: Partial<SavedSettings>): Promise<FakeAccount> {
  const requests: { path: ServicePath; key: string }[] = []
  const service: Service = {
    '/api/bridge/heartbeat': () => checkIn,
    'GET /api/desktop/latest': () => ({ version: '1.0.0' }),
    account: () => accountAnswer,
    logout: () => ({}),
  }
  const core = await createFakeCore({
    service(path, request, options) {
      const key = options.key ?? core.settings.token()
      requests.push({ path, key })
      return (service[path] ?? refuse(404))(request, key)
    },
  })
  const desktop: FakeAccount['desktop'] = { secureStorage: true, cookies: new Map(), clipboard: '' }
  Object.assign(core.desktop.safeStorage, {
    isEncryptionAvailable: () => desktop.secureStorage,
    encryptString: (secret: string) => turned(Buffer.from(secret)),
    decryptString: (bytes: Buffer) => turned(bytes).toString(),
  })
  Object.assign(core.desktop, {
    session: {
      fromPartition: () => ({
        cookies: {
          set: async (cookie: CookiesSetDetails) => void desktop.cookies.set(cookie.name ?? '', cookie),
          remove: async (_url: string, name: string) => void desktop.cookies.delete(name),
        },
      }),
    },
    clipboard: { writeText: async (text: string) => void Object.assign(desktop, { clipboard: text }) },
  })
  Object.assign(core.desktop.dialog, {
    showSaveDialog: async () => ({ canceled: !desktop.saveTo, filePath: desktop.saveTo }),
  })

  const account = startAccount(core)
  if (saved) {
    const encryptedToken = saved.creatorId ? core.storage.protect(fakeKey) : ''
    core.files.texts.set(
      core.settings.configPath(),
      JSON.stringify({ encryptedToken, tiktokSource: 'direct', desktopReaderId: 'reader', ...saved }),
    )
    await account.loadSaved()
  }
  const asked = (path: ServicePath) => requests.filter((request) => request.path === path).map(({ key }) => key)
  return { core, account, service, asked, desktop }
}
