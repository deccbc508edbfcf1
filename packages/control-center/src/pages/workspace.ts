import type { Creator } from '../creator.ts'
import type { Reply } from '../reply.ts'
import { pageOf } from './layout.ts'
import { html, type Markup } from './markup.ts'
import type { SignedInVisit } from './pages.ts'

interface Step {
  title: string
  text: string
  /** What QIV Tavrin opens itself when the page is shown inside it. */
  desktopTask?: string
  open?: string
}

const STEPS: Step[] = [
  {
    title: 'Connect your platforms',
    text: 'Link the platforms that you stream on. Skip the ones that you do not use.',
    open: '/dashboard/creators',
  },
  {
    title: 'Add the browser source',
    text: 'Copy the browser source address from QIV Tavrin and add it to your streaming software.',
    desktopTask: 'scene',
  },
  {
    title: 'Choose your alerts',
    text: 'Pick a sound and a picture for follows, subscriptions and gifts, then play a private test.',
    desktopTask: 'alerts',
  },
  {
    title: 'Try a subathon',
    text: 'Let support add time to a clock on your stream. You can leave this for later.',
    desktopTask: 'help-subathon',
  },
]

/** A link that QIV Tavrin takes over when the page is shown inside it. */
export function desktopLink(creator: Creator, order: string): string {
  return `/workspace/setup?creatorId=${encodeURIComponent(creator.id)}&${order}`
}

function stepPanel(creator: Creator, { title, text, desktopTask, open }: Step, index: number): Markup {
  return html`<section class="panel" data-step="${title}. ${text}">
<h2>${index + 1}. ${title}</h2><p>${text}</p>
<div class="row">${open ? html`<a class="button" href="${open}">Open</a>` : undefined}${
    desktopTask
      ? html`<a class="button desktop-only" href="${desktopLink(creator, `desktopTask=${desktopTask}`)}">Open in QIV Tavrin</a>`
      : undefined
  }</div></section>`
}

export function setupPage({ creator }: SignedInVisit): Reply {
  return pageOf({
    title: 'Setup guide',
    creator,
    script: 'setup',
    content: html`<h1>Setup guide</h1><p class="muted">Four steps from a new account to a stream that answers.</p>
<div class="row desktop-only"><a class="button" href="${desktopLink(creator, 'desktopRead=1')}">Read this step aloud</a>
<a class="button" href="${desktopLink(creator, 'desktopStopRead=1')}">Stop reading</a></div>
<div class="panels">${STEPS.map((step, index) => stepPanel(creator, step, index))}</div>`,
  })
}

export function streamDetailsPage({ creator }: SignedInVisit): Reply {
  return pageOf({ title: 'Stream details', creator, script: 'stream-details', content: html`<h1>Stream details</h1>` })
}
