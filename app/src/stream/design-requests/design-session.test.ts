/*
 * Follows a review session from the first wish to Apply. Each request works on the draft left by
 * the one before, undo words step back through those drafts, and the project is saved only by
 * apply(), after a copy has been confirmed. Some tests script the provider's answers, others use
 * the one made of rules. The rest covers refusals, late answers, failed saves and a context that
 * changes underneath.
 */
import { expect, test, vi } from 'vitest'
import type { OverlayDesignContext, OverlayDesignProvider } from './design-generator.ts'
import { createOverlayDesignSession } from './design-session.ts'
import { answering, designContext, proposal } from './fake-designs.ts'
import { takesBack } from './undo-words.ts'
import { createWishProvider } from './wish-provider.ts'

/**
 * Both spies succeed unless a test says otherwise. The context that comes back is the very object
 * the session reads, so changing it plays an edit from outside.
 */
function open(provider: OverlayDesignProvider, context = designContext()) {
  const preserve = vi.fn(async (_baseline: OverlayDesignContext): Promise<boolean> => true)
  const save = vi.fn(async () => {})
  const session = createOverlayDesignSession({ current: () => context, provider, preserve, save })
  return { session, preserve, save, context }
}

const moved = { id: 'chat', enabled: true, xPercent: 75, yPercent: 23, widthPercent: 30 }

test('each request refines the draft, and the project changes with Apply alone, after its copy', async () => {
  const first = answering(proposal({ theme: 'neon' }))
  const provider = { stream: vi.fn(first.stream) }
  const { session, preserve, save, context } = open(provider)
  await session.generate('softer colours')
  const second = answering(proposal({ widgets: [moved] }))
  // The provider object stays the same and only its behaviour changes, as the session was given it
  // once at the start.
  provider.stream.mockImplementation(second.stream)
  await session.generate('move chat right')
  // The second request describes the draft, which is neon by now, and not the project as it was
  // opened.
  expect(second.asked[0]!.request.theme).toBe('neon')
  // Only a copy is changed here; the next line still finds neon.
  session.read().scene.theme = 'glass'
  expect(session.read()).toMatchObject({ phase: 'review', changed: true, scene: { theme: 'neon', chatEnabled: true } })
  expect(context).toEqual(designContext())
  expect(save).not.toHaveBeenCalled()

  await session.apply()
  // The call order is counted across all mocks, so a smaller number means that preserve ran before
  // save.
  expect(preserve.mock.invocationCallOrder[0]).toBeLessThan(save.mock.invocationCallOrder[0]!)
  expect(session.read().phase).toBe('applied')
  // An applied session is finished: it takes neither a second Apply nor another wish.
  await expect(session.apply()).rejects.toThrow('Preview a changed design')
  await expect(session.generate('glass')).rejects.toThrow('Finish the current')
})

test('what a creator takes back is as it was, its stream design too', async () => {
  const { scene } = designContext()
  // The stream design is part of the scene here so that the comparison at the end would notice its
  // loss.
  const context = designContext({ scene: { ...scene, design: { collection: 'blossom' } } })
  const { session } = open(createWishProvider(), context)
  await expect(session.generate('undo')).rejects.toThrow('no change to take back')
  await session.generate('neon theme')
  await session.generate('hide the banner')
  await session.generate('Undo that, please!')
  // Only the last step is gone: the banner is back, and neon from the step before stays.
  expect(session.read()).toMatchObject({ phase: 'review', scene: { theme: 'neon', creatorBannerEnabled: true } })
  await session.generate('hide the banner')
  await session.generate('start over')
  // Starting over drops every step at once, and with no draft left the phase is idle again rather
  // than review.
  expect(session.read()).toEqual({ phase: 'idle', changed: false, scene: context.scene })
})

// A phrase that names an item, such as "reset the chat", isn't a step back. It has to go on as an
// ordinary wish, so the answer is undefined.
test.each([
  ['never mind', 'last'],
  ['no, put it back how it was', 'last'],
  ['undo everything', 'all'],
  ['go back to my original design', 'all'],
  ['Reset', 'all'],
  ['reset the chat', undefined],
  ['put the camera back', undefined],
  ['undo the border on the chat', undefined],
])('“%s” takes back: %s', (words, which) => {
  expect(takesBack(words)).toBe(which)
})

// An empty proposal is valid but counts as a failure for the creator, and adds no draft.
test('an answer that changes nothing leaves the draft as it was', async () => {
  const { session } = open(answering(proposal({})))
  await expect(session.generate('something nice')).rejects.toThrow('made no changes')
  expect(session.read()).toMatchObject({ phase: 'idle', changed: false })
})

test('what can not work is refused before anybody is asked', async () => {
  const provider = answering(proposal({ theme: 'neon' }))
  const { scene } = designContext()
  // Locks the camera and nothing else.
  const widgets = scene.widgets.map((widget) => ({ ...widget, locked: widget.id === 'camera' }))
  const { session } = open(provider, designContext({ scene: { ...scene, widgets } }))
  await expect(session.generate('Make my webcam bigger')).rejects.toThrow('The camera is locked.')
  await expect(session.generate('Use the clean-dark theme.')).rejects.toThrow('already uses clean-dark')
  expect(provider.asked).toEqual([])
  // The locked camera is named here too, but as part of a whole layout, so this wish does reach
  // the provider.
  await session.generate('A layout with the webcam on the left')
  expect(provider.asked).toHaveLength(1)
})

test('a theme that a design covers can be asked for: the design comes off', async () => {
  const { scene } = designContext()
  // The theme is neon already, with a stream design over it. Without the design, asking for neon
  // would be refused as already in use.
  const covered = { ...scene, theme: 'neon', design: { collection: 'aurora' } } as const
  const { session } = open(createWishProvider(), designContext({ scene: covered }))
  // The first wish takes the design off, the undo brings it back and the last takes it off again.
  // A refusal at any step would reject here and fail the test.
  for (const wish of ['Use the neon theme.', 'undo that', 'make it neon']) await session.generate(wish)
  const { changed, scene: draft } = session.read()
  expect([changed, draft.theme, draft.design]).toEqual([true, 'neon', undefined])
})

test('a cancelled request changes nothing when its answer comes late', async () => {
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  const { session } = open({
    async *stream(asked) {
      await released
      yield* answering(proposal({ theme: 'neon' })).stream(asked)
    },
  })
  const running = expect(session.generate('neon please')).rejects.toThrow('canceled')
  // Read without waiting first, so the phase has to change within the call to generate itself.
  expect(session.read().phase).toBe('generating')
  // Cancelled before the release, so the answer arrives when nobody wants it any more. This
  // provider pays no heed to the signal.
  session.cancel()
  release()
  await running
  expect(session.read()).toMatchObject({ phase: 'idle', changed: false })
})

test('without a sure copy nothing is saved, and a save that fails is never repeated', async () => {
  const { session, preserve, save } = open(answering(proposal({ theme: 'neon' })))
  await session.generate('neon please')
  // Holds for one call. The refusal leaves the review open, so the next apply() gets the default
  // true and goes on to save.
  preserve.mockResolvedValueOnce(false)
  await expect(session.apply()).rejects.toThrow('Recovery was not confirmed')
  expect(save).not.toHaveBeenCalled()
  save.mockRejectedValueOnce(new Error('disk'))
  const applying = expect(session.apply()).rejects.toThrow('a recovery copy was saved')
  // Called while the save is still under way: a session can't be closed until its outcome is
  // known.
  expect(() => session.close()).toThrow('Wait for the design save')
  await applying
  // A failed save may or may not have been written, so the phase is neither applied nor review,
  // and apply() refuses to try again.
  expect(session.read().phase).toBe('uncertain')
  await expect(session.apply()).rejects.toThrow('Preview a changed design')
  expect(save).toHaveBeenCalledOnce()
})

test.each([
  ['another creator', { creatorId: 'other' }],
  ['an edited project', { revision: 2 }],
  ['lost access', { allowed: false }],
])('%s ends the review', async (_, fields) => {
  const context = designContext()
  const { session, save } = open(answering(proposal({ theme: 'neon' })), context)
  await session.generate('neon please')
  // Edits the object that current() hands out, after the review is ready but before it is applied.
  Object.assign(context, fields)
  expect(() => session.read()).toThrow('Open a new design review.')
  await expect(session.apply()).rejects.toThrow('Open a new design review.')
  expect(save).not.toHaveBeenCalled()
})
