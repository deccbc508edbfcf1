import { join } from 'node:path'
import { makeTestEncoder } from '../packages/test-encoder/src/runtime.ts'
import { root } from './bundles.ts'

/**
 * The encoder for a run on this machine: the app's own works on Windows only, so elsewhere the system's FFmpeg takes its
 * place. Whoever sets QIV_TEST_ENCODER has chosen; an empty one leaves the app without.
 */
export async function encoderForThisMachine(): Promise<Record<string, string>> {
  if (process.platform === 'win32' || process.env.QIV_TEST_ENCODER !== undefined) return {}
  const folder = join(root, 'dist', 'test-encoder')
  return (await makeTestEncoder(folder)) ? { QIV_TEST_ENCODER: folder } : {}
}
