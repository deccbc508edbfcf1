/** What the main window's page must know from the start. The main process writes it into the page's address. */
export interface PageSettings {
  /** The control center's https origin. */
  controlCenterOrigin: string
  /** The local overlay server's origin. */
  overlayOrigin: string
}

export function pageQuery(settings: PageSettings): Record<string, string> {
  return { ...settings }
}

export function readPageSettings(query: string): PageSettings {
  const values = new URLSearchParams(query)
  return {
    controlCenterOrigin: values.get('controlCenterOrigin') ?? '',
    overlayOrigin: values.get('overlayOrigin') ?? '',
  }
}
