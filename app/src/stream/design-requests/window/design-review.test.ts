/*
 * Drives the review dialog through its buttons and text, as a creator would, over a real design
 * session with a faked save. `open` builds the dialog and hands back small helpers, and the tests
 * raise `context.revision` or abort `end` to play what happens outside the dialog. Answers arrive
 * asynchronously, so each test waits for a status text before it looks at the controls.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import type { OverlayDesignProvider } from '../design-generator.ts'
import { createOverlayDesignSession } from '../design-session.ts'
import { answering, designContext, proposal } from '../fake-designs.ts'
import { createWishProvider } from '../wish-provider.ts'
import { openOverlayDesignReview } from './design-review.ts'

/**
 * The session reads this same `context` object each time, so a test changes the project simply by
 * changing the object.
 */
function open(provider: OverlayDesignProvider = createWishProvider(), context = designContext()) {
  // Moves the revision on by one, so the session also has to cope with the change that its own
  // save makes.
  const save = vi.fn(async () => {
    context.revision += 1
  })
  const end = new AbortController()
  const session = createOverlayDesignSession({ current: () => context, provider, preserve: async () => true, save })
  // Stands in for the picture with a paragraph that holds the theme's key.
  const render = vi.fn((scene) => element('p', { text: scene.theme }))
  const dialog = openOverlayDesignReview(session, render, end.signal, {
    nameOf: (id) => (id === 'creator' ? 'Scene banner' : id),
  })
  // Finds a button by its exact label at the time of the call. Labels change with the state, so
  // “Generate preview” is found before the first draft and “Revise preview” after it.
  const button = (name: string) =>
    [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === name)!
  return {
    ...{ dialog, button, save, context, end },
    says: (words: string) => vi.waitFor(() => expect(dialog.textContent).toContain(words)),
    ask(prompt: string, name = 'Generate preview') {
      dialog.querySelector('textarea')!.value = prompt
      button(name).click()
    },
  }
}

// Goes through the whole path: no draft, draft, comparison, a wish that fails, and the save.
test('a wish is seen, compared and applied', async () => {
  const { dialog, button, ask, says, save } = open()
  expect(button('Apply').disabled).toBe(true)
  ask('Use the glass theme and hide the banner')
  expect(button('Cancel request').hidden).toBe(false)
  await says('Nothing has been saved.')
  expect([...dialog.querySelectorAll('li')].map(({ textContent }) => textContent)).toEqual([
    'Theme: Clean & minimal → Glass.',
    'Scene banner: hidden.',
  ])
  // Apply must stay off while the original is in view, or the creator would save something other
  // than what is on screen.
  button('Show original').click()
  expect([button('Apply').disabled, dialog.textContent!.includes('Original theme: Clean & minimal')]).toEqual([
    true,
    true,
  ])
  button('Show proposed design').click()
  // A wish that isn't understood must leave the earlier draft in place, which is why Apply still
  // works right after it.
  ask('make it sparkle', 'Revise preview')
  await says('Your earlier preview is still shown')
  button('Apply').click()
  await says('Reviewed design saved.')
  expect(save).toHaveBeenCalledOnce()
  expect([button('Revise preview').disabled, button('Apply').disabled, button('Close').disabled]).toEqual([
    true,
    true,
    false,
  ])
  button('Close').click()
  expect(dialog.isConnected).toBe(false)
})

test('hiding all but one thing says what no words can hide', async () => {
  const { scene } = designContext()
  // Adds a poll to the scene, so that the wish meets an item that words can't hide.
  const widgets = [...scene.widgets, defaultOverlayWidgetPlacement('poll', 'landscape')]
  const { ask, says, dialog } = open(undefined, designContext({ scene: { ...scene, widgets, eventFeedEnabled: true } }))
  ask('Hide everything except chat')
  await says('Words can’t hide poll: use the ⋯')
  ask('Make chat bigger', 'Revise preview')
  await says('Review the preview')
  // The hint belongs to one wish, so the next one has to clear it.
  expect(dialog.textContent).not.toContain('Words can’t hide')
  // Only the poll is left to hide.
  ask('Show nothing but the chat', 'Revise preview')
  await says('Words can’t hide poll: use the ⋯')
})

test('a project that was edited meanwhile is left alone', async () => {
  const { button, ask, says, context, save } = open()
  ask('hide the banner')
  await says('Nothing has been saved.')
  // Plays an edit made after the draft was drawn. Apply must then refuse before `save` is ever
  // called.
  context.revision += 1
  button('Apply').click()
  await says('Open a new design review.')
  expect([save.mock.calls.length, button('Apply').disabled]).toEqual([0, true])
})

// Both buttons read the session before they do anything else, so both have to notice the new
// revision and lock the dialog.
test.each(['Revise preview', 'Show original'])('“%s” says that the project was edited meanwhile', async (name) => {
  const { button, ask, says, context } = open()
  ask('hide the banner')
  await says('Nothing has been saved.')
  context.revision += 1
  button(name).click()
  await says('Your account, access or project changed. Open a new design review.')
  expect([button('Revise preview').disabled, button('Show original').disabled]).toEqual([true, true])
})

test('another creator ends it, whatever still comes', async () => {
  const { dialog, ask, end } = open(answering(proposal({ theme: 'neon' })))
  ask('something nice')
  // Aborts while the answer is still on its way. The short wait lets pending promises finish, so a
  // late answer gets its chance to disturb the closed dialog.
  end.abort()
  await wait(0)
  expect(dialog.isConnected).toBe(false)
})
