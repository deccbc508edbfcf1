/** The web preferences that a page asks for on behalf of a web view, as far as they matter here. */
export interface AttachPreferences {
  preload?: string
  preloadURL?: string
  nodeIntegration?: boolean
  nodeIntegrationInSubFrames?: boolean
  nodeIntegrationInWorker?: boolean
  sandbox?: boolean
  contextIsolation?: boolean
  webSecurity?: boolean
  allowRunningInsecureContent?: boolean
}

/** What every page from elsewhere runs with, whoever asked for what. */
export const hostedPagePreferences = {
  nodeIntegration: false,
  nodeIntegrationInSubFrames: false,
  nodeIntegrationInWorker: false,
  sandbox: true,
  contextIsolation: true,
  webSecurity: true,
  allowRunningInsecureContent: false,
} as const

/** Takes away what no web view may have, then answers whether this one may attach: only the control center may. */
export function hardenWebviewAttach(
  preferences: AttachPreferences,
  { src = '' }: { src?: string },
  controlCenterOrigin: string,
): boolean {
  delete preferences.preload
  delete preferences.preloadURL
  Object.assign(preferences, hostedPagePreferences)
  return URL.canParse(src) && new URL(src).origin === controlCenterOrigin
}
