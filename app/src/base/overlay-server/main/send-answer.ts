/*
 * Turns the answer of a route into an HTTP response, either from a body in memory or from a file
 * on disk. Both ways build their headers first, then compare the entity tag with the browser's and
 * stop at 304 when it matches. A file is opened once, and its size, its tag and its bytes all come
 * from that one handle, which is closed at the end. A missing file falls back to the in-memory way
 * with `notFound`.
 */
import { type FileHandle, open } from 'node:fs/promises'
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { notFound, type OverlayAnswer } from '../../core/main/index.ts'
import { byteRange } from '../byte-range.ts'
import { contentType } from '../content-type.ts'

/** Writes an answer that is at hand, with the headers that the request policy puts on every one. */
export function sendBody(
  request: IncomingMessage,
  response: ServerResponse,
  policy: OutgoingHttpHeaders,
  answer: OverlayAnswer,
): void {
  const { status = 200, type, body = '' } = answer
  const headers = headersOf(policy, answer)
  if (isUnchanged(request, headers)) return void sendBare(response, 304, headers)
  if (type) headers['content-type'] = type
  // Counted in bytes, since a text such as "é" is one character long and takes two bytes.
  headers['content-length'] = Buffer.byteLength(body)
  response.writeHead(status, headers).end(body)
}

/** Writes the file of an answer, or the part of it that the request wants. */
export async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  policy: OutgoingHttpHeaders,
  answer: OverlayAnswer,
  path: string,
): Promise<void> {
  const file = await openFile(path)
  if (!file) return sendBody(request, response, policy, notFound)
  const headers = { ...headersOf(policy, answer), 'content-type': answer.type ?? contentType(path) }
  // Closes the handle however the sending ends, also when the browser breaks off; the read stream
  // leaves that to this line with `autoClose: false`.
  return sendOpenFile(request, response, headers, file).finally(() => file.close())
}

function headersOf(policy: OutgoingHttpHeaders, answer: OverlayAnswer): OutgoingHttpHeaders {
  // Later entries win: a route may replace a policy header, but not `nosniff`.
  return { ...policy, ...answer.headers, 'x-content-type-options': 'nosniff' }
}

async function sendOpenFile(
  request: IncomingMessage,
  response: ServerResponse,
  headers: OutgoingHttpHeaders,
  file: FileHandle,
): Promise<void> {
  const { size, mtimeMs } = await file.stat()
  headers['accept-ranges'] = 'bytes'
  headers['cache-control'] ??= 'no-cache'
  // A route's own tag wins. Otherwise 1000 bytes changed at millisecond 36 give "rs-10", so a new
  // size or time makes a new tag.
  headers.etag ??= `"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`
  if (isUnchanged(request, headers)) return sendBare(response, 304, headers)

  const wanted = byteRange(rangeHeader(request, headers), size)
  if (wanted === 'unsatisfiable') return sendBare(response, 416, { ...headers, 'content-range': `bytes */${size}` })
  const { start, end } = wanted === 'whole' ? { start: 0, end: size - 1 } : wanted
  // Both ends count: 0 to 99 of 1000 bytes is a length of 100 and `bytes 0-99/1000`.
  headers['content-length'] = end - start + 1
  if (wanted !== 'whole') headers['content-range'] = `bytes ${start}-${end}/${size}`
  response.writeHead(wanted === 'whole' ? 200 : 206, headers)
  // An empty file has an `end` of -1 here, which no read stream accepts.
  if (request.method === 'HEAD' || size === 0) return void response.end()
  await pipeline(file.createReadStream({ start, end, autoClose: false }), response)
}

async function openFile(path: string): Promise<FileHandle | undefined> {
  const file = await open(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return undefined
    // The request handler sends an error's message to the page, and the system's own would name
    // the path.
    throw new Error('A file of this page could not be read.')
  })
  if (!file || (await file.stat()).isFile()) return file
  await file.close()
  return undefined
}

function isUnchanged(request: IncomingMessage, { etag }: OutgoingHttpHeaders): boolean {
  return etag !== undefined && request.headers['if-none-match'] === etag
}

/** A browser may only join parts of one and the same version of a file. */
function rangeHeader(request: IncomingMessage, { etag }: OutgoingHttpHeaders): string | undefined {
  // An older tag or a date drops the range, and the whole file goes out with 200.
  const holds = request.headers['if-range']
  return holds === undefined || holds === etag ? request.headers.range : undefined
}

function sendBare(response: ServerResponse, status: number, headers: OutgoingHttpHeaders): void {
  response.writeHead(status, headers).end()
}
