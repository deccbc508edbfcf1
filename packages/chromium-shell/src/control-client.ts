/*
 * Turns method calls into lines of JSON on a socket, and the answering lines back into promises.
 * Each call has a number that its answer repeats, so several can be under way and be answered in
 * any order.
 */
import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { createInterface } from 'node:readline'
import type { ControlAnswer, ShellControl } from './control-contract.ts'
import { untilWorks } from './until-works.ts'

export type ShellClient = {
  [Name in keyof ShellControl]: (
    ...input: Parameters<ShellControl[Name]>
  ) => Promise<Awaited<ReturnType<ShellControl[Name]>>>
} & { disconnect(): void }

async function reach(path: string): Promise<Socket> {
  const socket = connect(path)
  // Rejects if the socket reports an error first, so a failed attempt does not hang.
  await once(socket, 'connect')
  return socket
}

/** Joins an app that was started with `QIV_SHELL_CONTROL` set to this path. */
export async function connectShell(path: string): Promise<ShellClient> {
  const socket = await untilWorks("The app's control socket", () => reach(path))
  const waiting = new Map<number, (answer: ControlAnswer) => void>()
  let lastId = 0
  const settleAll = () => {
    for (const [id, settle] of waiting) settle({ id, error: 'The app has ended.' })
    waiting.clear()
  }
  // A socket that fails also closes, so this runs twice; the second time nobody is waiting.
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
  // Reading a property such as windows gives a function that sends that name, so new entries in
  // ShellControl need no change here.
  return new Proxy({} as ShellClient, {
    get(_client, name: string) {
      if (name === 'disconnect') return disconnect
      // Whoever awaits the client itself asks for this.
      return name === 'then' ? undefined : (...input: unknown[]) => ask(name, input)
    },
  })
}
