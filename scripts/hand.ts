import { readFile } from 'node:fs/promises'
import { request } from 'node:https'
import type { LocalControlCenter } from './launch.ts'

/** Asks the control center's hand for something, as a person would on its page. */
export async function askHand(
  { origin, certificate }: Pick<LocalControlCenter, 'origin' | 'certificate'>,
  action: object,
): Promise<Record<string, unknown>> {
  const ca = await readFile(certificate)
  return new Promise((resolve, reject) => {
    const call = request(`${origin}/hand`, { method: 'POST', ca, headers: { 'content-type': 'application/json' } })
    call.on('error', reject)
    call.on('response', async (response) => {
      const chunks: Buffer[] = []
      for await (const chunk of response) chunks.push(chunk as Buffer)
      const answer = JSON.parse(Buffer.concat(chunks).toString()) as Record<string, unknown>
      if (response.statusCode === 200) resolve(answer)
      else reject(new Error(String(answer.error)))
    })
    call.end(JSON.stringify(action))
  })
}
