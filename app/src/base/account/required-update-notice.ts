const unsupported =
  'This version of QIV Tavrin is no longer supported. Your profiles and settings are safe; update the app to continue.'

/** What the creator reads when the service no longer serves this version; nothing for any other failure. */
export function requiredUpdateNotice(failure: { status?: unknown; body?: { error?: unknown } }): string | undefined {
  if (failure.status !== 426) return undefined
  const notice = typeof failure.body?.error === 'string' ? failure.body.error.trim() : ''
  return notice && notice.length <= 300 && !/[<>]/.test(notice) ? notice : unsupported
}
