import type { CrowdView } from '@qiv/events/crowd/tavrin-looks'
import { type InTurn, inTurn } from '../../../base/core/in-turn.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { Viewer } from '../../../chat/chat-rules/viewer.ts'
import type { CrowdAction, CrowdSnapshot } from '../bridge.ts'
import type { CrowdLine } from '../crowd-identity.ts'
import { type CrowdSettings, tavrinSettings } from '../crowd-settings.ts'
import type { RememberedEntry } from '../remembered-looks.ts'
import { ViewerTavrins } from '../viewer-tavrins.ts'
import type { CrowdFiles } from './crowd-files.ts'
import { HelpDelivery, type SendHelp } from './help-delivery.ts'

const SAVE_AFTER = 5000
const FORMAT = 'qiv-viewer-tavrins'
export const notADownload = 'This file is not a Viewer Tavrins download from QIV Tavrin.'
const creatorChanged = 'Your creator profile changed. Reopen Viewer Tavrins.'

/** What the crowd depends on, at this moment. */
export interface CrowdContext {
  /** Empty while this computer isn't connected. */
  creator: string
  enabled: boolean
  readers: readonly PlatformId[]
  /** How TikTok is read: "direct" from the page of the LIVE. */
  tikTokSource: string
  /** The open stream report; empty without one. */
  streamId: string
}

export interface CrowdHost {
  context(): CrowdContext
  files: Pick<CrowdFiles, 'load' | 'save' | 'loadMemory' | 'saveMemory'>
  sendReply: SendHelp
  isBot(name: string): boolean
  /** Banned or timed out. */
  isRemoved(viewer: Viewer): boolean
  now(): number
}

/** The looks of one creator's viewers, as they travel to another computer. */
export interface CrowdExportFile {
  format: typeof FORMAT
  version: 1
  exportedAt: string
  viewers: RememberedEntry[]
}

/** Everything about one creator's crowd. Another creator gets a new one, and late work for this one ends. */
interface Crowd {
  readonly creator: string
  readonly engine: ViewerTavrins
  settings: CrowdSettings
  revision: string
  /** The last report that was open. The crowd outlives a while without one. */
  streamId: string
  /** Settings and looks were read; before that, nothing may be written. */
  loaded: boolean
}

/** The one owner of the viewers' crowd: gives it its creator, their chats and their files. */
export class ViewerTavrinsModule {
  readonly #host: CrowdHost
  readonly #help: HelpDelivery
  readonly #inTurn: InTurn = inTurn()
  #crowd: Crowd
  #tikTokSource = ''
  #saving: ReturnType<typeof setTimeout> | undefined

  constructor(host: CrowdHost) {
    this.#host = host
    this.#help = new HelpDelivery(host.sendReply)
    this.#crowd = this.#begin('')
    this.sync()
  }

  #begin(creator: string): Crowd {
    const engine = new ViewerTavrins(this.#host.now)
    engine.setBotFilter(this.#host.isBot)
    engine.setRemovals(this.#host.isRemoved)
    return { creator, engine, settings: tavrinSettings(), revision: '', streamId: '', loaded: false }
  }

  /** Follows what has changed around the crowd. Everything else here begins with it. */
  sync(): CrowdContext {
    const context = this.#host.context()
    const { creator, enabled, readers, tikTokSource, streamId } = context
    if (creator !== this.#crowd.creator) {
      const left = this.memoryForQuit()
      if (left) void this.#host.files.saveMemory(left.creator, left.viewers).catch(() => {})
      this.#crowd = this.#begin(creator)
      this.#help.forget()
    }
    const crowd = this.#crowd
    if (this.#tikTokSource && tikTokSource !== this.#tikTokSource) crowd.engine.clearPlatform('tiktok')
    this.#tikTokSource = tikTokSource
    if (!enabled || (streamId && streamId !== crowd.streamId)) this.#help.forget()
    crowd.streamId = streamId || crowd.streamId
    crowd.engine.sync(creator, enabled, readers.length > 0, crowd.streamId)
    this.#saveSoon()
    return context
  }

  #check(creatorId: string, crowd: Crowd): void {
    this.sync()
    if (!creatorId || creatorId !== crowd.creator || crowd !== this.#crowd) throw new Error(creatorChanged)
  }

  /** Work for the crowd that is there now, one after another, once its files were read. */
  #withCrowd<Result>(creatorId: string, work: (crowd: Crowd) => Result | Promise<Result>): Promise<Result> {
    this.sync()
    const crowd = this.#crowd
    return this.#inTurn(async () => {
      await this.#load(creatorId, crowd)
      return work(crowd)
    })
  }

  async #load(creatorId: string, crowd: Crowd): Promise<void> {
    this.#check(creatorId, crowd)
    if (crowd.loaded) return
    const { files } = this.#host
    const { settings, revision } = await files.load(creatorId)
    const looks = await files.loadMemory(creatorId)
    this.#check(creatorId, crowd)
    Object.assign(crowd, { settings, revision, loaded: true })
    crowd.engine.configure(settings)
    crowd.engine.remember(looks)
    crowd.engine.takeMemoryChange()
  }

  #saveSoon(): void {
    const crowd = this.#crowd
    if (!crowd.loaded || !crowd.engine.takeMemoryChange() || this.#saving) return
    this.#saving = setTimeout(() => {
      this.#saving = undefined
      this.#saveNow(crowd).catch(() => {})
    }, SAVE_AFTER)
    this.#saving.unref?.()
  }

  #saveNow({ creator, engine }: Crowd): Promise<void> {
    return this.#host.files.saveMemory(creator, engine.remembered())
  }

  #snapshot({ creator, settings, revision, engine }: Crowd): CrowdSnapshot {
    const { sentence } = this.#help
    return {
      creatorId: creator,
      settings: tavrinSettings(settings),
      revision,
      view: engine.view(),
      ...(sentence && { helpDelivery: sentence }),
    }
  }

  get(creatorId: string): Promise<CrowdSnapshot> {
    return this.#withCrowd(creatorId, (crowd) => this.#snapshot(crowd))
  }

  action(asked: CrowdAction): Promise<CrowdSnapshot> {
    return this.#withCrowd(asked.creatorId, async (crowd) => {
      if (asked.action === 'settings') await this.#change(crowd, asked.revision, asked.settings)
      else if (asked.action === 'clear') crowd.engine.clear()
      else if (asked.action === 'remove' && Number.isInteger(asked.slot)) crowd.engine.remove(asked.slot)
      else throw new Error('Choose a valid tavrin action.')
      this.#saveSoon()
      return this.#snapshot(crowd)
    })
  }

  async #change(crowd: Crowd, revision: string, changes: Partial<CrowdSettings>): Promise<void> {
    if (revision !== crowd.revision) throw new Error('Settings changed elsewhere. Refresh before saving.')
    const settings = tavrinSettings({ ...crowd.settings, ...changes })
    const check = () => this.#check(crowd.creator, crowd)
    const saved = await this.#host.files.save(crowd.creator, settings, check)
    check()
    Object.assign(crowd, { settings, revision: saved })
    crowd.engine.configure(settings)
  }

  /** Never fails: a line that can't be taken is only a line. */
  async chat(line: CrowdLine): Promise<void> {
    const { creator } = this.sync()
    const { streamId } = this.#crowd
    if (!this.#hears(line)) return
    try {
      await this.#withCrowd(creator, (crowd) => {
        const isCurrent = () => this.#hears(line) && crowd === this.#crowd && crowd.streamId === streamId
        if (!isCurrent()) return
        crowd.engine.command(line)
        this.#saveSoon()
        const text = crowd.engine.takeReply()
        // Nobody waits for it: a slow chat holds up neither the crowd nor its page.
        if (text) void this.#help.deliver({ platform: line.platform, text, messageId: line.id, isCurrent })
      })
    } catch {
      // Another creator has taken over, or the crowd's files can't be read now; its page says so.
    }
  }

  #hears({ platform, source }: CrowdLine): boolean {
    const { creator, enabled, readers, tikTokSource } = this.#host.context()
    const isChosen = platform !== 'tiktok' || (source === 'direct-tiktok') === (tikTokSource === 'direct')
    return creator !== '' && enabled && readers.includes(platform) && isChosen
  }

  /** Whether the writer of a line is on stage now. No feature asks yet. */
  hasActive(line: CrowdLine): boolean {
    const { enabled, readers } = this.sync()
    const { loaded, engine } = this.#crowd
    return enabled && readers.includes(line.platform) && loaded && engine.hasActive(line)
  }

  celebrate(): void {
    const { enabled } = this.sync()
    if (enabled && this.#crowd.loaded) this.#crowd.engine.celebrate()
  }

  /** `nameOf`: the name that a character bears there. */
  view(nameOf?: (viewer: Viewer) => string): CrowdView {
    this.sync()
    return this.#crowd.engine.view(nameOf)
  }

  exportViewers(creatorId: string): Promise<CrowdExportFile> {
    return this.#withCrowd(creatorId, ({ engine }) => {
      engine.rememberCrowd()
      this.#saveSoon()
      const exportedAt = new Date(this.#host.now()).toISOString()
      return { format: FORMAT, version: 1, exportedAt, viewers: engine.remembered() }
    })
  }

  importViewers(creatorId: string, file: unknown): Promise<{ added: number; total: number }> {
    return this.#withCrowd(creatorId, async (crowd) => {
      const isDownload = isRecord(file) && file.format === FORMAT && file.version === 1 && Array.isArray(file.viewers)
      if (!isDownload) throw new Error(notADownload)
      const added = crowd.engine.remember(file.viewers)
      crowd.engine.takeMemoryChange()
      await this.#saveNow(crowd)
      return { added, total: crowd.engine.remembered().length }
    })
  }

  /** Ends the crowd. Answers how its viewers look, to be saved; nothing while that was never read. */
  memoryForQuit(): { creator: string; viewers: RememberedEntry[] } | undefined {
    clearTimeout(this.#saving)
    this.#saving = undefined
    const { creator, engine, loaded } = this.#crowd
    if (!creator || !loaded) return undefined
    engine.clear()
    return { creator, viewers: engine.remembered() }
  }
}
