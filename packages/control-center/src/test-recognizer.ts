import { createInterface } from 'node:readline'
import { HEARD } from './hand/microphone.ts'

/**
 * Stands in for Windows' speech recognizer and speaks its line protocol. It hears what somebody types on the control
 * center's page `/hand`, under "Say something to the assistant".
 */

const answer = (word: string, text: string) => console.log(`${word}:${Buffer.from(text).toString('base64')}`)

console.log('READY')
for await (const line of createInterface({ input: process.stdin })) {
  if (line !== 'LISTEN' && line !== 'CONVERSE') continue
  try {
    const response = await fetch(`${process.env.QIV_API_BASE}${HEARD}`)
    const { words } = (await response.json()) as { words: string }
    answer('TEXT', words)
  } catch {
    answer('ERROR', 'The control center on this computer does not answer.')
  }
}
