/*
 * Checks what becomes of a `change` that is asked for while `replace` is still writing another
 * record.
 */
import { expect, test } from 'vitest'
import { createFakeCore } from './fake-core.ts'

test.each([
  ['the same creator', 'ann', 'combined'],
  ['another creator', 'ben', undefined],
])('a change made while %s is connected lands in the new record or is refused', async (_, creatorId, mode) => {
  const { settings, files } = await createFakeCore({ saved: { creatorId: 'ann' } })
  const write = files.write.bind(files)
  const written = Promise.withResolvers<void>()
  // Holds every write back until `written` resolves, so the change surely meets a replacement
  // under way.
  files.write = (...input) => written.promise.then(() => write(...input))
  const replaced = settings.replace({ ...settings.saved!, creatorId, deviceName: 'New' })
  const change = settings.change({ mode: 'combined' })
  written.resolve()
  await replaced
  if (mode) await change
  else await expect(change).rejects.toThrow('Creator changed.')
  // Reads the file's text, not the memory: a refused change must not have reached it either.
  const saved = JSON.parse(files.texts.get(settings.configPath())!)
  expect([saved.deviceName, saved.mode]).toEqual(['New', mode])
})
