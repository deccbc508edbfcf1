type Part<News> = (news: News) => unknown

/**
 * Something that many features take part in, as a written list of named steps. A feature adds its part to the step that
 * bears its name, whenever it starts. A step that nobody fills does nothing.
 */
export class NamedSteps<Step extends string, News = void> {
  readonly #parts: ReadonlyMap<Step, Part<News>[]>

  constructor(order: readonly Step[]) {
    this.#parts = new Map(order.map((step) => [step, []]))
  }

  add(step: Step, part: Part<News>): void {
    this.#parts.get(step)!.push(part)
  }

  /** Runs one part after another. One that fails stops no other; the answer holds the failures. */
  async run(news: News): Promise<unknown[]> {
    const failures: unknown[] = []
    for (const part of [...this.#parts.values()].flat()) {
      try {
        await part(news)
      } catch (error) {
        failures.push(error)
      }
    }
    return failures
  }
}
