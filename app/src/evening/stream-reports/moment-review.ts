import type { RecapMoment, StreamRecap } from './stream-recap.ts'

/** Moments that the creator marked or clipped, and may look at again. */
export function reviewableMoments({ moments }: Pick<StreamRecap, 'moments'>): RecapMoment[] {
  return moments.filter(({ type }) => type === 'marker' || type === 'clip')
}

export function momentKind({ type }: Pick<RecapMoment, 'type'>): string {
  return type === 'marker' ? 'Marked moment' : 'Clip command'
}

/** Where a platform keeps the clip that was made of it. */
export function clipAddress({ detail = '' }: Pick<RecapMoment, 'detail'>): string | undefined {
  return /https:\/\/\S+/.exec(detail)?.[0]
}

/** How long after the session's start it happened, as a recording's player writes it. */
export function momentOffset(startedAt: string, occurredAt: string): string {
  const seconds = Math.floor((Date.parse(occurredAt) - Date.parse(startedAt)) / 1000)
  if (!(seconds >= 0)) return 'Time unavailable'
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  return parts.map((part) => String(part).padStart(2, '0')).join(':')
}

/** The notes that the creator copies for themselves. */
export function momentReviewText(recap: Pick<StreamRecap, 'name' | 'startedAt' | 'moments'>): string {
  const lines = reviewableMoments(recap).map((moment) => {
    const { occurredAt, title = '', detail, clipFile } = moment
    const file = clipFile?.name && `Attached file: ${clipFile.name}`
    const optional = [detail, file].filter((part) => part)
    return [momentOffset(recap.startedAt, occurredAt), momentKind(moment), title, ...optional].join(' | ')
  })
  return [recap.name, 'Times since Dazivo Dirududov started. Match to your recording manually.', ...lines].join('\n')
}
