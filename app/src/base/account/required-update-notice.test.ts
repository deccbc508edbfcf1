/*
 * Checks which text a failure yields. With status 426 it is the service's own sentence, trimmed,
 * if that is short and free of markup, and otherwise the built-in one; a 401 yields nothing.
 */
import { expect, test } from 'vitest'
import { requiredUpdateNotice } from './required-update-notice.ts'

test.each<[Parameters<typeof requiredUpdateNotice>[0], RegExp | undefined]>([
  [{ status: 426, body: { error: ' Update now. ' } }, /^Update now\.$/],
  [{ status: 426, body: { error: 'Update <b>now</b>.' } }, /^This version of QIV Tavrin is no longer supported/],
  [{ status: 426, body: { error: 'a'.repeat(301) } }, /^This version/],
  [{ status: 426, body: {} }, /^This version/],
  [{ status: 401, body: { error: 'Update now.' } }, undefined],
])('%j', (failure, notice) => {
  const read = requiredUpdateNotice(failure)
  if (notice) expect(read).toMatch(notice)
  else expect(read).toBeUndefined()
})
