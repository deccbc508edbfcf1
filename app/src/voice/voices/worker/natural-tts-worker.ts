/*
 * Answers the parent process's voice requests one at a time, each under its own id, with loading
 * progress sent in between.
 */
import type { NaturalTtsWorkerReply, WorkerAnswer, WorkerRequest } from '../worker-messages.ts'
import { NaturalVoice } from './natural-voice.ts'

const { parentPort } = process
const reply = (message: NaturalTtsWorkerReply) => parentPort.postMessage(message)
const voice = new NaturalVoice((progress) => reply({ type: 'progress', progress }))

async function answer(request: WorkerRequest): Promise<WorkerAnswer> {
  const { id, type } = request
  try {
    if (type !== 'warm') return { id, ok: true, bytes: await voice.speak(request) }
    await voice.warm(request)
    return { id, ok: true }
  } catch (error) {
    return { id, ok: false, error: error instanceof Error ? error.message : 'Natural voice generation failed.' }
  }
}

let turn = Promise.resolve()
parentPort.on('message', ({ data }) => {
  // NaturalVoice expects callers to take turns. A failed request still gets an answer, so the
  // chain goes on to the next.
  turn = turn.then(async () => reply(await answer(data as WorkerRequest)))
})
