import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** They take longer than their text tells: most of it is looking at many pages, or waiting with the viewers. */
const LONG = ['every-page', 'on-air', 'broadcast-studio', 'giveaway-reveals', 'guides', 'community']

const isLong = ({ moduleId }: TestSpecification) => LONG.some((name) => moduleId.endsWith(`/tests/${name}.test.ts`))

/**
 * Vitest begins with what took longest the last time. On a fresh machine it goes by the length of the files, and long tests
 * with a short text would run alone at the end.
 */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const projects = Map.groupBy(sorted, ({ project }) => project.name)
    return [...projects.values()].flatMap((each) => [...each.filter(isLong), ...each.filter((file) => !isLong(file))])
  }
}
