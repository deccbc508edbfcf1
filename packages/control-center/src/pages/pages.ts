/*
 * Decides which page, script or action answers a browser's request. Posts to /page/ run an action;
 * after that only GET is served, first the scripts, then the pages. Pages stand in two tables,
 * those open to everyone and those that need a session, and a visitor without one is sent to sign
 * in with the way back in the address. Refusals are thrown, so whoever calls `reply` has to turn
 * them into answers.
 */
import type { IncomingMessage } from 'node:http'
import type { Pairing } from '../api/pairing.ts'
import { askedWords } from '../asked.ts'
import type { UnknownRecord } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import { json, type Reply, redirect, text } from '../reply.ts'
import { creatorNamed, isOwnOrigin, type Service } from '../service.ts'
import { accountPage } from './account/account.ts'
import { pageActions } from './actions.ts'
import { dashboardPage } from './dashboard/dashboard.ts'
import { approvalPage, loginPage, missingPage, permissionPage, signInPage } from './entrance.ts'
import { clubPage, communityPage, downloadPage, featuresPage, termsPage } from './plain.ts'
import { SCRIPTS } from './scripts.ts'
import { endSession, sessionCookie, visitorOf } from './visitors.ts'
import { setupPage, streamDetailsPage } from './workspace.ts'

/**
 * What a page is built from. `creator` is absent when the request carries no valid session.
 */
export interface Visit {
  service: Service
  pairing: Pairing
  address: URL
  creator?: Creator
}

/**
 * Lets the pages behind the sign-in use `creator` without asking again. `reply` makes it true by
 * checking before it calls them.
 */
export type SignedInVisit = Visit & { creator: Creator }

/**
 * Served with or without a session, by exact path. A visitor who is signed in is still passed
 * along as `creator`.
 */
const OPEN_PAGES: Record<string, (visit: Visit) => Reply> = {
  '/signin': signInPage,
  '/approve': approvalPage,
  '/terms': termsPage,
  '/community': communityPage,
  '/club': clubPage,
  '/auth/google/start': loginPage,
  '/auth/tiktok/start': loginPage,
  '/auth/discord/start': loginPage,
  '/auth/twitch/login': loginPage,
  '/auth/kick/login': loginPage,
}

const PAGES: Record<string, (visit: SignedInVisit) => Reply> = {
  '/dashboard/creators': dashboardPage,
  '/account': accountPage,
  '/workspace/stream-details': streamDetailsPage,
  '/workspace/setup': setupPage,
  '/features': featuresPage,
  '/download': downloadPage,
  '/auth/twitch/start': permissionPage,
  '/auth/kick/start': permissionPage,
  '/auth/youtube/start': permissionPage,
}

export interface Pages {
  reply(request: IncomingMessage, address: URL, asked: UnknownRecord): Promise<Reply>
}

export function createPages({ service, pairing }: Pick<Visit, 'service' | 'pairing'>): Pages {
  const actions = pageActions(service, pairing)

  // The order of the checks matters. A foreign origin is refused before anything is read or
  // changed, and signing in comes before the session check because nobody has a session yet. An
  // unknown action gives 404 even to a visitor who is signed out, so an outdated page asks for a
  // reload and not for a sign-in.
  async function act(request: IncomingMessage, name: string, asked: UnknownRecord): Promise<Reply> {
    if (!isOwnOrigin(service, request.headers.origin))
      throw new Refusal(403, 'Only the pages of this control center may do that.')
    if (name === 'sign-in') return signIn(asked)
    const creator = visitorOf(service, request)
    // A plain lookup would also find what every object inherits, such as `constructor`. The
    // lookups of scripts and pages below guard against the same.
    const action = Object.hasOwn(actions, name) ? actions[name] : undefined
    if (!action) throw new Refusal(404, 'This page is out of date. Reload it.')
    if (!creator) throw new Refusal(401, 'Sign in first.')
    return json(await action(asked, creator))
  }

  // The session id travels in the cookie alone; the body tells the page's script nothing but the
  // name.
  function signIn(asked: UnknownRecord): Reply {
    const creator = creatorNamed(service, askedWords(asked, 'name', 60, 'Enter a name.'))
    const { sessionId, expiresAt } = pairing.signIn(creator)
    const reply = json({ name: creator.name })
    return { ...reply, headers: { ...reply.headers, 'set-cookie': sessionCookie(sessionId, expiresAt) } }
  }

  /** A link on somebody else's page signs nobody out. */
  function signOut(request: IncomingMessage): void {
    // Browsers set this header themselves, and scripts cannot change it. An address typed by hand
    // comes as `none`, so it leaves the session alone too.
    if (request.headers['sec-fetch-site'] === 'same-origin') endSession(service, request)
  }

  return {
    async reply(request, address, asked) {
      const path = address.pathname
      if (request.method === 'POST' && path.startsWith('/page/'))
        return act(request, path.slice('/page/'.length), asked)
      if (request.method !== 'GET') throw new Refusal(404, 'There is no such page.')
      const script = Object.hasOwn(SCRIPTS, path) ? SCRIPTS[path] : undefined
      if (script) return text(script, 'text/javascript')
      if (path === '/') return redirect('/dashboard/creators')
      // Has to come before the visitor is looked up, or the sign-in page would still greet the one
      // who has just signed out.
      if (path === '/signin' && address.searchParams.get('desktopLogout') === '1') signOut(request)

      const creator = visitorOf(service, request)
      const visit = { service, pairing, address, creator }
      if (Object.hasOwn(OPEN_PAGES, path)) return OPEN_PAGES[path]!(visit)
      // Encoding keeps path and query together as one value: /account becomes %2Faccount, and an &
      // in the query does not end `next` early. Paths that do not exist also end up here for
      // visitors without a session.
      if (!creator) return redirect(`/signin?next=${encodeURIComponent(path + address.search)}`)
      if (Object.hasOwn(PAGES, path)) return PAGES[path]!({ ...visit, creator })
      return missingPage(creator)
    },
  }
}
