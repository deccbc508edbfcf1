/**
 * Everything that may have to happen before the app ends, in the order in which it happens. A feature takes its place by
 * name; a place whose feature isn't there, or has nothing to do, is passed over.
 */
export const quitPlaces = {
  /** Each must be confirmed closed, or the app stays open. */
  close: ['broadcast setup', 'live session', 'preview', 'recording', 'prepared graphics'],
  /** Each must be safely written, or the app stays open. The report pauses first and is written last. */
  save: ['report pause', 'subathon', 'sponsors', 'chat position', 'alert trails', 'reports'],
  /** Nothing keeps the app open any more, and no page is left. */
  release: ['countdown link', 'check-ins', 'chat', 'tiktok', 'speech recognition', 'voices', 'overlay server'],
  /** The very last, synchronous writes. */
  end: ['shared polls', 'crowd', 'shortcuts', 'tray'],
} as const

type Step = keyof typeof quitPlaces

export type QuitPlace<Name extends Step> = (typeof quitPlaces)[Name][number]

/** What features do at the places of one step. */
export class QuitTasks<Name extends Step, Task> {
  readonly #step: Name
  readonly #tasks: { place: number; task: Task }[] = []

  constructor(step: Name) {
    this.#step = step
  }

  add(place: QuitPlace<Name>, task: Task): void {
    this.#tasks.push({ place: (quitPlaces[this.#step] as readonly string[]).indexOf(place), task })
  }

  inOrder(): Task[] {
    return this.#tasks.toSorted((one, other) => one.place - other.place).map(({ task }) => task)
  }
}
