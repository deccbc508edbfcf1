import { expect, test } from 'vitest'
import { createButton } from './pieces.ts'
import './double-clicks.ts'

test('the second click of a double click presses no button that has only just come under the pointer', () => {
  const presses: string[] = []
  const [call, done] = ['Call', 'Done'].map((label) => createButton(label, 'secondary', () => presses.push(label)))
  document.body.append(call!, done!)
  const click = (button: HTMLElement | undefined, detail: number) =>
    button!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail }))

  click(call, 1)
  click(done, 2)
  click(call, 3)
  click(done, 1)
  expect(presses).toEqual(['Call', 'Call', 'Done'])
})
