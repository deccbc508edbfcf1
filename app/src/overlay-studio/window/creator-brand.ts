import './creator-brand.css'
import { contrastTextColor } from '@qiv/events/colour-contrast'
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { BridgeOf } from '../../core/bridge-table.ts'
import { colour } from '../../core/normalize.ts'
import type { PageStorage } from '../../core/page-storage.ts'
import { pageStorage, type StatusLine } from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import type { overlayStudioBridge } from '../bridge.ts'
import { type BrandPicture, withBrandPicture } from '../creator-brand.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'

export type OverlayStudioBridge = BridgeOf<typeof overlayStudioBridge>

export interface CreatorBrand {
  /** The configuration that the window shows; absent until the first one came. */
  readonly config: OverlayStudioConfig | undefined
  /** Whose it is; an empty id stands for a computer that is nobody's. */
  readonly configCreator: string | undefined
  /** The last attempt to load it got no answer. */
  readonly loadFailed: boolean
  loadOverlayStudio(): Promise<boolean>
  /** Saves the edited fields and shows the result. When that fails, the window shows again what is saved. */
  save(edit: Partial<OverlayStudioConfig>): Promise<void>
  chooseCreatorBrandImage(kind: BrandPicture, status: StatusLine): Promise<void>
  onApplied(listener: (config: OverlayStudioConfig) => void): void
  onLoadFailed(listener: () => void): void
}

const texts = {
  creator: {
    choosing: 'Choosing your creator profile picture…',
    saved: '✓ Creator picture saved. Your desktop Tavrin colors were updated.',
  },
  wheel: {
    choosing: 'Choosing the giveaway wheel center picture…',
    saved: '✓ Giveaway wheel center picture saved.',
  },
} as const satisfies Record<BrandPicture, unknown>

const LAST_ACCENT = 'qiv-creator-accent'

/** Where each brand picture is previewed, on whichever page shows it. */
const previews = {
  studioCreatorImagePreview: 'creatorImageAssetId',
  studioWheelImagePreview: 'wheelCenterImageAssetId',
  studioWinnerCardPreview: 'winnerCardImageAssetId',
  studioWheelTopPreview: 'wheelTopImageAssetId',
} as const satisfies Record<string, keyof OverlayStudioConfig>

export function paintAccent(accent: string): void {
  const { style } = document.documentElement
  style.setProperty('--creator-accent', accent)
  style.setProperty('--creator-accent-text', contrastTextColor(accent))
}

/** The configuration comes a moment after the window, which has its last colour until then. */
function paintLastAccent(storage: PageStorage): void {
  const last = colour(storage.read(LAST_ACCENT), '')
  if (last) paintAccent(last)
}

/** Colours the window with the creator's accent and shows their pictures in it. */
function applyCreatorBrand(config: OverlayStudioConfig, { settings, creatorMark }: Shell): void {
  const overlayAssetUrl = (id: string) => (id ? `${settings.overlayOrigin}/studio-asset/${encodeURIComponent(id)}` : '')
  paintAccent(config.accentColor)
  for (const [id, field] of Object.entries(previews)) {
    const preview = document.getElementById(id)
    const address = overlayAssetUrl(config[field])
    if (address) preview?.setAttribute('src', address)
    else preview?.removeAttribute('src')
  }
  creatorMark.showPicture(overlayAssetUrl(config.creatorImageAssetId))
}

/** The creator's brand is kept on this computer, with their overlays, and colours the window too. */
export function createCreatorBrand(shell: Shell, bridge: OverlayStudioBridge): CreatorBrand {
  const storage = pageStorage()
  const listeners: ((config: OverlayStudioConfig) => void)[] = []
  const failing: (() => void)[] = []
  let config: OverlayStudioConfig | undefined
  let configCreator: string | undefined
  let loadFailed = false
  let revision = 0

  function apply(next: OverlayStudioConfig): void {
    revision += 1
    config = next
    configCreator = shell.status.creator
    loadFailed = false
    applyCreatorBrand(next, shell)
    storage.write(LAST_ACCENT, next.accentColor)
    for (const listener of listeners) listener(next)
  }

  async function loadOverlayStudio(): Promise<boolean> {
    revision += 1
    const asked = revision
    try {
      const loaded = await bridge.overlayStudioConfig()
      if (asked !== revision) return false
      apply(loaded)
      return true
    } catch (error) {
      if (asked !== revision) return false
      loadFailed = true
      for (const listener of failing) listener()
      throw error
    }
  }

  /** Whatever comes of an edit after its creator has left is nothing to the next one. */
  async function save(edit: Partial<OverlayStudioConfig>, creatorId = shell.status.current?.creatorId): Promise<void> {
    const isCurrent = () => shell.status.current?.creatorId === creatorId
    try {
      const saved = await bridge.saveOverlayStudio(edit, creatorId)
      if (isCurrent()) apply(saved)
    } catch (error) {
      if (config && isCurrent()) apply(config)
      throw error
    }
  }

  paintLastAccent(storage)
  return {
    get config() {
      return config
    },
    get configCreator() {
      return configCreator
    },
    get loadFailed() {
      return loadFailed
    },
    loadOverlayStudio,
    save: (edit) => save(edit),
    async chooseCreatorBrandImage(kind, status) {
      const creatorId = shell.status.current?.creatorId
      status.say(texts[kind].choosing)
      try {
        const picture = await bridge.chooseOverlayStudioAsset({ imageOnly: true, reserved: true })
        if (!picture) return status.say('No file selected.')
        await save(withBrandPicture(await bridge.overlayStudioConfig(), picture, kind), creatorId)
        status.say(texts[kind].saved, 'good')
      } catch (error) {
        status.say(friendlyBridgeError(error, 'The creator image could not be saved.'), 'bad')
      }
    },
    onApplied: (listener) => void listeners.push(listener),
    onLoadFailed: (listener) => void failing.push(listener),
  }
}
