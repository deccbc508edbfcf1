/** Runs first in a utility process and gives its script `process.parentPort`, as the real shell does. */
const { EventEmitter } = process.getBuiltinModule('node:events')

class ParentPort extends EventEmitter {
  postMessage(message: unknown): void {
    process.send?.(message)
  }
}

const port = new ParentPort()
// Node.js keeps what came before the first listener, so ours waits for the script's.
port.once('newListener', () => {
  process.on('message', (data) => port.emit('message', { data, ports: [] }))
})
Object.assign(process, { parentPort: port })
