import { type Browser, chromium } from 'playwright-core'
import { findChromium } from '../packages/chromium-shell/src/chromium/find-chromium.ts'

/** A browser that nobody sees, beside the app's own. */
export async function openBrowser(...args: string[]): Promise<Browser> {
  const browser = await chromium.launch({ executablePath: findChromium(process.env), args })
  // As long as the app's own window has: a busy computer is no fault.
  browser.on('context', (context) => context.setDefaultTimeout(90_000))
  return browser
}
