/*
 * Draws one composed evening in each canvas format and checks that the sponsor's words can all be
 * read. The formats share one stage, and each opens its own page on it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { canvasFormats } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { composeEvening } from '../scripts/look/composed-evening.ts'
import { startEveningStage } from '../scripts/look/evening-stage.ts'
import { lossesOf } from '../scripts/look/hidden-things.ts'

/** A sponsor with a goal, beside most of what an evening can show. */
const evening = composeEvening(1, 7)
let stage: Awaited<ReturnType<typeof startEveningStage>>
beforeAll(async () => {
  stage = await startEveningStage('whole-evening', [evening])
})
afterAll(() => stage.close())

test.each(canvasFormats)('on a full %s picture, all that a sponsor says is there to read', async (format) => {
  const drawn = await (await stage.openPage(format)).show(evening)
  // Without this, a sponsor that was never drawn could pass the next check by having no losses to
  // report.
  expect(drawn.find(({ id }) => id === 'sponsor')?.things.map(({ part }) => part)).toContain('sponsorGoalWords')
  expect(lossesOf(evening, format, drawn).filter(({ loser }) => loser === 'pays')).toEqual([])
})
