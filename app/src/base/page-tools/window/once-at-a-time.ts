import { setFlag } from './dom.ts'

/** For a button whose work a double click must not do twice, or undo. */
export function onFirstClick(work: () => unknown): (event: MouseEvent) => void {
  return ({ detail }) => {
    if (detail < 2) work()
  }
}

/** Keeps a button from being pressed again until its work has come to an end. */
export async function onceAtATime(button: HTMLButtonElement, work: () => Promise<unknown>): Promise<void> {
  setFlag(button, 'disabled', true)
  try {
    await work()
  } finally {
    setFlag(button, 'disabled', false)
  }
}
