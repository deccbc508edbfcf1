import { externalBrowserUrl, isAppPage } from '../core/external-links.ts'

export type MainWindowNavigation = 'allow' | 'external' | 'block'

/**
 * Where a navigation of the main window leads. The window holds the bridge, so it only ever shows the application's own
 * page. A link may open in the browser; a redirect is no link that the creator chose.
 */
export function mainWindowNavigation(
  raw: string,
  appPageUrl: string,
  kind: 'navigate' | 'redirect' = 'navigate',
): MainWindowNavigation {
  if (isAppPage(raw, appPageUrl)) return 'allow'
  return kind === 'navigate' && externalBrowserUrl(raw) ? 'external' : 'block'
}
