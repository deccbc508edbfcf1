import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** Takes minutes however short its text is. */
const LONGEST = 'every-page.test.ts'

/**
 * Vitest begins with what took longest the last time. On a fresh machine it goes by the length of the files, and the look
 * at every page would run alone at the end.
 */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const at = sorted.findIndex(({ moduleId }) => moduleId.endsWith(LONGEST))
    const [longest] = at < 0 ? [] : sorted.splice(at, 1)
    if (longest) {
      const first = sorted.findIndex(({ project }) => project.name === longest.project.name)
      sorted.splice(first < 0 ? at : first, 0, longest)
    }
    return sorted
  }
}
