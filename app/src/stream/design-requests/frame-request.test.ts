/*
 * Checks what typed requests for a selected camera come to, one row per prompt. Rows give the
 * prompt, the expected result and, where a question is open, the setting it asked about.
 */
import { expect, test } from 'vitest'
import { CreatorDesignClarification } from './design-clarification.ts'
import { type CreatorDesignField, resolveCreatorDesignRequest } from './frame-request.ts'

/**
 * Folds a resolution into one comparable value: the patch, the clarification code or 'model'.
 * `followUp` is dropped, so these rows don't check it.
 */
const answer = (prompt: string, pending?: CreatorDesignField) => {
  const resolution = resolveCreatorDesignRequest(prompt, 'camera', pending)
  return resolution.kind === 'exact' ? resolution.patch : resolution.kind === 'clarify' ? resolution.code : 'model'
}

// The third entry matters: "27%" answers an open question about width, while "28%" with none open
// is ambiguous. "to22" lacks the space that the command form needs, so it goes to the model.
test.each<[prompt: string, comesTo: unknown, pending?: CreatorDesignField]>([
  ['Set width to 27%', { widthPercent: 27 }],
  ['Set width to 25% and set border color to purple', { widthPercent: 25, border: { color: '#800080' } }],
  ['Set border style to neon and border width to 5 pixels.', { border: { style: 'neon', width: 5 } }],
  ['Set opacity to 50%', { opacity: 0.5 }],
  ['set border color to #AABBCC', { border: { color: '#aabbcc' } }],
  ['Set width to bigger', 'widthPercentage'],
  ['27%', { widthPercent: 27 }, 'width'],
  ['a bit', 'widthPercentage', 'width'],
  ['cancel', 'cancelled', 'width'],
  ['Set opacity to 50%', { opacity: 0.5 }, 'width'],
  ['28%', 'ambiguous'],
  ['Make it better', 'ambiguous'],
  ['Set gameplay width to 25%', 'target'],
  ['Set width to 30% and invent an effect', 'partial'],
  ['Set width to 30% and set width to 40%', 'conflict'],
  ['Set width to 7%', 'range'],
  ['Set width to 300 pixels', 'percentage'],
  ['Set border width to 3.5 pixels', 'borderWidth'],
  ['Set border color to sparkling', 'borderColor'],
  ['Set border style to dotted', 'borderStyle'],
  ['gold frame', 'model'],
  ['softer', 'model'],
  ['make it more stylish', 'model'],
  ['set width to22 percent', 'model'],
])('"%s" for the selected camera', (prompt, comesTo, pending) => {
  expect(answer(prompt, pending)).toEqual(comesTo)
})

test('another process can only name sentences that are known', () => {
  // Every plain object inherits `constructor`, so a simple lookup by key would find something
  // under that name.
  expect(() => new CreatorDesignClarification('constructor' as 'busy')).toThrow('Unsupported design clarification.')
})
