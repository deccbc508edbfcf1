import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { createInterface } from 'node:readline'
import { setTimeout as wait } from 'node:timers/promises'
import type { ControlAnswer, ShellControl } from './control-contract.ts'

/** How long an app may take to open its control socket. */
const PATIENCE = 15_000

export type ShellClient = {
  [Name in keyof ShellControl]: (
    ...input: Parameters<ShellControl[Name]>
  ) => Promise<Awaited<ReturnType<ShellControl[Name]>>>
} & { disconnect(): void }

async function reach(path: string): Promise<Socket> {
  for (const end = Date.now() + PATIENCE; ; await wait(20)) {
    const socket = connect(path)
    try {
      await once(socket, 'connect')
      return socket
    } catch (error) {
      if (Date.now() > end) throw error
    }
  }
}

/** Joins an app that was started with `QIV_SHELL_CONTROL` set to this path. */
export async function connectShell(path: string): Promise<ShellClient> {
  const socket = await reach(path)
  const waiting = new Map<number, (answer: ControlAnswer) => void>()
  let lastId = 0
  const settleAll = () => {
    for (const [id, settle] of waiting) settle({ id, error: 'The app has ended.' })
    waiting.clear()
  }
  socket.on('error', settleAll).on('close', settleAll)
  createInterface({ input: socket }).on('line', (line) => {
    const answer = JSON.parse(line) as ControlAnswer
    waiting.get(answer.id)?.(answer)
    waiting.delete(answer.id)
  })

  async function ask(name: string, input: unknown[]): Promise<unknown> {
    const id = ++lastId
    const answered = new Promise<ControlAnswer>((settle) => waiting.set(id, settle))
    socket.write(`${JSON.stringify({ id, name, input })}\n`)
    const { value, error } = await answered
    if (error !== undefined) throw new Error(error)
    return value
  }

  const disconnect = () => socket.destroy()
  return new Proxy({} as ShellClient, {
    get(_client, name: string) {
      if (name === 'disconnect') return disconnect
      // Whoever awaits the client itself asks for this.
      return name === 'then' ? undefined : (...input: unknown[]) => ask(name, input)
    },
  })
}
