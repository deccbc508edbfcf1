import { toWire } from '../wire.ts'
import { type Letter, PORTS } from './letter.ts'

/** The page's halves of the message ports that lead to the main process. */
export interface PagePorts {
  /** A port whose other end the main process has given away under this name. */
  open(name: string): MessagePort
  /** Gives a port of the page to the main process; answers its name. */
  give(port: MessagePort): string
  take(letter: Letter): void
}

export function openPorts(toMain: (text: string) => void): PagePorts {
  const ports = new Map<string, MessagePort>()
  let given = 0

  function join(name: string, port: MessagePort): void {
    ports.set(name, port)
    port.onmessage = ({ data }) => toMain(toWire({ box: PORTS, channel: name, input: [data] }))
    port.addEventListener('close', () => {
      if (ports.delete(name)) toMain(toWire({ box: PORTS, channel: name, input: [] }))
    })
  }

  return {
    open(name) {
      const { port1, port2 } = new MessageChannel()
      join(name, port1)
      return port2
    },
    give(port) {
      const name = `page ${++given}`
      join(name, port)
      return name
    },
    take({ channel, input }) {
      const port = ports.get(channel)
      if (input.length > 0) return port?.postMessage(input[0])
      ports.delete(channel)
      port?.close()
    },
  }
}
