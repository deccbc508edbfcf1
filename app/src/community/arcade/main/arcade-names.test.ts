import { expect, test } from 'vitest'
import { startArcade } from './index.ts'

test('games bring no blocked name onto the stream', () => {
  const fields: Record<string, (answer: object) => unknown> = {}
  const onStream = { provideGate() {}, provideField: (name: string, read: () => unknown) => (fields[name] = read) }
  startArcade({
    modules: { moduleOutputAllowed: () => true, moduleEnabledLocal: () => true },
    alerts: { onStream } as never,
    words: { name: (said: string) => said.replace(/^Bad\b.*/, 'A viewer') } as never,
  })
  const answer = {
    standings: { rows: [{ viewer: 'Bad' }, { viewer: 'Ada' }] },
    pointGameNotices: ['Bad', 'Ada'].map((name) => ({ id: name, message: `${name} can drop again in 3 minutes.` })),
  }
  expect(fields.standings!(answer)).toEqual({ rows: [{ viewer: 'A viewer' }, { viewer: 'Ada' }] })
  expect(fields.pointGameNotices!(answer)).toEqual([answer.pointGameNotices[1]])
})
