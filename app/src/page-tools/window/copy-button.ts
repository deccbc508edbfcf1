import { type Properties, setText } from './dom.ts'
import { createButton } from './pieces.ts'

const COPIED_SHOWN = 1800

/** Copies a report that can be handed to anybody, and says so in its own place. */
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
