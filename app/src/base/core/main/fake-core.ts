import { basename, dirname } from 'node:path'
import type { BrowserWindow } from 'electron'
import type { NoticeEntry, PushEntry, RequestEntry } from '../bridge-table.ts'
import type { SavedSettings } from '../saved-settings.ts'
import type { ServicePath } from '../service-contract.ts'
import { type ApiOptions, notJson } from './control-center-client.ts'
import { type Core, createCore } from './core.ts'
import type { Desktop } from './desktop.ts'
import type { Host } from './host.ts'
import { JsonFiles, logValues, type ReadOptions, type StoredJson } from './json-files.ts'
import { notSaved } from './not-saved.ts'

/** What the client makes of a network's sign-in page in place of an answer. */
export const foreignPage = () => notJson

/** Files that live as long as the test. A path in `broken` can't be written. */
export class MemoryFiles extends JsonFiles {
  readonly texts = new Map<string, string>()
  /** Of files that are no text, such as encrypted ones, which `texts` only shows. */
  readonly #bytes = new Map<string, Buffer>()
  readonly broken = new Set<string>()
  /** Nothing can be written. */
  noRoom = false
  writes = 0

  #checkRoom(path: string): void {
    const error = new Error(`ENOSPC: no space left on device, write '${path}'`)
    if (this.noRoom) throw notSaved(Object.assign(error, { code: 'ENOSPC' }))
    if (this.broken.has(path)) throw error
  }

  override async read(path: string, { parse, largest }: ReadOptions = {}): Promise<StoredJson> {
    const body = this.texts.get(path)
    if (body === undefined) return { state: 'absent', value: undefined }
    if (largest !== undefined && body.length > largest) return { state: 'unreadable', value: undefined }
    try {
      const value = parse ? await parse(this.#bytes.get(path) ?? Buffer.from(body)) : JSON.parse(body)
      return { state: 'read', value }
    } catch (error) {
      return { state: 'unreadable', value: undefined, damaged: error instanceof SyntaxError }
    }
  }

  override async readRecord<Value>(path: string, normalize: (stored: StoredJson) => Value): Promise<Value> {
    return normalize(await this.read(path))
  }

  override write(path: string, value: unknown, check: () => void = () => {}): Promise<void> {
    return this.writeParts(path, [Buffer.from(JSON.stringify(value, undefined, 2))], check)
  }

  override async writeParts(path: string, parts: readonly Buffer[], check: () => void = () => {}): Promise<void> {
    check()
    this.#checkRoom(path)
    this.writes += 1
    const whole = Buffer.concat(parts)
    const body = whole.toString()
    this.texts.set(path, body)
    if (whole.equals(Buffer.from(body))) this.#bytes.delete(path)
    else this.#bytes.set(path, whole)
  }

  override writeCompact(path: string, value: unknown, check?: () => void): Promise<void> {
    return this.writeParts(path, [Buffer.from(JSON.stringify(value))], check)
  }

  override writeNow(path: string, value: unknown): void {
    this.writes += 1
    this.texts.set(path, JSON.stringify(value))
  }

  override async append(path: string, value: unknown): Promise<void> {
    this.#checkRoom(path)
    this.texts.set(path, `${this.texts.get(path) ?? ''}${JSON.stringify(value)}\n`)
  }

  override async readLog(path: string): Promise<unknown[]> {
    return logValues(this.texts.get(path) ?? '')
  }

  override async names(folder: string): Promise<string[]> {
    return [...this.texts.keys()].filter((path) => dirname(path) === folder).map((path) => basename(path))
  }

  override async remove(path: string): Promise<void> {
    this.texts.delete(path)
  }
}

/** Answers one call to the control center; what it throws is the call's failure. */
export type ScriptedService = (path: ServicePath, request: object, options: ApiOptions) => unknown

export interface FakeCoreOptions {
  saved?: Partial<SavedSettings>
  service?: ScriptedService
  /** The time that the control center's answers name; without it, they name none. */
  serviceTime?: () => number
  /** Hears every push to the main window, in place of `pushed`. */
  onPush?: (channel: string, value: unknown) => void
  /** What an earlier run has left. */
  files?: MemoryFiles
}

export interface FakeCore extends Core {
  readonly files: MemoryFiles
  /** What the main window was told. */
  readonly pushed: { channel: string; value: unknown }[]
  /** Addresses that were opened in the creator's browser. */
  readonly opened: string[]
  valuesOf<Value>(entry: PushEntry<Value>): Value[]
  /** Asks as the main window's own page does. */
  ask<Input extends unknown[], Answer>(entry: RequestEntry<Input, Answer>, ...input: Input): Promise<Answer>
  notify<Input extends unknown[]>(entry: NoticeEntry<Input>, ...input: Input): void
}

/** An installed app on a computer that has nothing; a test changes what it is about. */
export function fakeHost(appFolder = '/app'): Host {
  const folders = { app: appFolder, resources: '/resources', videos: '/videos', temp: '/tmp' }
  return { packaged: false, system: 'linux', release: '6.1.0', version: '1.0.0', folders }
}

/** The device key of a fake core whose record names a creator. */
export const fakeKey = 'qivd_test'

type Handler = (event: unknown, ...input: unknown[]) => unknown

/** The real core on a desktop, files and a control center that are not there. */
export async function createFakeCore(options: FakeCoreOptions = {}): Promise<FakeCore> {
  const { saved, service, serviceTime, onPush, files = new MemoryFiles() } = options
  const handlers = new Map<string, Handler>()
  const pushed: FakeCore['pushed'] = []
  const opened: string[] = []
  const keep = (channel: string, handler: Handler) => void handlers.set(channel, handler)
  const desktop = {
    app: { quit() {} },
    ipcMain: { handle: keep, on: keep },
    shell: { openExternal: async (address: string) => void opened.push(address) },
    dialog: { showMessageBox: async () => ({ response: 0 }) },
    safeStorage: {
      isEncryptionAvailable: () => true,
      encryptString: (secret: string) => Buffer.from(secret),
      decryptString: (bytes: Buffer) => bytes.toString(),
    },
  } as unknown as Desktop
  const core = createCore({
    desktop,
    profile: { test: true, userData: '/data', overlayPort: 17843, title: 'QIV Tavrin' },
    apiBase: 'https://control.test',
    host: fakeHost(),
    reopenWindow() {},
    files,
  })

  const mainFrame = { url: core.appPageUrl }
  const webContents = {
    mainFrame,
    send: onPush ?? ((channel: string, value: unknown) => void pushed.push({ channel, value })),
  }
  core.window.current = { isDestroyed: () => false, webContents } as unknown as BrowserWindow
  if (files.texts.has(core.settings.configPath())) await core.settings.load()
  if (saved) {
    const encryptedToken = saved.creatorId ? Buffer.from(fakeKey).toString('base64') : ''
    await files.write(core.settings.configPath(), { encryptedToken, ...saved })
    await core.settings.load()
  }

  async function api(path: ServicePath, request: object, options: ApiOptions = {}): Promise<unknown> {
    const answer = await service?.(path, request, options)
    if (serviceTime) core.serviceClock.hear(new Date(serviceTime()).toUTCString())
    return answer ?? {}
  }
  const send = (channel: string, input: unknown[]) =>
    handlers.get(channel)!({ sender: webContents, senderFrame: mainFrame }, ...input)

  return Object.assign(core, {
    api: api as Core['api'],
    apiRead: api as Core['apiRead'],
    files,
    pushed,
    opened,
    valuesOf: <Value>({ channel }: PushEntry<Value>) =>
      pushed.filter((push) => push.channel === channel).map(({ value }) => value as Value),
    ask: async <Input extends unknown[], Answer>({ channel }: RequestEntry<Input, Answer>, ...input: Input) =>
      (await send(channel, input)) as Answer,
    notify: <Input extends unknown[]>({ channel }: NoticeEntry<Input>, ...input: Input) => void send(channel, input),
  })
}
