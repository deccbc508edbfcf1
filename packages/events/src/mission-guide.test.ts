/*
 * Tests the guide through its real dialog in a document, with hooks that record what it asks for.
 * `asked` drives one whole round, from opening to the given answer, and the tests then look at the
 * buttons and links that are left visible. The last test checks how long texts are cut for reading
 * aloud.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createMissionGuide, type GuideAnswer } from './mission-guide.ts'
import { firstPortion } from './read-in-portions.ts'

/**
 * A timer runs after the promise callbacks already waiting, so loading and answering are done by
 * then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))
const tours = [{ id: 'poll', title: 'Ask my viewers', steps: [] }]

// Removes the dialog that the last guide added to the body, so `querySelector` finds the new one.
beforeEach(() => document.body.replaceChildren())

/**
 * Takes `unknown`, so that a test can also hand in an answer of the wrong shape.
 */
async function asked(answer: unknown) {
  const hooks = {
    tours,
    startTour: vi.fn(),
    // A single creator is chosen by itself, which is why `ann` reaches `ask` and `startTour`.
    load: () => ({ creators: [{ creatorId: 'ann', displayName: 'Ann', tavrinName: 'Nova' }] }),
    ask: vi.fn(async () => answer as GuideAnswer),
    follow: vi.fn(),
    origins: ['https://center.example'],
  }
  const guide = createMissionGuide(hooks)
  document.body.append(guide.launcher)
  // The guide ignores a question until its context has loaded, hence the wait before the form is
  // sent.
  guide.open('How do I ask my viewers?')
  await settled()
  document.querySelector('form')!.requestSubmit()
  await settled()
  return { hooks, guide }
}

/**
 * Passes over hidden elements: what the guide does not offer is still in the document.
 */
const shown = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('.missionAnswer button, .missionAnswer a')].find(
    ({ textContent, hidden }) => textContent === text && !hidden,
  )

test('an answer brings the tour that shows it, in the creator’s own assistant’s name', async () => {
  const { hooks, guide } = await asked({ response: 'Open Polls.', featureId: 'shared-poll' })
  expect(guide.launcher.textContent).toBe('Ask Nova')
  expect(hooks.ask).toHaveBeenCalledWith('How do I ask my viewers?', 'ann')
  shown('Show me where')!.click()
  expect([hooks.startTour.mock.calls, guide.root.open]).toEqual([[['poll', 'ann']], false])
})

// `/account` counts because it is resolved against the first origin.
test.each([
  ['https://center.example/features', true],
  ['/account', true],
  ['https://elsewhere.example/', false],
  ['javascript:alert(1)', false],
  ['data:text/html,x', false],
])('a next step to %s is offered: %s', async (href, offered) => {
  const { hooks } = await asked({ response: 'Look there.', nextAction: { href, label: 'Go', desktopTask: 'x' } })
  shown('Go')?.click()
  expect(hooks.follow.mock.calls).toEqual(offered ? [[href, 'x']] : [])
})

test('an answer without words is a failure, and the question stays', async () => {
  await asked({ answered: true, featureId: 'constructor' })
  expect(document.querySelector('[role=status]')!.textContent).toContain('Your answer could not load')
  expect(document.querySelector('textarea')!.value).toBe('How do I ask my viewers?')
})

test('a long text is read in portions that end with a word', () => {
  const word = 'a'.repeat(699)
  // The space after 699 letters is the last one within the limit, and it belongs to neither part.
  // Without a space, the cut falls at 1000 characters.
  expect(firstPortion(`${word} ${'b'.repeat(500)}`)).toEqual({ portion: word, rest: 'b'.repeat(500) })
  expect(firstPortion('c'.repeat(1200)).portion).toHaveLength(1000)
  expect(firstPortion('Short.')).toEqual({ portion: 'Short.', rest: '' })
})
