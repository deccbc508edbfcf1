import type { Stats } from 'node:fs'
import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { sha256File } from '../../../base/core/main/index.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import { type DesignComponent, LOCAL_DESIGN_COMPONENT } from '../design-component.ts'

export const componentUnavailable =
  'The reviewed local design component is unavailable. Manual editing remains available.'

/** Written by the setup program once the component has passed its checks. */
export interface DesignComponentApproval {
  version: 1
  enabled: true
  hostSha256: string
  /** The commit at which the host program's source was reviewed. */
  nativeReview: string
}

export function refuseComponent(): never {
  throw new Error(componentUnavailable)
}

/** SHA-256 of a plain file, which must have the expected size. A link never counts as one. */
export async function hash(path: string, bytes?: number, signal?: AbortSignal): Promise<string> {
  const found = await lstat(path)
  if (!found.isFile() || (bytes !== undefined && found.size !== bytes)) refuseComponent()
  return sha256File(path, signal)
}

/** What can't be looked at counts as there. */
export async function mayExist(path: string): Promise<boolean> {
  try {
    await lstat(path)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ENOENT'
  }
}

export function isSha256(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
}

export function isApproval(value: unknown): value is DesignComponentApproval {
  if (!isRecord(value)) return false
  const { version, enabled, hostSha256, nativeReview } = value
  const reviewed = typeof nativeReview === 'string' && /^[0-9a-f]{40}$/.test(nativeReview)
  return version === 1 && enabled === true && isSha256(hostSha256) && reviewed
}

export interface VerifiedComponent {
  runtime: string
  model: string
}

/** Looks at every byte, before each run: nothing that was changed since the last one is ever started. */
export async function verifyCompletionComponent(
  root: string,
  host: string,
  approval: unknown,
  signal?: AbortSignal,
  { files, model }: Pick<DesignComponent, 'files' | 'model'> = LOCAL_DESIGN_COMPONENT,
): Promise<VerifiedComponent> {
  if (!isApproval(approval) || (await hash(host, undefined, signal)) !== approval.hostSha256) refuseComponent()
  const runtime = join(root, 'runtime')
  const folders: Stats[] = await Promise.all([root, runtime].map((folder) => lstat(folder)))
  const names = (await readdir(runtime)).sort()
  const expected = files.map(({ path }) => path).sort()
  const complete = names.length === expected.length && names.every((name, at) => name === expected[at])
  if (!complete || folders.some((folder) => folder.isSymbolicLink())) refuseComponent()
  const pinned = [
    ...files.map((file) => ({ ...file, path: join(runtime, file.path) })),
    { ...model, path: join(root, model.name) },
  ]
  for (const { path, bytes, sha256 } of pinned) if ((await hash(path, bytes, signal)) !== sha256) refuseComponent()
  return { runtime, model: join(root, model.name) }
}
