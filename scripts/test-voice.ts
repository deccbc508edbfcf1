import { join } from 'node:path'
import { root } from './bundles.ts'

const PATIENCE = 3000

/** The setting that lets espeak-ng speak in place of the natural voice. Installed apps ignore it. */
export const testVoice = { QIV_TEST_VOICE: join(root, 'dist', 'espeak-ng.js') }

/** Whether the natural voice's model can be fetched from here. */
async function modelInReach(): Promise<boolean> {
  const { env } = await import('@huggingface/transformers')
  const answer = fetch(env.remoteHost, { method: 'HEAD', signal: AbortSignal.timeout(PATIENCE) })
  return answer.then(
    () => true,
    () => false,
  )
}

/** The voice for a run on this machine. Whoever sets QIV_TEST_VOICE has chosen; an empty one insists on the real voice. */
export async function voiceForThisMachine(): Promise<Record<string, string>> {
  if (process.env.QIV_TEST_VOICE !== undefined || (await modelInReach())) return {}
  console.log("The natural voice's model can't be fetched here, so espeak-ng speaks in its place.")
  return testVoice
}
