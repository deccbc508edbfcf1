import type { StreamRecap } from './stream-recap.ts'

/** The broadcast's own title, as it was read last; without one, the name of the creator's plan. */
export function recapStreamTitle({ name, analytics }: Pick<StreamRecap, 'name' | 'analytics'>): string {
  let newest = { title: name, at: Number.NEGATIVE_INFINITY }
  for (const { status, title = '', checkedAt } of analytics?.audience ?? []) {
    const at = Date.parse(checkedAt)
    if (status === 'live' && title.trim() && at > newest.at) newest = { title: title.trim(), at }
  }
  return newest.title
}
