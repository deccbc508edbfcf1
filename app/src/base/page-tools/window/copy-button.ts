import { type Properties, setText } from './dom.ts'
import { createButton } from './pieces.ts'

const COPIED_SHOWN = 1800

/** A button that copies a report without private data, and then shows for a moment that it did. */
export function createCopyButton(
  label: string,
  copy: () => Promise<unknown>,
  failed: (error: unknown) => void,
  properties: Properties<'button'> = {},
): HTMLButtonElement {
  async function press(): Promise<void> {
    try {
      await copy()
      setText(button, 'Copied safely')
      setTimeout(() => setText(button, label), COPIED_SHOWN)
    } catch (error) {
      failed(error)
    }
  }
  const button = createButton(label, 'secondary', press, properties)
  return button
}
