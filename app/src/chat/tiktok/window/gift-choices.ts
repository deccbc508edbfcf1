import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { tiktokGiftsBridge } from '../bridge.ts'
import type { TikTokGiftCatalogEntry } from '../gift-pictures.ts'

type GiftsBridge = Pick<BridgeOf<typeof tiktokGiftsBridge>, 'tiktokGiftCatalog'>

/** The TikTok gifts of the creator who is shown, for every editor that keeps something for one of them. */
export interface GiftChoices {
  /** Empty until they were loaded, and again when another creator or channel is shown. */
  readonly gifts: readonly TikTokGiftCatalogEntry[]
  readonly loading: boolean
  /** `refresh` asks TikTok for its newest list first, which needs a LIVE that is being read. */
  load(refresh?: boolean): Promise<void>
  readonly changed: Listeners<void>
}

export function createGiftChoices(status: StatusView, bridge: GiftsBridge): GiftChoices {
  const changed = new Listeners<void>()
  let owner = ''
  /** An editor shows them, so they follow the creator. */
  let used = false
  let gifts: readonly TikTokGiftCatalogEntry[] = []
  let running: Promise<void> | undefined
  let wanted: 'nothing' | 'the list' | 'a new list' = 'nothing'

  async function read(): Promise<void> {
    while (wanted !== 'nothing') {
      const [asker, refresh] = [owner, wanted === 'a new list']
      wanted = 'nothing'
      const request = { creatorId: status.creator, refresh: true, force: true }
      try {
        const answer = await (refresh ? bridge.tiktokGiftCatalog(request) : bridge.tiktokGiftCatalog())
        if (asker === owner) gifts = answer
      } catch (error) {
        // What went wrong for a creator who is no longer shown is nobody's news.
        if (asker === owner) throw error
      }
      void changed.tell()
    }
  }

  status.draw(({ directTikTok }, { creator }) => {
    const shown = `${creator}|${directTikTok.handle}`
    if (shown === owner) return
    owner = shown
    gifts = []
    void changed.tell()
    if (used) choices.load().catch(() => {})
  })

  const choices: GiftChoices = {
    get gifts() {
      return gifts
    },
    get loading() {
      return running !== undefined
    },
    load(refresh = false) {
      used = true
      if (refresh || wanted === 'nothing') wanted = refresh ? 'a new list' : 'the list'
      // Everybody who asks in one moment is served by one request.
      running ??= Promise.resolve()
        .then(read)
        .finally(() => {
          running = undefined
          wanted = 'nothing'
          void changed.tell()
        })
      return running
    },
    changed,
  }
  return choices
}
