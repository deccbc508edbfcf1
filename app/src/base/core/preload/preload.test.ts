/*
 * Drives a pushed channel through a fake `ipcRenderer`, from values queued before anyone listens
 * to direct delivery and unsubscribing.
 */
import { expect, test, vi } from 'vitest'
import { push } from '../bridge-table.ts'
import { wait } from '../wait.ts'

const { channels } = vi.hoisted(() => ({ channels: new Map<string, (event: object, value: unknown) => void>() }))
vi.mock('electron', () => ({ ipcRenderer: { on: channels.set.bind(channels) } }))

test('what is told before the page listens reaches it in its order, once the page is done with what it does', async () => {
  const { bridgeMethods } = await import('./index.ts')
  const { onLine } = bridgeMethods({ onLine: push<string>('line') }) as {
    onLine(listener: (line: string) => void): () => void
  }
  const say = (line: string) => channels.get('line')!({}, line)
  const heard: string[] = []
  say('first')
  say('second')
  const stop = onLine((line) => heard.push(line))
  say('third')
  // Even "third" is queued, since listening only schedules the first delivery.
  expect(heard).toEqual([])
  await vi.waitFor(() => expect(heard).toEqual(['first', 'second', 'third']))
  // Lets the last timer find the queue empty and end queueing; otherwise "fourth" would still be
  // waiting when `stop` runs.
  await wait(0)
  say('fourth')
  stop()
  say('fifth')
  expect(heard).toEqual(['first', 'second', 'third', 'fourth'])
})
