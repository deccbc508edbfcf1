/*
 * Checks that `inTurn` keeps the order asked for, and that a failure reaches only its own caller.
 */
import { expect, test } from 'vitest'
import { inTurn } from './in-turn.ts'
import { wait } from './wait.ts'

test('begins each piece of work when the one before has ended, however it ended', async () => {
  const next = inTurn()
  const said: string[] = []
  const slow = next(async () => {
    await wait(1)
    said.push('slow')
    throw new Error('The disk is full.')
  })
  const quick = next(async () => said.push('quick'))
  await expect(slow).rejects.toThrow('The disk is full.')
  // `push` answers the new length, so 2 shows that "slow" was already in the list.
  expect(await quick).toBe(2)
  expect(said).toEqual(['slow', 'quick'])
})
