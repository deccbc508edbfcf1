/*
 * Holds two pages for a creator who is signed in: the setup guide, drawn from a fixed list of
 * steps, and the form for stream details. The form is described as an area, which keeps its
 * markup, its current values and its saving together. Saving writes into the same feeds from which
 * the page is drawn and answers with a sentence for the creator.
 */
import { askedText, askedWords } from '../asked.ts'
import { PLATFORM_NAMES } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Reply } from '../reply.ts'
import { type Area, stateScript, status } from './area.ts'
import { pageOf } from './layout.ts'
import { html, type Markup } from './markup.ts'
import type { SignedInVisit } from './pages.ts'

interface Step {
  title: string
  text: string
  /** What QIV Tavrin opens itself when the page is shown inside it. */
  desktopTask?: string
  /**
   * A path in this control center, for steps that any browser can show.
   */
  open?: string
}

/**
 * The order gives the steps their numbers. The setup page says in words that there are four, so a
 * change in their count has to be made there too.
 */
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
  // Only the id is encoded. `order` goes in as it is, so callers pass finished query text such as
  // desktopTask=scene.
  return `/workspace/setup?creatorId=${encodeURIComponent(creator.id)}&${order}`
}

function stepPanel(creator: Creator, { title, text, desktopTask, open }: Step, index: number): Markup {
  // Built for each step, even one without a task, but used below only where `desktopTask` is set.
  const inDesktop = desktopLink(creator, `desktopTask=${desktopTask}`)
  return html`<section class="panel" data-step="${title}. ${text}">
<h2>${index + 1}. ${title}</h2><p>${text}</p>
${open && html`<a class="button" href="${open}">Open</a>`}
${desktopTask && html`<a class="button desktop-only" href="${inDesktop}">Open in QIV Tavrin</a>`}
</section>`
}

export function setupPage({ creator }: SignedInVisit): Reply {
  return pageOf({
    title: 'Setup guide',
    creator,
    script: 'setup',
    content: html`<h1>Setup guide</h1><p class="muted">Four steps from a new account to a stream that answers.</p>
<div class="row desktop-only"><a class="button" href="${desktopLink(creator, 'desktopRead=1')}">Read this step aloud</a>
<a class="button" href="${desktopLink(creator, 'desktopStopRead=1')}">Stop reading</a></div>
<div class="narrow">${STEPS.map((step, index) => stepPanel(creator, step, index))}</div>`,
  })
}

/**
 * The platforms that this form writes to. Others keep their title and category even when they are
 * linked.
 */
const DETAILED = ['twitch', 'kick', 'youtube', 'rumble'] as const

/**
 * The key under `forms` is the same name as the form's `data-form`, so both have to change
 * together.
 */
const detailsArea: Area = {
  id: 'stream-details',
  title: 'Stream details',
  panels: ({ creator }) => [
    html`<section class="panel">
<h2>What viewers read</h2>
<form data-form="stream-details">
<label>Creator<select id="detailCreator"><option value="${creator.id}">${creator.name}</option></select></label>
<label>Title<input id="detailTitle" name="title" maxlength="180" required></label>
<label>Game or category<input id="detailGame" name="game" maxlength="100"></label>
<button class="primary">Update stream details</button>
${status}
</form></section>`,
  ],
  forms: {
    'stream-details': {
      // One form stands for several platforms, so it is filled from a single one, Twitch. The
      // field called `game` is the stream's `category`.
      values: ({ feeds }) => ({ title: feeds.streams.twitch.title, game: feeds.streams.twitch.category }),
      save({ creator, feeds }, asked) {
        const title = askedWords(asked, 'title', 180, 'Give your stream a title.')
        const category = askedText(asked, 'game', 100)
        // A link alone is not enough; it must also allow changes to the stream details.
        const linked = DETAILED.filter((platform) => creator.links[platform]?.streamDetails)
        // With nothing linked this loop does not run, so the refusal after it leaves all streams
        // as they were.
        for (const platform of linked) Object.assign(feeds.streams[platform], { title, category })
        if (linked.length === 0)
          throw new Refusal(409, 'Connect a platform first, and let QIV change its stream details.')
        // Names the platforms in the order of `DETAILED`, whatever the order in which they were
        // linked.
        return `Updated on ${linked.map((platform) => PLATFORM_NAMES[platform]).join(', ')}.`
      },
    },
  },
}

export const WORKSPACE: readonly Area[] = [detailsArea]

export function streamDetailsPage(visit: SignedInVisit): Reply {
  // The panels and the state script get the same feeds, so the form and its values belong
  // together.
  const desk = { ...visit, feeds: visit.service.feeds(visit.creator) }
  return pageOf({
    title: 'Stream details',
    creator: visit.creator,
    script: 'stream-details',
    content: html`<h1>Stream details</h1><div class="narrow">${detailsArea.panels(desk)}</div>${stateScript(WORKSPACE, desk)}`,
  })
}
