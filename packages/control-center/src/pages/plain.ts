/*
 * Builds the pages that need no script of their own: fixed texts and the list of downloads. Each
 * hands its title, content and visitor to `pageOf`, and the tables in pages.ts choose among them
 * by path. Terms, community and club are open pages, so their `creator` may be undefined; the
 * other two run only after a session was found.
 */
import type { Reply } from '../reply.ts'
import { pageOf } from './layout.ts'
import { html } from './markup.ts'
import type { SignedInVisit, Visit } from './pages.ts'

export const termsPage = ({ creator }: Visit): Reply =>
  pageOf({
    title: 'Terms',
    creator,
    content: html`<h1>Terms</h1>
<p>This control center runs on your own computer and answers nobody else. It keeps creators, connected computers and settings in one file there; delete its data folder to forget them.</p>`,
  })

export const communityPage = ({ creator }: Visit): Reply =>
  pageOf({
    title: 'Community',
    creator,
    content: html`<h1>QIV Discord</h1>
<p>The hosted control center sends you on to the makers' Discord from here. This one only knows your own computer.</p>`,
  })

export const clubPage = ({ creator }: Visit): Reply =>
  pageOf({
    title: 'Club',
    creator,
    content: html`<h1>Club</h1>
<p>The hosted control center sends you on to Club from here. What you wanted to post there is on your clipboard.</p>`,
  })

export const featuresPage = ({ creator }: SignedInVisit): Reply =>
  pageOf({
    title: 'Features',
    creator,
    content: html`<h1>What you can try here</h1>
<p>Connect QIV Tavrin to this control center, then <a href="/hand">play the audience</a>: write chat lines on any platform, send follows, gifts and raids, and go live or offline.</p>`,
  })

export const downloadPage = ({ creator, service }: SignedInVisit): Reply => {
  // Puts the release saved last on top. The copy matters: reversing in place would turn the saved
  // list around at each visit, and the next write would store it that way.
  const releases = service.saved.releases.toReversed()
  // The version alone names the installer: 1.2.0 leads to /downloads/QIV-Tavrin-Setup-1.2.0.exe.
  // The channel is only shown.
  return pageOf({
    title: 'Download',
    creator,
    content: html`<h1>Download QIV Tavrin</h1>
<p class="muted">These installers hold random bytes. They only let you try how updates arrive.</p>
<section class="panel">${
      releases.length === 0
        ? html`<p>There is no release yet. Make one in <a href="/hand">the hand</a>.</p>`
        : html`<ul class="plain">${releases.map(
            ({ version, channel }) =>
              html`<li><span>Version ${version}, ${channel}</span><a class="button" href="/downloads/QIV-Tavrin-Setup-${version}.exe">Download</a></li>`,
          )}</ul>`
    }</section>`,
  })
}
