import account from '../page/account.ts?script'
import dashboard from '../page/dashboard.ts?script'
import hand from '../page/hand.ts?script'
import setup from '../page/setup.ts?script'
import signIn from '../page/sign-in.ts?script'
import streamDetails from '../page/stream-details.ts?script'

/** The pages' own scripts, by the path that serves them. */
export const SCRIPTS: Record<string, string> = {
  '/page/account.js': account,
  '/page/dashboard.js': dashboard,
  '/page/hand.js': hand,
  '/page/setup.js': setup,
  '/page/sign-in.js': signIn,
  '/page/stream-details.js': streamDetails,
}
