import { expect, test } from 'vitest'
import { type ChatReaderHealth, quietStatus } from '../../base/core/status.ts'
import { whyNobodyCanJoin } from './chats-being-read.ts'

const health = (fields: Partial<ChatReaderHealth>) => ({ detail: '', lastMessageAt: '', ...fields }) as ChatReaderHealth

test.each([
  ['no session runs', undefined, /^Nobody can take part: no chat is being read\.$/],
  ['a chat is read', health({ state: 'receiving' }), /^$/],
  ['its reader starts', health({ state: 'connecting' }), /^$/],
  ['its reader rests', health({ state: 'off', detail: 'Twitch answers again at nine.' }), /at nine\.$/],
  [
    'only the creator can let it in',
    health({ state: 'unavailable', detail: 'Sign in again.' }),
    /part\. Sign in again\.$/,
  ],
] as const)('whoever opens a vote learns whether anybody can take part: %s', (_, twitch, why) => {
  const platforms = twitch ? (['twitch'] as const) : []
  const readerHealth = twitch ? { twitch } : {}
  const status = { ...quietStatus(), activePlatforms: [...platforms], wantedPlatforms: [...platforms], readerHealth }
  expect(whyNobodyCanJoin(status)).toMatch(why)
  if (twitch)
    expect(whyNobodyCanJoin({ ...status, tavrinProfile: { chatReaderEnabled: false } })).toContain('Chat access')
})
