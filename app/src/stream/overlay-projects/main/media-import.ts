import { randomUUID } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type AccountScope, type Core, headOf } from '../../../base/core/main/index.ts'
import { colour } from '../../../base/core/normalize.ts'
import type { ChooseAsset } from '../bridge.ts'
import { mediaKind } from '../media-kind.ts'
import { addMediaToOverlayFormats } from '../overlay-formats.ts'
import { layerOf, mediaTypes, normalizeOverlayStudioAsset, type OverlayStudioAsset } from '../overlay-studio-asset.ts'
import { MOST_ASSETS, type OverlayStudioConfig } from '../overlay-studio-config.ts'
import { checkPictureSize, PICTURE_HEAD_BYTES } from '../picture-size.ts'
import { defaultAccent } from '../suggested-accent.ts'
import accentScript from '../window/accent-of-picture.ts?script'
import type { OverlayProjectStore } from './overlay-project-store.ts'

/** A larger picture isn't worth the time that its colours take. */
const LARGEST_FOR_ACCENT = 12 * 1024 * 1024

const pictureExtensions = ['gif', 'png', 'jpg', 'jpeg', 'webp']
const anyMedia = {
  title: 'Choose an overlay image, GIF, MP4, or WebM video',
  filter: { name: 'Overlay images and videos', extensions: [...pictureExtensions, 'mp4', 'webm'] },
  refusal: 'Choose a GIF, PNG, JPG, WebP, MP4, or WebM file.',
}
const onlyPictures: typeof anyMedia = {
  title: 'Choose an overlay logo or image',
  filter: { name: 'Overlay images', extensions: pictureExtensions },
  refusal: 'Choose a GIF, PNG, JPG, or WebP image.',
}

/** The extension that fits what the file holds; refuses what browser sources can't show. */
async function acceptedKind(path: string, imageOnly: boolean): Promise<keyof typeof mediaTypes> {
  const head = await headOf(path, PICTURE_HEAD_BYTES)
  const kind = mediaKind(head)
  const video = kind !== undefined && mediaTypes[kind].startsWith('video/')
  if (!kind || (imageOnly && video)) throw new Error((imageOnly ? onlyPictures : anyMedia).refusal)
  checkPictureSize(head)
  return kind
}

/** The page decodes the picture: it reads every kind, and in a process that may do nothing else. */
async function suggestedAccentFromImage(core: Core, path: string, mimeType: string): Promise<string> {
  try {
    if ((await stat(path)).size > LARGEST_FOR_ACCENT) return defaultAccent
    const address = `data:${mimeType};base64,${await readFile(path, 'base64')}`
    const script = `(() => {\n${accentScript}\nreturn hosted.accentOfPicture(${JSON.stringify(address)})\n})()`
    return colour(await core.usableWindow()?.webContents.executeJavaScript(script), defaultAccent)
  } catch {
    // A picture without a colour of its own is still a fine picture.
    return defaultAccent
  }
}

/** The library with the new file. Unless it is reserved, it stands in the open project as well. */
export function withStudioAsset(
  config: OverlayStudioConfig,
  asset: OverlayStudioAsset,
  reserved: boolean,
): OverlayStudioConfig {
  if (config.assets.length >= MOST_ASSETS)
    throw new Error('Your media library is full. Delete pictures you no longer use.')
  const { activeScene } = config
  const placed = (scene: OverlayStudioConfig['scenes'][number]) =>
    scene.id === activeScene ? addMediaToOverlayFormats(scene, layerOf(asset)) : scene
  return {
    ...config,
    assets: [...config.assets, asset],
    scenes: reserved ? config.scenes : config.scenes.map(placed),
  }
}

export interface MediaImportOptions {
  core: Core
  projects: OverlayProjectStore
}

/** Copies a picture or video that the creator chooses into their library. Nothing when they choose none. */
export async function chooseOverlayStudioAsset(
  { core, projects }: MediaImportOptions,
  { imageOnly = false, reserved = false, showLandscape, showPortrait }: ChooseAsset,
  scope: AccountScope = core.account.scope(),
): Promise<OverlayStudioAsset | undefined> {
  const { title, filter } = imageOnly ? onlyPictures : anyMedia
  const chosen = await core.chooseFile(title, filter)
  if (!chosen) return undefined
  projects.check(scope)
  const kind = await acceptedKind(chosen, imageOnly)
  const id = randomUUID()
  const fileName = `${id}.${kind}`
  const mimeType = mediaTypes[kind]
  return projects.media.add(scope.creatorId, chosen, fileName, async () => {
    const copy = join(projects.folder(scope.creatorId).assets, fileName)
    const asset = normalizeOverlayStudioAsset({
      id,
      name: basename(chosen),
      fileName,
      mimeType,
      visible: !reserved,
      showLandscape: showLandscape !== false,
      showPortrait: showPortrait !== false,
      suggestedAccentColor: mimeType.startsWith('image/')
        ? await suggestedAccentFromImage(core, copy, mimeType)
        : defaultAccent,
    })!
    await projects.update(scope, (config) => withStudioAsset(config, asset, reserved))
    return asset
  })
}
