/*
 * Puts the content of a page into the frame that all pages share and makes a reply of it. The
 * frame is put together with html, so the title and the creator's name are escaped, while content
 * is Markup and goes in as it is.
 */
import type { Creator } from '../creator.ts'
import { type Reply, text } from '../reply.ts'
import { html, Markup } from './markup.ts'
import { STYLE } from './style.ts'

export interface Document {
  title: string
  creator?: Creator
  /** The page's script, served from `/page/<script>.js`. */
  script?: string
  /**
   * Must be Markup: a plain string would appear on the page with its tags as visible text.
   */
  content: Markup
  status?: number
}

const LINKS = [
  ['/dashboard/creators', 'Dashboard'],
  ['/workspace/stream-details', 'Stream details'],
  ['/workspace/setup', 'Setup guide'],
  ['/account', 'Account'],
  ['/hand', 'Play the audience'],
] as const

export function pageOf({ title, creator, script, content, status }: Document): Reply {
  // The style sheet is wrapped in Markup because browsers don't decode entities inside a style
  // element, so escaped quotes or > signs would break its rules.
  const page = html`<!doctype html>
<html lang="en"${creator ? html` data-creator-id="${creator.id}"` : undefined}>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} · QIV</title>
<link rel="icon" href="data:,">
<style>${new Markup(STYLE)}</style>
</head>
<body>
<header class="bar"><strong>QIV control center</strong>${LINKS.map(
    ([path, name]) => html`<a href="${path}">${name}</a>`,
  )}${creator ? html`<span class="who muted">${creator.name}</span>` : undefined}</header>
<main>
${content}
</main>
<footer class="foot">This is the local control center for this one computer: nothing here leaves it. <a href="/hand">Play the audience</a></footer>
${script ? html`<script src="/page/${script}.js"></script>` : undefined}
</body>
</html>`
  return text(page.text, 'text/html', status)
}
