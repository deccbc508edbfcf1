/*
 * Builds the pages on which a visitor gives a name or answers a question, and wraps each with
 * pageOf. What a page shows depends on whether the visit has a creator and on the address: its
 * query for sign-in and approval, its path for a provider. Choices are left in data attributes of
 * buttons and forms, as nothing is signed in or granted here. Some panels are constants below the
 * functions that use them, which works because they are read when a page is built, after the
 * module has loaded.
 */
import type { Creator } from '../creator.ts'
import type { Reply } from '../reply.ts'
import { pageOf } from './layout.ts'
import { html, type Markup } from './markup.ts'
import type { Visit } from './pages.ts'

// Where a visitor says who they are, and where they grant something: sign-in, approval, platform permissions.

function whoAreYou(creators: Creator[], next: string): Markup {
  // Without known creators the row of buttons is empty and the form for another name remains.
  return html`<section class="panel">
<h2>Who are you?</h2>
<p class="muted">This control center only serves this computer, so a name is enough.</p>
<div class="row">${creators.map(({ name }) => html`<button type="button" data-creator="${name}">${name}</button>`)}</div>
<form id="signIn" data-next="${next}">
<label>Another name<input name="name" maxlength="60" autocomplete="off" required></label>
<button class="primary">Sign in</button>
</form>
<p class="status" role="status"></p>
</section>`
}

/** Only a path of this origin is ever followed after a sign-in. */
function localPath(wanted: string | null): string {
  // One slash must come first, without a second slash or a backslash after it, since browsers read
  // "//host" and "/\host" as another host. So "/account" is kept, while null, an empty string and
  // a full URL lead to the dashboard.
  return wanted && /^\/(?![/\\])/.test(wanted) ? wanted : '/dashboard/creators'
}

export function signInPage({ service, creator, address }: Visit): Reply {
  // Linking needs a creator to add the login to. Without one, link=1 has no effect and the visitor
  // is asked for a name.
  const linking = creator && address.searchParams.get('link') === '1'
  return pageOf({
    title: 'Sign in',
    creator,
    script: 'sign-in',
    content: html`<div class="narrow"><h1>${linking ? 'Link another login' : 'Sign in to QIV'}</h1>
${linking ? otherLogins : whoAreYou(service.saved.creators, localPath(address.searchParams.get('next')))}</div>`,
  })
}

const otherLogins = html`<section class="panel"><h2>Which login do you want to add?</h2>
<div class="row"><a class="button" href="/auth/google/start">Google</a><a class="button" href="/auth/twitch/login">Twitch</a>
<a class="button" href="/auth/kick/login">Kick</a><a class="button" href="/auth/tiktok/start">TikTok</a>
<a class="button" href="/auth/discord/start">Discord</a></div></section>`

export function approvalPage({ service, pairing, creator, address }: Visit): Reply {
  // This is decided before the creator matters: a request that isn't waiting shows the expired
  // panel to everybody. A waiting one asks for a name first if nobody is signed in.
  const waiting = pairing.isWaiting(address.searchParams.get('request') ?? '')
  return pageOf({
    title: 'Connect this computer',
    creator,
    script: 'sign-in',
    content: html`<div class="narrow"><h1>Connect this computer</h1>
${waiting ? (creator ? approval(creator, address) : whoAreYou(service.saved.creators, '')) : expired}</div>`,
  })
}

const expired = html`<section class="panel"><h2>Nothing to approve here</h2>
<p>This request has been answered or has expired. Return to QIV Tavrin and choose Sign In and Connect This Computer again.</p></section>`

/**
 * The whole address goes into next, so the request is still known after a change of profile.
 * Without the encoding, an & in its query would cut next short.
 */
const approval = ({ name }: Creator, { pathname, search }: URL) => html`<section class="panel">
<h2>QIV Tavrin asks to use ${name}</h2>
<p>The computer gets access to this creator profile: its chat, its alerts and its settings. Only approve what you started yourself, a moment ago.</p>
<div class="row"><button class="primary" type="button" data-answer="approve">Connect this account</button>
<button type="button" data-answer="refuse">Not now</button></div>
<p class="status" role="status"></p>
<p><a href="/signin?next=${encodeURIComponent(pathname + search)}">Use another creator profile</a></p>
</section>`

const PROVIDERS: Record<string, string> = {
  twitch: 'Twitch',
  kick: 'Kick',
  youtube: 'YouTube',
  google: 'Google',
  tiktok: 'TikTok',
  discord: 'Discord',
}

/**
 * An unknown id gives an empty string, so callers needn't handle undefined.
 */
export const providerName = (id: string): string => PROVIDERS[id] ?? ''

/**
 * The path starts with a slash, so part 0 is empty: "/auth/twitch/login" gives "twitch" as part 2,
 * and then "Twitch".
 */
const providerOf = (address: URL) => providerName(address.pathname.split('/')[2] ?? '')

/** Stands in for a provider that proves who someone is. */
export function loginPage({ service, creator, address }: Visit): Reply {
  const name = providerOf(address)
  return pageOf({
    title: name,
    creator,
    script: 'sign-in',
    content: html`<div class="narrow"><h1>Sign in with ${name}</h1>
${creator ? question(name, `Add ${name} to the logins of ${creator.name}?`) : whoAreYou(service.saved.creators, localPath(null))}</div>`,
  })
}

/** Stands in for a platform that is asked for permissions. */
export function permissionPage({ creator, address }: Visit): Reply {
  // Unlike loginPage, this asks its question whether or not there is a creator.
  const name = providerOf(address)
  return pageOf({
    title: name,
    creator,
    script: 'sign-in',
    content: html`<div class="narrow"><h1>${name} permissions</h1>${question(name, `Let QIV use your ${name} channel?`)}</div>`,
  })
}

/**
 * Shared by the login and permission pages. Its answers are grant and deny, whereas the approval
 * panel uses approve and refuse.
 */
const question = (provider: string, asked: string) => html`<section class="panel">
<h2>${asked}</h2>
<p class="muted">In life ${provider} itself asks you this. Here nothing leaves your computer: choose what ${provider} should answer.</p>
<div class="row"><button class="primary" type="button" data-answer="grant">Allow</button>
<button type="button" data-answer="deny">Refuse</button></div>
<p class="status" role="status"></p>
</section>`

export function missingPage(creator?: Creator): Reply {
  return pageOf({
    title: 'Not found',
    creator,
    status: 404,
    content: html`<h1>There is no such page</h1><p><a href="/dashboard/creators">Open the dashboard</a></p>`,
  })
}
