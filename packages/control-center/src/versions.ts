const VERSION = /^\d{1,6}\.\d{1,6}\.\d{1,6}$/

export const isVersion = (text: string): boolean => VERSION.test(text)

/** True when both are versions and the first is the older one. */
export function isOlder(version: string, than: string): boolean {
  if (!isVersion(version) || !isVersion(than)) return false
  return version.localeCompare(than, 'en', { numeric: true }) < 0
}
