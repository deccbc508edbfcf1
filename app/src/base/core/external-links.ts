/** The address, unchanged, when it may be handed to the creator's browser: plain https without a user name or password. */
export function externalBrowserUrl(raw: string): string | undefined {
  if (!URL.canParse(raw)) return undefined
  const { protocol, username, password, hostname } = new URL(raw)
  return protocol === 'https:' && !username && !password && hostname ? raw : undefined
}

export const refusedExternalLinkMessage =
  'That link was not opened. QIV Tavrin only opens secure (https) web links in your browser.'

/** Under which an installed app shows its own page. In development it is a file. */
export const APP_SCHEME = 'qiv-app'

const ownProtocols: readonly string[] = ['file:', `${APP_SCHEME}:`]

/** Whether an address is the application's own page, whatever its query and fragment. */
export function isAppPage(raw: string, appPageUrl: string): boolean {
  if (!URL.canParse(raw) || !URL.canParse(appPageUrl)) return false
  const asked = new URL(raw)
  const page = new URL(appPageUrl)
  return (
    ownProtocols.includes(page.protocol) &&
    asked.protocol === page.protocol &&
    asked.host === page.host &&
    asked.pathname === page.pathname
  )
}
