import { type Browser, chromium } from 'playwright-core'
import { findChromium } from '../packages/chromium-shell/src/chromium/find-chromium.ts'

/** A browser that nobody sees, beside the app's own. */
export function openBrowser(...args: string[]): Promise<Browser> {
  return chromium.launch({ executablePath: findChromium(process.env), args })
}
