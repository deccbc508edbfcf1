/*
 * Reads and writes the cookies of one partition through the browser's DevTools commands,
 * translating between the protocol's fields and Electron's. Each operation first asks the jar for
 * the browser and context. Reading fetches all cookies of the context and filters them here;
 * removing builds on reading and writes what it found back as expired.
 */
import { EventEmitter } from 'node:events'
import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { DevtoolsSession } from '../chromium/devtools.ts'

type Found = Protocol.Network.Cookie
/** Where a session's cookies lie: a browser, and the context inside it unless it is the browser's own. */
type CookieJar = () => Promise<{ browser: DevtoolsSession; browserContextId: string | undefined }>

const SAME_SITE = { None: 'no_restriction', Lax: 'lax', Strict: 'strict' } as const
const SAME_SITE_NAMES = { no_restriction: 'None', lax: 'Lax', strict: 'Strict' } as const

function toCookie({ name, value, domain, path, secure, httpOnly, session, expires, sameSite }: Found): Electron.Cookie {
  // A leading dot marks a cookie that subdomains get too; without it the cookie belongs to one
  // host.
  const shared = { name, value, domain, hostOnly: !domain.startsWith('.'), path, secure, httpOnly, session }
  const policy = sameSite ? SAME_SITE[sameSite] : 'unspecified'
  // A session cookie has no end, so the date is left out instead of passing on the protocol's
  // placeholder.
  return { ...shared, sameSite: policy, ...(session ? {} : { expirationDate: expires }) }
}

function belongsTo(cookie: Electron.Cookie, { hostname, pathname, protocol }: URL): boolean {
  const domain = cookie.domain?.replace(/^\./, '') ?? ''
  // The added dot keeps whole labels together: .site.test fits site.test and a.site.test, but not
  // mysite.test.
  const onHost = hostname === domain || (!cookie.hostOnly && hostname.endsWith(`.${domain}`))
  return onHost && pathname.startsWith(cookie.path ?? '/') && (!cookie.secure || protocol === 'https:')
}

/** The cookies of one partition. */
export class Cookies extends EventEmitter implements Pick<Electron.Cookies, 'get' | 'set' | 'remove'> {
  readonly #jar: CookieJar

  constructor(jar: CookieJar) {
    super()
    this.#jar = jar
  }

  async get({ url, ...wanted }: Electron.CookiesGetFilter): Promise<Electron.Cookie[]> {
    const { browser, browserContextId } = await this.#jar()
    const { cookies } = await browser.send('Storage.getCookies', { browserContextId })
    const address = url ? new URL(url) : undefined
    return cookies.map(toCookie).filter((cookie) => {
      if (address && !belongsTo(cookie, address)) return false
      // What is left of the filter must equal the cookie's fields exactly; with nothing left, the
      // cookie stays.
      return Object.entries(wanted).every(([field, value]) => cookie[field as keyof Electron.Cookie] === value)
    })
  }

  async set(details: Electron.CookiesSetDetails): Promise<void> {
    const { url, name = '', value = '', secure = false, expirationDate, sameSite, ...rest } = details
    const { browser, browserContextId } = await this.#jar()
    // Without a policy the field stays undefined and is not sent, just as a missing expirationDate
    // makes a session cookie.
    const policy = sameSite && sameSite !== 'unspecified' ? SAME_SITE_NAMES[sameSite] : undefined
    const cookie = { url, name, value, secure, ...rest, expires: expirationDate, sameSite: policy }
    await browser.send('Storage.setCookies', { cookies: [cookie], browserContextId })
  }

  async remove(url: string, name: string): Promise<void> {
    const found = await this.get({ url, name })
    const { browser, browserContextId } = await this.#jar()
    // The protocol deletes no single cookie outside a page, but one that has expired is gone.
    const cookies = found.map(({ value, path, domain, hostOnly }) => {
      // An expired cookie replaces the stored one only if name, domain and path agree. For a
      // host-only cookie the domain is left to the url, because naming it would make a different
      // cookie that covers subdomains. The time is one second after the start of 1970.
      return { url, name, value, path, expires: 1, ...(hostOnly ? {} : { domain }) }
    })
    if (cookies.length > 0) await browser.send('Storage.setCookies', { cookies, browserContextId })
  }
}
