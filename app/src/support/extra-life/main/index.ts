/*
 * Brings packaged clips into a creator's own media and serves them for previews. A request is
 * checked for creator, clip and purpose, then turned into a record whose id follows from these.
 * `importExtraLifeClip` copies the file with the help of one of two libraries, for alerts or for
 * projects, which say where it goes and how it is written down. Community moments start here as
 * well, with the same projects.
 */
import { join } from 'node:path'
import { inTurn } from '../../../base/core/in-turn.ts'
import { type Core, notFound } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { type OverlayProjectStore, withStudioAsset } from '../../../stream/overlay-projects/main/index.ts'
import {
  normalizeOverlayStudioAsset,
  type OverlayStudioAsset,
} from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import type { LocalAlertAsset } from '../../alerts/local-alert-config.ts'
import type { Alerts } from '../../alerts/main/index.ts'
import { type ClipImport, extraLifeBridge } from '../bridge.ts'
import { EXTRA_LIFE_CLIPS, type ExtraLifeClip, extraLifeClip } from '../extra-life-media.ts'
import { type CommunityMomentOptions, startCommunityMoments } from './community-moment.ts'
import { type ClipLibrary, type ClipRecord, clipRecord, importExtraLifeClip } from './import-clip.ts'

const texts = {
  notConnected: 'Connect this creator before adding Extra Life media.',
  notOffered: 'Choose an Extra Life media preset.',
  otherMedia: 'This preset conflicts with existing media.',
} as const

/**
 * What a kind may be added for. 'break-1' fits both purposes, while 'donation-5' for 'studio' is
 * refused. The values are `unknown` so that an unchecked purpose can be looked up.
 */
const purposes: Readonly<Record<ExtraLifeClip['kind'], readonly unknown[]>> = {
  donation: ['alert'],
  break: ['alert', 'studio'],
  banner: ['studio'],
}

export interface ExtraLifeOptions extends CommunityMomentOptions {
  projects: OverlayProjectStore
  alerts: Pick<Alerts, 'store'>
}

/** What the creator has under the clip's id already. */
function knownClip<Asset extends LocalAlertAsset | OverlayStudioAsset>(assets: readonly Asset[], clip: ClipRecord) {
  const known = assets.find(({ id }) => id === clip.id)
  // An entry without a media id is judged by its file name alone. Where nothing has the id, the
  // answer is undefined and the caller adds the clip.
  const isOther = known && 'extraLifeMediaId' in known && known.extraLifeMediaId !== clip.extraLifeMediaId
  if (isOther || (known && known.fileName !== clip.fileName)) throw new Error(texts.otherMedia)
  return known
}

/** The look of a marathon for children's hospitals: its clips in the creator's own media, and its moments. */
export function startExtraLife(core: Core, { projects, alerts, ...more }: ExtraLifeOptions): void {
  startCommunityMoments(core, { projects, ...more })
  /** Two that ask for the same clip would find each other's half copies. */
  const oneByOne = inTurn()
  const packageFolder = join(core.host.folders.app, 'assets', 'extra-life-media')

  function alertLibrary(clip: ClipRecord): ClipLibrary<LocalAlertAsset> {
    const { store } = alerts
    return {
      media: store.media,
      folder: store.folders().assets,
      async record() {
        // Looks at the config being changed, not at one read earlier. A known clip leaves it as it
        // is, so adding twice makes one entry.
        const { assets } = await store.change((config) =>
          knownClip(config.assets, clip) ? config : store.withAsset(config, clip),
        )
        return assets.find(({ id }) => id === clip.id)!
      },
    }
  }

  function studioLibrary(clip: ClipRecord): ClipLibrary<OverlayStudioAsset> {
    // No waiting lies between the request's own scope and this one, so both are the same
    // creator's.
    const scope = core.account.scope()
    // Hidden at first: `withClipShown` makes it visible once it is put on a format.
    const asset = normalizeOverlayStudioAsset({
      ...clip,
      widthPercent: 64,
      visible: false,
      suggestedAccentColor: '#ffcc06',
    })!
    return {
      media: projects.media,
      folder: projects.folder().assets,
      async record() {
        const { assets } = await projects.update(scope, (config) =>
          knownClip(config.assets, clip) ? config : withStudioAsset(config, asset, true),
        )
        // Either known before or added just now. A known entry comes back as it was saved, not as
        // the new record.
        return assets.find(({ id }) => id === clip.id)!
      },
    }
  }

  async function importMedia(input: ClipImport): Promise<LocalAlertAsset | OverlayStudioAsset> {
    const { id, purpose, creatorId } = record(input)
    const scope = core.account.scopeOf(creatorId, texts.notConnected)
    const clip = extraLifeClip(id)
    // Past this line the purpose is one of the kind's own, which the cast below relies on.
    if (!clip || !purposes[clip.kind].includes(purpose)) throw new Error(texts.notOffered)
    const asset = clipRecord(clip, scope.creatorId, purpose as ClipImport['purpose'])
    const copy = { packageFolder, clip, fileName: asset.fileName, scope }
    return purpose === 'alert'
      ? importExtraLifeClip<LocalAlertAsset>(copy, alertLibrary(asset))
      : importExtraLifeClip<OverlayStudioAsset>(copy, studioLibrary(asset))
  }
  // The rest of the path is looked up as an id, and the file name comes from the table:
  // '../secret' finds no clip and gets `notFound`.
  core.server.get(EXTRA_LIFE_CLIPS, ({ rest }) => {
    const clip = extraLifeClip(rest)
    return clip ? { file: join(packageFolder, clip.fileName), type: clip.mimeType } : notFound
  })
  // One queue serves all imports, so different clips wait for each other too.
  core.bridge.handle(extraLifeBridge.importExtraLifeMedia, (input) => oneByOne(() => importMedia(input)))
}
