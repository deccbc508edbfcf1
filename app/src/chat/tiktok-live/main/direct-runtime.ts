import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Host } from '../../../base/core/main/index.ts'
import { readerFolder } from './reader-page.ts'

export type ReaderRuntime = typeof import('./reader-runtime.ts')

/** Loads the reader, which needn't be there before TikTok is. */
export function directRuntime(host: Host): Promise<ReaderRuntime> {
  return import(pathToFileURL(join(readerFolder(host), 'session-adapter.mjs')).href)
}
