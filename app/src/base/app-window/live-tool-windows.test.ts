import { expect, test } from 'vitest'
import { isLiveToolWindowRequest } from './live-tool-windows.ts'

test.each([
  ['about:blank', 'qiv-tool-queue', true],
  ['about:blank', 'qiv-tool-subathon', true],
  ['about:blank', 'qiv-tool-poll', true],
  ['about:blank', 'qiv-tool-giveaway', true],
  ['https://control.example', 'qiv-tool-poll', false],
  ['javascript:alert(1)', 'qiv-tool-poll', false],
  ['file:///opt/tavrin/other.html', 'qiv-tool-poll', false],
  ['about:blank#script', 'qiv-tool-poll', false],
  ['data:text/html,hello', 'qiv-tool-poll', false],
  ['about:blank', '', false],
  ['about:blank', 'qiv-tool-admin', false],
  ['about:blank', 'qiv-tool-queue/extra', false],
  ['about:blank', 'qiv-tool-poll\n', false],
  ['about:blank', 'other', false],
])('%j named %j: %s', (address, name, allowed) => {
  expect(isLiveToolWindowRequest(address, name)).toBe(allowed)
})
