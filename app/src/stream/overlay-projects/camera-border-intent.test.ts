/*
 * Runs whole prompts through `cameraBorderIntent`: which count as a request for a camera border
 * alone, whether the creator's own colour is meant, and which give nothing because they ask for
 * more or something else.
 */
import { expect, test } from 'vitest'
import { cameraBorderIntent } from './camera-border-intent.ts'

test.each([
  [
    'Keep the current theme and all positions. Give the camera a neon border, 4 pixels wide, in my accent color.',
    { useAccent: true },
  ],
  ['Put a glowing border around my webcam in purple. Leave everything else alone.', { useAccent: false }],
  ['Add a thin frame to the camera, 4.5 px wide', { useAccent: false }],
  ['Give my camera a solid border. Make the chat bigger.', undefined],
  ['Give the chat a neon border', undefined],
  ['Leave the rest alone.', undefined],
])('%s', (prompt, intent) => {
  expect(cameraBorderIntent(prompt)).toEqual(intent)
})
