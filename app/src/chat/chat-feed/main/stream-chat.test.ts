import { expect, test } from 'vitest'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { startChatWidget } from './index.ts'

test('what the app posts in the creator’s name brings no blocked name onto the stream', () => {
  const lines = [
    { id: '1', message: 'Bad wins a mug!', automatic: true },
    { id: '2', message: 'Ada wins a mug!', automatic: true },
    { id: '3', message: 'Bad luck!' },
  ].map((line) => ({ ...line, platform: 'twitch', authorName: 'Robin', roles: ['broadcaster'] }))
  let told = (): unknown => undefined
  startChatWidget(
    { provideLive: (_name: string, read: typeof told) => (told = read) } as never,
    { recentLines: () => lines as unknown as TavrinChatMessage[], forgetLines() {} },
    { isSwitchedOff: () => false, changing: { add() {} } } as never,
    { name: (said: string) => said.replace(/^Bad/, 'A viewer') } as never,
  )
  expect(told()).toMatchObject([{ id: '2' }, { id: '3' }])
})
