import { expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { OwnerPreview } from './owner-preview.ts'

const answer = { done: true, message: { content: '{"response":"Hello!","action":"none"}' } }

async function start({ role = 'owner', available = true } = {}) {
  const asked: string[] = []
  const service = (path: string) => {
    asked.push(path)
    return { available }
  }
  const core = await createFakeCore({ saved: { creatorId: 'ann' }, service })
  core.status.provide({ accountEntitlement: () => ({ serviceAdministratorRole: role }) })
  const send = vi.fn<typeof fetch>(async () => Response.json(answer))
  return { core, asked, send, preview: new OwnerPreview(core, send) }
}

test('the owner hears what the model would say', async () => {
  const { preview, send } = await start()
  expect(await preview.preview({ kind: 'reply', message: 'Hello there!' })).toMatchObject({ response: 'Hello!' })
  const [address, request] = send.mock.calls[0]!
  expect(address).toBe('https://control.test/api/tavrin-device/owner-ai/chat')
  expect(request).toMatchObject({ redirect: 'error', headers: { authorization: 'Bearer qivd_test' } })
})

test.each([
  ['Ada', 'Thank you, Ada, for subscribing!'],
  ['12345678', 'Thank you for subscribing!'],
])('thanks %s without a model', async (name, response) => {
  const { preview, send } = await start()
  expect(await preview.preview({ kind: 'subscription', name })).toMatchObject({ response, simulated: true })
  expect(send).not.toHaveBeenCalled()
})

test('is there for the owner alone, and only while the service says so', async () => {
  const staff = await start({ role: 'staff' })
  await expect(staff.preview.preview({ kind: 'reply', message: 'Hi' })).rejects.toThrow('Owner preview is unavailable.')
  expect(staff.asked).toEqual([])
  const off = await start({ available: false })
  expect(await off.preview.refresh()).toBe(false)
})

test('nothing reaches another account', async () => {
  const { core, preview, send } = await start()
  send.mockImplementation(async () => {
    await core.settings.replace({ ...core.settings.saved!, creatorId: 'bob' })
    return Response.json(answer)
  })
  await expect(preview.preview({ kind: 'reply', message: 'Hello there!' })).rejects.toThrow()
  expect(preview.allowed).toBe(false)
})

test('a new preview ends the one before', async () => {
  const { preview } = await start()
  const first = expect(preview.preview({ kind: 'subscription', name: 'Ada' })).rejects.toThrow('unavailable')
  expect(await preview.preview({ kind: 'subscription', name: 'Ben' })).toMatchObject({ simulated: true })
  await first
})
