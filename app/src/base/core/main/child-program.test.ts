/*
 * Starts real Node processes, so that pipes, exit codes, signals and priorities are those of the
 * system. The tests share one `ChildPrograms`, whose `killAll` also ends whatever a test left
 * running.
 */
import { constants, getPriority, setPriority } from 'node:os'
import { expect, test } from 'vitest'
import { ChildPrograms } from './child-program.ts'

const programs = new ChildPrograms()
const node = (script: string) => [process.execPath, ['-e', script]] as const

test('carries bytes through all five pipes, and ends when it is asked to', async () => {
  // Pipe 3 is echoed to pipe 4, while the first words on pipe 0 end the program with code 7.
  const script = `
    const { Socket } = require('node:net')
    new Socket({ fd: 3 }).pipe(new Socket({ fd: 4 }))
    process.stdin.on('data', (words) => { console.log('heard ' + words); process.exit(7) })`
  const child = programs.start(...node(script), { pipes: ['reads', 'writes', 'closed', 'reads', 'writes'] })
  const [, output, , sound, stream] = child.pipes
  // 255 never occurs in UTF-8, so a pipe that decoded text would change these bytes.
  sound.write(Buffer.from([0, 255, 10]))
  expect(await stream.take(1).toArray()).toEqual([Buffer.from([0, 255, 10])])
  // Reading begins before the program is asked to end, so its output is already being drained.
  const written = output.setEncoding('utf8').toArray()
  expect(await child.end({ words: 'q\n', patience: 20_000 })).toBe('finished')
  expect(await child.exited).toEqual({ code: 7 })
  // One line break comes from the words sent, the other from `console.log`.
  expect((await written).join('')).toBe('heard q\n\n')
})

test('one that hears nothing is killed, also with the app, and writing to it then hurts nobody', async () => {
  // "up" is printed last: whoever has read it knows that the SIGTERM handler is in place.
  const deaf = `process.on('SIGTERM', () => {}); setInterval(() => {}, 1000); console.log('up')`
  const start = async () => {
    const child = programs.start(...node(deaf), { pipes: ['reads', 'writes'] })
    await child.pipes[1].take(1).toArray()
    return child
  }
  const [asked, left] = [await start(), await start()]
  expect(await asked.end({ words: 'q\n', patience: 10 })).toBe('killed')
  programs.killAll()
  expect(await left.exited).toEqual({ code: undefined })
  // Resolves whether or not the write fails. Without the constructor's `error` listener on each
  // pipe, a failing one would bring down the test process.
  await new Promise((written) => left.pipes[0].write('late', written))
})

/** What an urgent program may come to here: hardly any system but Windows lets everybody hurry. */
function urgency(): number {
  const usual = getPriority()
  try {
    // Tries it on the test process itself; `finally` restores the usual priority even after a
    // `return`.
    setPriority(constants.priority.PRIORITY_ABOVE_NORMAL)
    return constants.priority.PRIORITY_ABOVE_NORMAL
  } catch {
    return usual
  } finally {
    setPriority(usual)
  }
}

test('an urgent one gets its turn before the others, as far as the system allows it, and a patient one after them', async () => {
  const [usual, urgent] = [false, true].map((urgent) =>
    programs.start(...node('setInterval(() => {}, 1000)'), { pipes: ['closed'], urgent }),
  )
  expect([usual, urgent].map((child) => getPriority(child!.pid!))).toEqual([getPriority(), urgency()])
  const patient = await programs.run(...node('console.log(os.getPriority())'), { limit: 10_000, patient: true })
  // A higher number means a later turn.
  expect(Number(patient)).toBeGreaterThan(getPriority())
  programs.killAll()
})

test('a program that is missing says so in place of running', async () => {
  const child = programs.start('/nowhere/program', [], { pipes: ['reads'] })
  expect(await child.closed).toMatchObject({ code: undefined, fault: { code: 'ENOENT' } })
  // No process exists to kill, but `exited` has already settled with the fault, so this doesn't
  // wait for the kill limit.
  expect(await child.end()).toBe('killed')
  await expect(programs.run('/nowhere/program', [], { limit: 1000 })).rejects.toMatchObject({ code: 'ENOENT' })
})

test('a run that takes too long is cut off', async () => {
  const endless = programs.run(...node('setInterval(() => {}, 1000)'), { limit: 50 })
  await expect(endless).rejects.toMatchObject({ killed: true })
})
