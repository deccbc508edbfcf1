import { listText } from '../../base/core/counted.ts'
import { type PlatformId, platformNames } from '../../base/core/platforms.ts'

/** Why readers could not start: each reason once, with the platforms that it doesn't name itself. */
export function readerFailureNote(failures: ReadonlyMap<PlatformId, string>): string {
  const reasons = Map.groupBy(failures, ([, sentence]) => sentence)
  return [...reasons]
    .map(([sentence, failed]) => {
      const names = failed.map(([platform]) => platformNames[platform])
      if (names.every((name) => sentence.includes(name))) return sentence
      return `${listText(names)}: ${sentence}`
    })
    .join(' ')
}
