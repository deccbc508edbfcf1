/** Where the hosted pages keep their cookies and data, apart from everything else in the app. */
export const controlCenterPartition = 'persist:qiv-control-center'

/** Where the platforms' sign-in pages lie, beside the control center's own pages. */
const signInHosts = {
  exact: ['id.twitch.tv', 'accounts.google.com'],
  withSubdomains: ['discord.com', 'kick.com', 'tiktok.com'],
} as const

/** Whether the embedded web view may show an address itself. Everything else belongs in the creator's browser. */
export function allowedControlUrl(raw: string, controlCenterOrigin: string): boolean {
  if (!URL.canParse(raw)) return false
  const { protocol, hostname } = new URL(raw)
  if (protocol !== 'https:') return false
  if (URL.canParse(controlCenterOrigin) && hostname === new URL(controlCenterOrigin).hostname) return true
  if (signInHosts.exact.some((host) => hostname === host)) return true
  return signInHosts.withSubdomains.some((domain) => hostname === domain || hostname.endsWith(`.${domain}`))
}
