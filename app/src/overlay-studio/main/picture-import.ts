import { randomUUID } from 'node:crypto'
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { Core } from '../../core/main/index.ts'
import { colour } from '../../core/normalize.ts'
import {
  type MimeType,
  mediaTypes,
  normalizeOverlayStudioAsset,
  type OverlayStudioAsset,
} from '../overlay-studio-asset.ts'
import { MOST_ASSETS } from '../overlay-studio-config.ts'
import { pictureKind } from '../picture-kind.ts'
import { defaultAccent } from '../suggested-accent.ts'
import accentScript from '../window/accent-of-picture.ts?script'
import type { OverlayProjectStore } from './overlay-project-store.ts'

const LARGEST_PICTURE = 25 * 1024 * 1024

const pictures = { name: 'Overlay images', extensions: ['gif', 'png', 'jpg', 'jpeg', 'webp'] }

async function readPicture(path: string) {
  if ((await stat(path)).size > LARGEST_PICTURE) throw new Error('Choose an image of at most 25 MB.')
  const bytes = await readFile(path)
  const extension = pictureKind(bytes)
  if (!extension) throw new Error('Choose a GIF, PNG, JPG, or WebP image.')
  return { bytes, extension, mimeType: mediaTypes[extension] }
}

/** The page decodes the picture: it reads every kind, and in a process that may do nothing else. */
async function suggestedAccentFromImage(core: Core, bytes: Buffer, mimeType: MimeType): Promise<string> {
  const address = `data:${mimeType};base64,${bytes.toString('base64')}`
  const script = `(() => {\n${accentScript}\nreturn hosted.accentOfPicture(${JSON.stringify(address)})\n})()`
  try {
    return colour(await core.usableWindow()?.webContents.executeJavaScript(script), defaultAccent)
  } catch {
    // A picture without a colour of its own is still a fine picture.
    return defaultAccent
  }
}

/** Copies a picture that the creator chooses into their assets, hidden and in no project. */
export async function importReservedPicture(
  core: Core,
  store: OverlayProjectStore,
): Promise<OverlayStudioAsset | undefined> {
  const scope = core.account.scope()
  const chosen = await core.chooseFile('Choose an overlay logo or image', pictures)
  if (!chosen) return undefined
  const { bytes, extension, mimeType } = await readPicture(chosen)
  const id = randomUUID()
  const asset = normalizeOverlayStudioAsset({
    id,
    name: basename(chosen),
    fileName: `${id}.${extension}`,
    mimeType,
    visible: false,
    suggestedAccentColor: await suggestedAccentFromImage(core, bytes, mimeType),
  })!
  const { assets: folder } = store.folder(scope.creatorId)
  const file = join(folder, asset.fileName)
  await mkdir(folder, { recursive: true })
  try {
    await writeFile(file, bytes, { flag: 'wx', mode: 0o600 })
    await store.update(scope, ({ assets }) => {
      if (assets.length >= MOST_ASSETS)
        throw new Error('Your media library is full. Delete pictures you no longer use.')
      return { assets: [...assets, asset] }
    })
  } catch (error) {
    await rm(file, { force: true })
    throw error
  }
  return asset
}
