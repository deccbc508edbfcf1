/*
 * Brings a creator's own sounds and visuals into the alert folder, and later tells which of them
 * can be played. A choice goes through the dialog, the checks of the file, a search for the same
 * file among those kept, and then the copy with its entry in the configuration. After the waits on
 * the way it checks again that the file is still wanted, because the creator may have changed
 * meanwhile.
 */
import { randomUUID } from 'node:crypto'
import { constants } from 'node:fs'
import { access, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type Core, headOf, sha256File } from '../../../base/core/main/index.ts'
import { checkPictureSize, PICTURE_HEAD_BYTES } from '../../../stream/overlay-projects/picture-size.ts'
import { assetMime, extensionOf, MEDIA_HEAD_BYTES, mediaFamilyOf } from '../alert-media-kinds.ts'
import type { LocalAlertAsset } from '../local-alert-config.ts'
import type { AlertMedia } from '../played-alert.ts'
import { type LocalAlertStore, reopenAlerts } from './local-alert-store.ts'

const MEGABYTE = 1024 * 1024
const unsupported = 'Choose a supported alert media file.'

/**
 * The title, filter and extensions shape the dialog; the extensions and the limit are checked
 * again on the file that comes back.
 */
interface Picker {
  title: string
  filter: string
  extensions: string[]
  largest: number
  tooLarge: string
}

const alertMedia = {
  largest: 50 * MEGABYTE,
  tooLarge: 'Choose alert media smaller than 50 MB. Short clips work best.',
}
const sceneMedia = { largest: 256 * MEGABYTE, tooLarge: 'Choose scene media smaller than 256 MB.' }
const sounds = { filter: 'Alert sounds', extensions: ['mp3', 'wav', 'ogg'] }
const videos = ['mp4', 'webm']

const pickers: Record<'alert' | 'scene', Record<LocalAlertAsset['kind'], Picker>> = {
  alert: {
    sound: { ...alertMedia, ...sounds, title: 'Choose an alert sound' },
    visual: {
      ...alertMedia,
      title: 'Choose an alert image, GIF, or video',
      filter: 'Alert visuals',
      extensions: ['gif', 'png', 'jpg', 'jpeg', 'webp', ...videos],
    },
  },
  scene: {
    sound: { ...sceneMedia, ...sounds, title: 'Choose scene audio' },
    visual: { ...sceneMedia, title: 'Choose scene video', filter: 'Alert visuals', extensions: videos },
  },
}

export interface MediaChoice {
  kind: LocalAlertAsset['kind']
  /** Scenes take longer media, and no pictures. */
  purpose?: 'alert' | 'scene'
  /** Throws when the file is no longer wanted, since the creator changed or left the page. */
  check?: () => void
}

/**
 * Copies a file that the creator chooses into their alert media. Answers nothing when they chose none.
 */
export async function chooseLocalAlertAsset(
  core: Core,
  store: LocalAlertStore,
  { kind, purpose = 'alert', check = sameCreator(core) }: MediaChoice,
): Promise<LocalAlertAsset | undefined> {
  const picker = pickers[purpose][kind]
  // Once before the dialog, so that none opens for a page that was left, and once after it, as it
  // can stay open for long.
  check()
  const chosen = await core.chooseFile(picker.title, { name: picker.filter, extensions: picker.extensions })
  check()
  if (!chosen) return undefined
  await mustFit(chosen, picker)
  const known = await knownFile(store, chosen, kind)
  check()
  if (known) return known

  // The file is named after a new id and not after the creator's file, so two different files
  // called "cheer.mp3" can lie side by side. The ending is kept, since the type is derived from
  // it.
  const id = randomUUID()
  const extension = extensionOf(chosen)
  const asset = { id, kind, name: basename(chosen), fileName: id + extension, mimeType: assetMime(extension) }
  // The entry is made in a callback of `add`, so that a copy whose listing fails can be removed
  // again. `change` hands over the configuration to alter; using the one that `knownFile` read
  // would lose a rule saved since then.
  await store.media.add(core.account.creatorId, chosen, asset.fileName, () => {
    check()
    return store.change((config) => {
      check()
      return store.withAsset(config, asset)
    })
  })
  // The asset is listed by now; throwing here only keeps the answer from whoever no longer wants
  // it.
  check()
  return asset
}

/** The same file again, which needn't lie on the disk twice. */
async function knownFile(
  store: LocalAlertStore,
  chosen: string,
  kind: LocalAlertAsset['kind'],
): Promise<LocalAlertAsset | undefined> {
  const { assets } = await store.loadLocalAlertConfig()
  const folder = store.folders().assets
  // Name and kind are compared first, because hashing means reading whole files, up to 256 MB for
  // a scene.
  const alike = assets.filter((asset) => asset.kind === kind && asset.name === basename(chosen))
  if (alike.length === 0) return undefined
  const content = await sha256File(chosen)
  for (const asset of alike) {
    // A kept file that can't be read counts as different, so the chosen one is copied afresh
    // instead of pointing to a missing file.
    const kept = await sha256File(join(folder, asset.fileName)).catch(() => '')
    if (kept === content) return asset
  }
  return undefined
}

/**
 * Remembers the creator at the moment of the call and compares at each later check. As a default
 * parameter it is called before the dialog opens.
 */
function sameCreator({ account }: Core): () => void {
  const { creatorId } = account
  return () => {
    if (account.creatorId !== creatorId) throw new Error(reopenAlerts)
  }
}

/** A dialog's filter can be bypassed, and a name says little about a file. */
async function mustFit(path: string, { extensions, largest, tooLarge }: Picker): Promise<void> {
  const extension = extensionOf(path)
  // `extensionOf` keeps the dot and the lists have none.
  if (!extensions.includes(extension.slice(1))) throw new Error(unsupported)
  const { size } = await stat(path)
  if (size > largest) throw new Error(tooLarge)
  // One reading serves both checks: the first bytes tell the family, the longer head the picture's
  // size.
  const head = await headOf(path, PICTURE_HEAD_BYTES)
  const family = mediaFamilyOf(head.subarray(0, MEDIA_HEAD_BYTES))
  // The content must agree with the ending: "cheer.mp3" stands for `audio/mpeg`, so a picture of
  // that name is refused, and so is a file of no known family.
  if (!family || !assetMime(extension).startsWith(family)) throw new Error(unsupported)
  checkPictureSize(head)
}

/**
 * Answers false instead of throwing, so a file that has vanished costs the alert only that file.
 */
function canOpen(path: string): Promise<boolean> {
  return access(path, constants.R_OK).then(
    () => true,
    () => false,
  )
}

/** Those of the chosen files that a browser source could play now. */
export async function availableMedia(
  assets: readonly LocalAlertAsset[],
  assetFolder: string,
  chosen: Record<'sound' | 'visual', string | undefined>,
): Promise<Pick<AlertMedia, 'sound' | 'visual'>> {
  // An id that is missing or unknown and a file that can't be opened end alike, in `undefined`.
  async function find(chosenId: string | undefined): Promise<LocalAlertAsset | undefined> {
    const asset = assets.find(({ id }) => id === chosenId)
    return asset && (await canOpen(join(assetFolder, asset.fileName))) ? asset : undefined
  }
  const [sound, visual] = await Promise.all([find(chosen.sound), find(chosen.visual)])
  return { sound, visual }
}
