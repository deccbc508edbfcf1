/**
 * Something that many features take part in, as a written list of named places. A feature takes the place that bears its
 * name, whenever it starts. A place that nobody takes is passed over.
 */
export class NamedPlaces<Place extends string, Task> {
  readonly #tasks: ReadonlyMap<Place, Task[]>

  constructor(order: readonly Place[]) {
    this.#tasks = new Map(order.map((place) => [place, []]))
  }

  add(place: Place, task: Task): void {
    this.#tasks.get(place)!.push(task)
  }

  inOrder(): Task[] {
    return [...this.#tasks.values()].flat()
  }
}

type Part<News> = (news: News) => unknown

/** Places whose tasks run one after another. */
export class NamedSteps<Step extends string, News = void> extends NamedPlaces<Step, Part<News>> {
  /** One that fails stops no other; the answer holds the failures. */
  async run(news: News): Promise<unknown[]> {
    const failures: unknown[] = []
    for (const part of this.inOrder()) {
      try {
        await part(news)
      } catch (error) {
        failures.push(error)
      }
    }
    return failures
  }
}
