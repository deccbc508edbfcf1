/*
 * Sends community moments through the bridge of a fake studio and reads `/studio-state` back as a
 * stream page would. Each test gets a new studio and so a new set of cues, so neither a cue nor
 * the pause after one carries over. `gate` is a single object for the whole run, which is why its
 * revision is set back before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeStudio, type FakeStudio } from '../../../stream/overlay-projects/main/fake-studio.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { streamDesignForCollection } from '../../../stream/stream-design/stream-design.ts'
import { extraLifeBridge, type MomentRequest } from '../bridge.ts'
import { startCommunityMoments } from './community-moment.ts'

let studio: FakeStudio
const gate: { revision: string | undefined } = { revision: 'first' }
beforeEach(async () => {
  // The clock must be faked before the moments start, because they take hold of `Date.now` at that
  // point. Timers stay real, so the studio's own waiting still ends.
  vi.useFakeTimers({ toFake: ['Date'] })
  studio = await createFakeStudio()
  gate.revision = 'first'
  startCommunityMoments(studio.core, { gate, projects: studio.projects, widgets: studio.widgets })
})
afterEach(() => void vi.useRealTimers())

async function dress(format: OverlayStudioCanvasFormat, more: object = {}): Promise<void> {
  const charityGoal = { kind: 'participant', reference: '565475', currency: 'USD' }
  const design = streamDesignForCollection('extra-life')
  const fields = { charityGoal, charityEnabled: true, design, ...more }
  await studio.projects.update(studio.core.account.scope(), (saved) => withLayoutFields(saved, 'live', format, fields))
}
/**
 * The cast lets a test pass values that the request's type forbids, such as the format 'round'.
 */
const share = (more: object = {}) =>
  studio.core.ask(extraLifeBridge.extraLifeCommunityCue, {
    creatorId: 'ann',
    projectId: 'live',
    format: 'landscape',
    ...more,
  } as MomentRequest)

async function heard(format: OverlayStudioCanvasFormat): Promise<string | undefined> {
  const { body } = await studio.fetch(`/studio-state?project=live&format=${format}&live=extraLifeCue`)
  return JSON.parse(String(body)).extraLifeCue?.id
}

test('the pages of both formats hear of one moment, for ten seconds', async () => {
  await dress('landscape')
  await dress('portrait')
  expect(await share()).toEqual({ formats: ['landscape', 'portrait'] })
  const cue = await heard('landscape')
  expect(cue).toMatch(/^community-/)
  expect(await heard('portrait')).toBe(cue)
  // The faked clock has not moved, so 0 ms lie between the two, less than the pause of 5000.
  await expect(share()).rejects.toThrow('Please wait a few seconds')
  gate.revision = 'second'
  expect(await heard('landscape')).toBeUndefined()
  gate.revision = 'first'
  // With the first revision back in force, age is the one thing left that can hide the cue.
  vi.advanceTimersByTime(10_001)
  expect(await heard('landscape')).toBeUndefined()
})

test('only a format that would react takes part', async () => {
  // A refusal comes before publishing and starts no pause, so the request further down goes
  // through at the same clock time.
  await expect(share()).rejects.toThrow('Enable Charity and apply a reactive Extra Life design')
  await dress('landscape')
  await dress('portrait', { design: streamDesignForCollection('aurora') })
  expect(await share()).toEqual({ formats: ['landscape'] })
})

test.each([
  ['another creator', { creatorId: 'ben' }, 'Connect this creator'],
  ['no format', { format: 'round' }, 'Choose a project format.'],
  ['a project that is gone', { projectId: 'gone' }, 'This project is no longer available.'],
])('%s is refused', async (_, more, sentence) => {
  // The layout is made reactive first, so that the one replaced field is what the refusal is
  // about.
  await dress('landscape')
  await expect(share(more)).rejects.toThrow(sentence)
  expect(await heard('landscape')).toBeUndefined()
})
