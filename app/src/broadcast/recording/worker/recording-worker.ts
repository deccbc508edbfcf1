/*
 * Connects the recording loop to the parent process: incoming messages go to `hear`, and answers
 * go back through the port.
 */
import { RecordingWorkerLoop } from './message-loop.ts'

const { parentPort } = process

const loop = new RecordingWorkerLoop({
  send: (message) => parentPort.postMessage(message),
  // Its last answer must still get out.
  leave: () => void setTimeout(() => process.exit(), 100),
})

parentPort.on('message', ({ data }) => void loop.hear(data))
// `finally` ends the process even when stopping fails.
process.once('SIGTERM', () => void loop.stop().finally(() => process.exit()))
