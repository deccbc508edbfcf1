import { setFlag } from './dom.ts'

/** Keeps a button from being pressed again until its work has come to an end. */
export async function onceAtATime(button: HTMLButtonElement, work: () => Promise<unknown>): Promise<void> {
  setFlag(button, 'disabled', true)
  try {
    await work()
  } finally {
    setFlag(button, 'disabled', false)
  }
}
