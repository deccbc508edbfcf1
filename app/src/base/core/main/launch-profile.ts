/*
 * Picks where a run keeps its data and which port it uses, by one command-line flag; the test
 * profile shares neither folder nor port with the everyday one.
 */
import { join } from 'node:path'

const broadcastTestFlag = '--qiv-broadcast-test-profile'

/** Where all data of this run lives and which port its overlay server uses. */
export interface LaunchProfile {
  test: boolean
  userData: string
  overlayPort: number
  title: string
}

export function resolveTavrinLaunchProfile(appData: string, packaged: boolean, args: readonly string[]): LaunchProfile {
  if (!args.includes(broadcastTestFlag)) {
    return { test: false, userData: join(appData, 'QIV Tavrin Bridge'), overlayPort: 17841, title: 'QIV Tavrin' }
  }
  // Reached only with the flag: a packaged app stops here instead of falling back to the everyday
  // data.
  if (packaged) throw new Error('The Broadcast test profile is available only in a development build.')
  return {
    test: true,
    userData: join(appData, 'QIV Tavrin Broadcast Development'),
    overlayPort: 17843,
    title: 'QIV Tavrin — Broadcast Development',
  }
}
