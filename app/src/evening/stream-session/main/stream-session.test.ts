/*
 * Runs the session host against fake readers and a fake core. Parts are added to the end, the
 * change is asked for over the bridge as the window would, and the answers show which sentences
 * come back.
 */
import { expect, test } from 'vitest'
import { createFakeReaders } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import { streamSessionBridge } from '../bridge.ts'
import { startStreamSession } from './index.ts'

test('runs the parts of a change for the creator in force, and answers what failed', async () => {
  const fake = await createFakeReaders()
  const session = startStreamSession(fake.core, fake.account, fake.readers)
  const done: string[] = []
  // Added first but run second: the order comes from the list of end steps, not from the order of
  // adding.
  session.atEnd('stream-report', () => done.push('report'))
  session.atEnd('subathon', (creator) => {
    done.push(`timer of ${creator}`)
    throw new Error('The timer could not be stopped.')
  })
  const change = (creator: string) => fake.core.ask(streamSessionBridge.changeStreamSession, 'end', creator)
  // Another creator is turned away before any part runs, which is why neither the list nor the
  // single heartbeat below shows a trace of this call.
  await expect(change('bo')).rejects.toThrow('Creator changed.')
  expect(await change('ada')).toEqual(['The timer could not be stopped.'])
  expect(done).toEqual(['timer of ada', 'report'])
  expect(fake.asked('/api/bridge/heartbeat')).toHaveLength(1)
})

test('a full disk is named once, however many parts of the end it keeps from saving', async () => {
  const fake = await createFakeReaders()
  const session = startStreamSession(fake.core, fake.account, fake.readers)
  for (const step of ['subathon', 'goals', 'sponsors'] as const) {
    session.atEnd(step, () => {
      // The three messages differ by path. They become one only because each is turned into its
      // friendly sentence before duplicates are dropped.
      throw Object.assign(new Error(`ENOSPC: no space left on device, write '/data/${step}'`), { code: 'ENOSPC' })
    })
  }
  const said = await fake.core.ask(streamSessionBridge.changeStreamSession, 'end', 'ada')
  expect(said).toEqual([expect.stringContaining('disk is full')])
})

test('a stream isn’t over while the assistant itself still broadcasts', async () => {
  const fake = await createFakeReaders()
  const session = startStreamSession(fake.core, fake.account, fake.readers)
  // Nothing of the assistant or the voice runs and no platform is live, so the broadcast alone
  // decides the answers below.
  session.hearActivity({ creatorId: 'ada', assistant: false, voice: false })
  let open = true
  // The function is asked anew with each check, so changing the variable is enough.
  session.provideBroadcast(() => open)
  expect(session.running({ live: 0 })).toBe(true)
  open = false
  expect(session.running({ live: 0 })).toBe(false)
})
