import type { BridgeOf } from '../../core/bridge-table.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import type { overlayStudioBridge } from '../bridge.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'

export type OverlayStudioBridge = BridgeOf<typeof overlayStudioBridge>

/** The fields to save, or how to make them from what is saved by then. */
export type ProjectEdit = Partial<OverlayStudioConfig> | ((config: OverlayStudioConfig) => Partial<OverlayStudioConfig>)

/** The creator's overlay projects as the window shows them, the open one among them (`activeScene`). */
export interface OpenProject {
  /** What was loaded or saved last; absent until the first answer came. */
  readonly config: OverlayStudioConfig | undefined
  /** Whose it is; an empty id stands for a computer that is nobody's. */
  readonly owner: string
  /** The configuration belongs to the creator who is connected now, so it may be shown and edited. */
  readonly ready: boolean
  /** The last attempt to load it got no answer. */
  readonly loadFailed: boolean
  /** Answers false when something newer is shown by then. Throws when there is no answer. */
  loadOverlayStudio(): Promise<boolean>
  /** Saves the edited fields, one edit after the other. A refused edit throws, and listeners show again what is saved. */
  save(edit: ProjectEdit): Promise<void>
  /** Hears of every answer, also of a refusal. */
  onChange(listener: () => void): void
}

const notLoaded = 'Your overlay projects have not loaded yet. Try again in a moment.'
const changed = 'Your account changed. Open the project again before saving.'

/** Loads the projects at once, and anew for each creator. */
export function createOpenProject(
  { status }: Pick<Shell, 'status'>,
  bridge: Pick<OverlayStudioBridge, 'overlayStudioConfig' | 'saveOverlayStudio'>,
): OpenProject {
  const listeners: (() => void)[] = []
  let config: OverlayStudioConfig | undefined
  let owner = ''
  let loadFailed = false
  /** Rises with every request to load and every answer, so that an answer knows whether it is still the newest. */
  let revision = 0
  /** The edit under way for the creator who is connected now. */
  let saving: Promise<unknown> | undefined

  const isReady = () => config !== undefined && owner === status.creator

  function tell(): void {
    for (const listener of listeners) listener()
  }

  function take(next: OverlayStudioConfig): void {
    revision += 1
    config = next
    owner = status.creator
    loadFailed = false
    tell()
  }

  function fieldsOf(edit: ProjectEdit): Partial<OverlayStudioConfig> {
    if (typeof edit !== 'function') return edit
    if (!config || !isReady()) throw new Error(notLoaded)
    return edit(config)
  }

  async function save(edit: ProjectEdit): Promise<void> {
    const creatorId = status.current?.creatorId
    const isCurrent = () => status.current?.creatorId === creatorId
    while (saving) await saving.catch(() => {})
    if (!isCurrent()) throw new Error(changed)
    let answer: Promise<OverlayStudioConfig> | undefined
    try {
      answer = bridge.saveOverlayStudio(fieldsOf(edit), creatorId)
      saving = answer
      const saved = await answer
      if (isCurrent()) take(saved)
    } catch (error) {
      if (isCurrent()) tell()
      throw error
    } finally {
      if (saving === answer) saving = undefined
    }
  }

  async function loadOverlayStudio(): Promise<boolean> {
    revision += 1
    const asked = revision
    try {
      const loaded = await bridge.overlayStudioConfig()
      if (asked !== revision) return false
      take(loaded)
      return true
    } catch (error) {
      if (asked !== revision) return false
      loadFailed = true
      tell()
      throw error
    }
  }

  // A failure is kept in `loadFailed`, for whoever offers to try again.
  const loadQuietly = () => void loadOverlayStudio().catch(() => {})
  status.arrive((_, { creatorChanged }) => {
    if (!creatorChanged) return
    saving = undefined
    loadQuietly()
  })
  loadQuietly()

  return {
    get config() {
      return config
    },
    get owner() {
      return owner
    },
    get ready() {
      return isReady()
    },
    get loadFailed() {
      return loadFailed
    },
    loadOverlayStudio,
    save,
    onChange: (listener) => void listeners.push(listener),
  }
}
