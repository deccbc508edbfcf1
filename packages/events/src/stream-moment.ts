import { LARGEST_MOMENT, MOMENT_EVENT } from './moment-event.ts'

/** How lights and decorations answer a moment. */
export type MomentProfile = 'follow' | 'sub' | 'gift' | 'goal' | 'raid'

const profiles: Readonly<Record<string, MomentProfile>> = {
  follow: 'follow',
  subscription: 'sub',
  reward: 'sub',
  winner: 'sub',
  test: 'sub',
  gift: 'gift',
  bits: 'gift',
  goal: 'goal',
  raid: 'raid',
}

/** Nothing for a kind that decorations don't answer. */
export function momentProfile(kind: string): MomentProfile | undefined {
  return Object.hasOwn(profiles, kind) ? profiles[kind] : undefined
}

/** Hears every moment of the page, with its size from 1 to 3. Answers how to stop. */
export function onStreamMoment(heard: (kind: string, size: number) => void, page: Document = document): () => void {
  const hear = (event: Event) => {
    const { detail, qivSize } = event as CustomEvent<unknown> & { qivSize?: unknown }
    const size = typeof qivSize === 'number' && qivSize > 1 ? Math.min(qivSize, LARGEST_MOMENT) : 1
    if (typeof detail === 'string') heard(detail, size)
  }
  page.addEventListener(MOMENT_EVENT, hear)
  return () => page.removeEventListener(MOMENT_EVENT, hear)
}
