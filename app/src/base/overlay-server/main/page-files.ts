import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { notFound, type OverlayAnswer, type OverlayRouter } from '../../core/main/index.ts'
import { contentType } from '../content-type.ts'
import { PAGE_FILES } from '../page-data.ts'

const PAGE_FILE = /^[a-z0-9-]+\.(js|css|woff2)$/

/**
 * Serves what the build made for the pages. Each file is read once; a browser that holds it already hears, by the hash
 * of its content, that its copy still holds.
 */
export function servePageFiles(router: OverlayRouter, folder: string): void {
  const kept = new Map<string, OverlayAnswer>()

  async function read(name: string): Promise<OverlayAnswer> {
    // A page whose script brings no styles has no style sheet.
    const body = await readFile(join(folder, name)).catch(() => (name.endsWith('.css') ? '' : undefined))
    if (body === undefined) return notFound
    const etag = `"${createHash('sha256').update(body).digest('base64url')}"`
    const answer = { type: contentType(name), headers: { 'cache-control': 'no-cache', etag }, body }
    if (body) kept.set(name, answer)
    return answer
  }

  router.get(PAGE_FILES, ({ rest }) => (PAGE_FILE.test(rest) ? (kept.get(rest) ?? read(rest)) : notFound))
}
