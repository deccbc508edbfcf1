/*
 * Checks which design a goal ends up with when the project, the goal or both have one. The layouts
 * are built from a real 'winter-lights' design, so they pass through normalizing as saved ones do.
 */
import { expect, test } from 'vitest'
import { streamDesignForCollection } from './stream-design.ts'
import { widgetDesign } from './widget-design.ts'

const winter = streamDesignForCollection('winter-lights')!
const frames = { ...winter, parts: 'frames' }

// In the third row the project wears 'chrome', so the goal's winter scene is off; in the fourth
// both share a collection and the scene stays on.
test.each([
  ['its project’s', { design: winter }, { collection: 'winter-lights', seasonalScene: true }],
  ['none where that is for frames alone', { design: frames }, undefined],
  [
    'its own, with the figures of its season',
    { design: { ...frames, collection: 'chrome' }, goalDesign: { ...frames, celebrations: true } },
    { collection: 'winter-lights', seasonalScene: false, celebrations: true, parts: 'widgets' },
  ],
  [
    'its own, without figures where the scene takes their place',
    { design: frames, goalDesign: frames },
    { seasonalScene: true, parts: 'widgets' },
  ],
])('a goal wears %s', (_, layout, design) => {
  const worn = widgetDesign(layout, 'goal')
  if (design) expect(worn).toMatchObject(design)
  else expect(worn).toBeUndefined()
})
