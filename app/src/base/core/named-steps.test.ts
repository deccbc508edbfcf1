/*
 * Adds tasks out of order, one of them throwing, to check that `run` keeps the constructor's
 * order.
 */
import { expect, test } from 'vitest'
import { NamedSteps } from './named-steps.ts'
import { wait } from './wait.ts'

test('runs the parts in the written order, each after the one before, and names what failed', async () => {
  const steps = new NamedSteps<'timer' | 'report' | 'voice', string>(['timer', 'report', 'voice'])
  const done: string[] = []
  const failure = new Error('The timer is stuck.')
  steps.add('report', async (creator) => {
    // Gives way before recording: if `run` didn't await each task, "advertisers" would land ahead
    // of "report of nina".
    await wait(0)
    done.push(`report of ${creator}`)
  })
  steps.add('timer', () => {
    done.push('timer')
    throw failure
  })
  steps.add('report', () => done.push('advertisers'))
  expect(await steps.run('nina')).toEqual([failure])
  expect(done).toEqual(['timer', 'report of nina', 'advertisers'])
})
